import { useEffect, useEffectEvent, useState } from 'react'
import { type PhoneLine, usePhoneStore } from '@/features/lines/ownLinesStore'
import { toApiPeerNumber } from '@/features/lines/phoneNumberText'
import { contactNumbers } from '../contactNumbers'
import type { Contact } from '../contactRecords'
import { suggestContactLine } from '../lineChoice'

/**
 * The own number from which to write to a contact, and the way to take another: the line the
 * contact is bound to, else the one chosen by hand, else a suggestion. Empty while that is awaited.
 */
export function useComposerLine(contact: Contact, fixedLine: PhoneLine | undefined) {
  // Saving another field of the contact leaves the choice alone.
  const subject = [contact.id, ...contactNumbers(contact), 'via', fixedLine?.number].join()
  const [choice, setChoice] = useState({ subject, ownNumber: '' })
  const lines = usePhoneStore(s => s.phoneNumbers)
  const isFixed = fixedLine !== undefined
  const suggest = useEffectEvent(() => suggestContactLine(contact))

  // biome-ignore lint/correctness/useExhaustiveDependencies: the lines may come after the contact
  useEffect(() => {
    if (isFixed) return
    let isAwaited = true
    void suggest().then(line => {
      if (!isAwaited || !line) return
      const suggested = { subject, ownNumber: toApiPeerNumber(line.number) }
      setChoice(made => (made.subject === subject && made.ownNumber ? made : suggested))
    })
    return () => {
      isAwaited = false
    }
  }, [subject, isFixed, lines])

  const chosen = choice.subject === subject ? choice.ownNumber : ''
  const ownNumber = fixedLine ? toApiPeerNumber(fixedLine.number) : chosen
  return [ownNumber, (ownNumber: string) => setChoice({ subject, ownNumber })] as const
}
