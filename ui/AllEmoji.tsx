import Picker, { Categories } from 'emoji-picker-react'
import type { ComponentProps, CSSProperties } from 'react'
import { useThemeStore } from '@/core/theme'

const { SUGGESTED, CUSTOM, ...shown } = Categories

const config: ComponentProps<typeof Picker> = {
  // All others fetch their pictures from the internet.
  emojiStyle: 'native',
  categories: Object.values(shown),
  // Given a list, even an empty one, it keeps no record of what was picked.
  suggestedEmojis: [],
  searchPlaceholder: 'Search emoji...',
  previewConfig: { showPreview: false },
  skinTonesDisabled: true,
  lazyLoadEmojis: true,
  width: '100%',
  height: '100%',
}

const look = {
  '--epr-emoji-size': '22px',
  '--epr-emoji-padding': '4px',
  '--epr-bg-color': 'var(--color-popover)',
  '--epr-category-label-bg-color': 'var(--color-popover)',
  '--epr-text-color': 'var(--color-muted-foreground)',
  '--epr-hover-bg-color': 'var(--color-accent)',
  '--epr-focus-bg-color': 'var(--color-accent)',
  '--epr-highlight-color': 'var(--color-link)',
  '--epr-search-input-bg-color': 'var(--color-background)',
  '--epr-picker-border-radius': '0',
  '--epr-font-family': 'inherit',
  border: 0,
} as CSSProperties

/** Heavy: the emoji picker loads it when it first opens. */
export default function AllEmoji({ onSelect }: { onSelect(emoji: string): void }) {
  const theme = useThemeStore(s => s.theme)
  return <Picker {...config} theme={theme} style={look} onEmojiClick={({ emoji }) => onSelect(emoji)} />
}
