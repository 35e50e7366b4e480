import { create } from 'zustand'
import { appBus } from '@/core/appBus'

interface CommentDraft {
  text: string
  isSending: boolean
}

const empty: CommentDraft = { text: '', isSending: false }

/** Notes being written on items, by the item's id: a jump or another tab takes the items away and back. */
const useDrafts = create<Record<number, CommentDraft>>()(() => ({}))

appBus.on('auth:logout', () => useDrafts.setState({}, true))

export function useCommentDraft(itemId: number) {
  return {
    ...(useDrafts(drafts => drafts[itemId]) ?? empty),
    setText: (text: string) => useDrafts.setState({ [itemId]: { text, isSending: false } }),

    /** Empties the box once the note is saved. Fails as `save` does, unless the user is gone by then. */
    async send(save: () => Promise<unknown>): Promise<void> {
      const mine = { ...(useDrafts.getState()[itemId] ?? empty), isSending: true }
      useDrafts.setState({ [itemId]: mine })
      const isCurrent = () => useDrafts.getState()[itemId] === mine
      try {
        await save()
        if (isCurrent()) useDrafts.setState({ [itemId]: empty })
      } catch (error) {
        if (!isCurrent()) return
        useDrafts.setState({ [itemId]: { ...mine, isSending: false } })
        throw error
      }
    },
  }
}
