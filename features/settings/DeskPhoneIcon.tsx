import type { SVGProps } from 'react'

const keys = [8.5, 12, 15.5].flatMap(x => [12.5, 16].map(y => ({ x, y })))

/** The icon set has no desk phone: a handset above a keypad. */
export function DeskPhoneIcon(props: SVGProps<SVGSVGElement>) {
  return (
    <svg
      viewBox="0 0 24 24"
      width={24}
      height={24}
      fill="none"
      stroke="currentColor"
      strokeWidth={1.75}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden
      {...props}
    >
      <rect x={4} y={3.5} width={16} height={17} rx={3} />
      <path d="M7.5 7.75h9" strokeWidth={2.75} />
      {keys.map(({ x, y }) => (
        <circle key={`${x}-${y}`} cx={x} cy={y} r={0.9} fill="currentColor" stroke="none" />
      ))}
    </svg>
  )
}
