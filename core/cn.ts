import { type ClassValue, clsx } from 'clsx'
import { extendTailwindMerge } from 'tailwind-merge'

// Without these names `text-ui` would be taken for a colour and dropped beside one.
const merge = extendTailwindMerge({
  extend: {
    theme: {
      text: ['2xs', 'ui', 'field', 'title'],
      shadow: ['card', 'pop', 'sheet'],
      animate: ['late'],
    },
  },
})

/** Joins class names; of two that set the same thing the later one wins. */
export function cn(...classes: ClassValue[]): string {
  return merge(clsx(classes))
}
