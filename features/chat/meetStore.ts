import { create } from 'zustand'

/** Who joins which meeting. */
export interface MeetRequest {
  /** The meeting's own name. */
  room: string
  displayName: string
  /** The session's token: the meeting server asks for it. */
  jwt: string
  /** The chat room in which this user started it; empty for those who join. */
  chatRoomId: string
}

interface MeetState extends MeetRequest {
  open: boolean
  openMeet(request: MeetRequest): void
  closeMeet(): void
}

const none = { open: false, room: '', displayName: '', jwt: '', chatRoomId: '' }

/** The meeting that a browser shows inside the page; the desktop program has a window for it. */
export const useMeetStore = create<MeetState>()(set => ({
  ...none,
  openMeet: request => set({ open: true, ...request }),
  closeMeet: () => set(none),
}))
