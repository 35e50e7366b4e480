/** What a live call's controls do. */
export interface CallActions {
  onAnswer(id: string): void
  onReject(id: string): void
  onHangup(id: string): void
  onToggleMute(id: string): void
  onToggleHold(id: string): void
  onTransferCall(id: string): void
  onSendDTMF(id: string, digit: string): void
  onCreateTask?(id: string): void
  onAddToCalendar?(id: string): void
}
