import { type ChainedCommands, Extension } from '@tiptap/core'
import { Suggestion, type SuggestionOptions } from '@tiptap/suggestion'
import {
  Code,
  Heading1,
  Heading2,
  Heading3,
  List,
  ListChecks,
  ListOrdered,
  type LucideIcon,
  Pilcrow,
} from 'lucide-react'
import { useState } from 'react'
import { useCaretList } from '@/ui/editor/useCaretList'

interface Block {
  title: string
  hint: string
  /** Further words that find it. */
  keywords: readonly string[]
  Icon: LucideIcon
  /** Makes it of the text with the caret. */
  apply(change: ChainedCommands): ChainedCommands
}

const heading = (level: 1 | 2 | 3, Icon: LucideIcon, ...keywords: string[]): Block => ({
  title: `Heading ${level}`,
  hint: `H${level}`,
  keywords: [`h${level}`, 'heading', ...keywords],
  Icon,
  apply: change => change.setHeading({ level }),
})

export const SLASH_COMMAND_ITEMS: readonly Block[] = [
  {
    title: 'Text',
    hint: 'Plain paragraph',
    keywords: ['paragraph', 'text', 'p'],
    Icon: Pilcrow,
    apply: change => change.setParagraph(),
  },
  heading(1, Heading1, 'title', 'big'),
  heading(2, Heading2, 'subtitle'),
  heading(3, Heading3),
  {
    title: 'Bullet list',
    hint: 'Unordered',
    keywords: ['bullet', 'list', 'ul'],
    Icon: List,
    apply: change => change.toggleBulletList(),
  },
  {
    title: 'Numbered list',
    hint: 'Ordered',
    keywords: ['numbered', 'ordered', 'list', 'ol'],
    Icon: ListOrdered,
    apply: change => change.toggleOrderedList(),
  },
  {
    title: 'Checklist',
    hint: 'To-do',
    keywords: ['checklist', 'task', 'todo', 'checkbox'],
    Icon: ListChecks,
    apply: change => change.toggleTaskList(),
  },
  {
    title: 'Code block',
    hint: 'Monospace',
    keywords: ['code', 'codeblock', 'pre'],
    Icon: Code,
    apply: change => change.toggleCodeBlock(),
  },
]

export function findBlocks(query: string): Block[] {
  const words = query.trim().toLowerCase()
  return SLASH_COMMAND_ITEMS.filter(({ title, keywords }) =>
    [title.toLowerCase(), ...keywords].some(text => text.includes(words)),
  )
}

const slashCommand = (suggestion: Pick<SuggestionOptions<Block>, 'pluginKey' | 'render'>) =>
  Extension.create({
    name: 'slashCommand',
    addProseMirrorPlugins() {
      return [
        Suggestion<Block>({
          editor: this.editor,
          char: '/',
          // There it is a part of an address or a path.
          allow: ({ editor }) => !editor.isActive('codeBlock'),
          items: ({ query }) => findBlocks(query),
          command: ({ editor, range, props }) => props.apply(editor.chain().focus().deleteRange(range)).run(),
          ...suggestion,
        }),
      ]
    },
  })

/** Offers headings, lists and code after a "/". */
export function useBlockMenu() {
  const { suggestion, menu, takeKey } = useCaretList<Block>({
    label: 'Blocks',
    keyOf: ({ title }) => title,
    toChosen: block => block,
    draw: ({ Icon, title, hint }) => (
      <>
        <Icon className="size-4 shrink-0 text-muted-foreground" />
        <span className="flex-1 truncate">{title}</span>
        <span className="text-2xs text-muted-foreground">{hint}</span>
      </>
    ),
    emptyText: 'No matching blocks',
  })
  const [extension] = useState(() => slashCommand(suggestion))
  return { extension, menu, takeKey }
}
