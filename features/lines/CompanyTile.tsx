import { cn } from '@/core/cn'
import type { LineCompany } from './ownLinesStore'

// White initials are legible on each of them, in both themes.
const orange = 'bg-[#b9500f]'
const blue = 'bg-[#2858c4]'
const emerald = 'bg-[#107246]'
const purple = 'bg-[#6847cf]'
const pink = 'bg-[#a8398f]'
const cyan = 'bg-[#0b7189]'

const namedColors: Partial<Record<string, string>> = {
  orange,
  blue,
  emerald,
  green: emerald,
  purple,
  pink,
  cyan,
  red: 'bg-[#bf2c27]',
  yellow: 'bg-[#845300]',
}
const palette = [orange, blue, emerald, purple, pink, cyan]

const sizes = { small: 'size-5 rounded-[5px] text-[9px]', large: 'size-7 rounded-md text-xs' }

interface CompanyTileProps {
  company: LineCompany
  large?: boolean
  className?: string
}

/** Stands for a company: its logo, or its initials on its colour. */
export function CompanyTile({ company, large = false, className }: CompanyTileProps) {
  const size = large ? sizes.large : sizes.small
  if (company.logo) {
    return <img src={company.logo} alt="" className={cn('shrink-0 object-cover', size, className)} />
  }
  return (
    <span
      aria-hidden
      className={cn(
        'inline-flex shrink-0 items-center justify-center font-semibold text-white',
        size,
        tileColor(company),
        className,
      )}
    >
      {tileInitials(company.name)}
    </span>
  )
}

interface CompanyTileStackProps {
  companies: readonly LineCompany[]
  large?: boolean
}

/** Several companies at once: two tiles and how many more there are. */
export function CompanyTileStack({ companies, large = false }: CompanyTileStackProps) {
  const others = companies.length - 2
  const overlap = cn('ring-2 ring-background', large ? '-ml-3.5' : '-ml-2.5')
  return (
    <span aria-hidden className="inline-flex shrink-0">
      {companies.slice(0, 2).map((company, index) => (
        <CompanyTile
          key={company.uuid}
          company={company}
          large={large}
          className={cn(index > 0 && overlap)}
        />
      ))}
      {others > 0 && (
        <span
          className={cn(
            'inline-flex items-center justify-center bg-secondary font-semibold text-secondary-foreground tabular-nums',
            large ? sizes.large : sizes.small,
            overlap,
          )}
        >
          +{others}
        </span>
      )}
    </span>
  )
}

/** A company without a colour gets one by its uuid, so that it looks the same everywhere. */
export function tileColor({ uuid, color }: Pick<LineCompany, 'uuid' | 'color'>): string {
  const named = color && namedColors[color]
  if (named) return named
  let hash = 0
  for (let index = 0; index < uuid.length; index++) hash = (hash * 31 + uuid.charCodeAt(index)) | 0
  return palette[Math.abs(hash) % palette.length]!
}

export function tileInitials(name: string): string {
  const [first = '', second] = name.trim().split(/\s+/)
  const initials = second ? firstCharacter(first) + firstCharacter(second) : [...first].slice(0, 2).join('')
  return initials.toUpperCase() || '?'
}

function firstCharacter(word: string): string {
  return [...word][0] ?? ''
}
