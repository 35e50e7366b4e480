import { create } from 'zustand'
import { appBus } from '@/core/appBus'

/** What was typed and not saved yet, by `noteRefKey`: it outlives the panel or dialog it was typed in. */
export const useNoteDrafts = create<Readonly<Record<string, string>>>()(() => ({}))

export function setNoteDraft(key: string, text: string): void {
  useNoteDrafts.setState({ [key]: text })
}

appBus.on('auth:logout', () => useNoteDrafts.setState({}, true))
