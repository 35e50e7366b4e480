import type { ComponentProps } from 'react'

/** What can be done with a notice, in the colour of its card. */
export function NoticeAction(props: ComponentProps<'button'>) {
  return (
    <button
      type="button"
      className="mt-1.5 rounded text-xs font-medium text-(--accent) outline-none hover:underline focus-visible:ring-[3px] focus-visible:ring-ring/50"
      {...props}
    />
  )
}
