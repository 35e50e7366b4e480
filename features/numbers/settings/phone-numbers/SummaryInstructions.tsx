import { useEffect, useState } from 'react'
import { Textarea } from '@/ui/controls/Textarea'
import { Loading } from '@/ui/Loading'
import { NativeEmpty, NativeSection } from '@/ui/native'
import { FormDialog } from '@/ui/overlays/FormDialog'
import { useSave } from '../useSave'
import { loadSummaryInstructions, type SummaryInstructions, saveSummaryInstructions } from './callSettings'
import { friendlyName, type PhoneNumberRow } from './numberRows'

/** What summaries of a number's calls should look at, and what the user makes of it. */
export function useSummaryInstructions(number: string, isWanted = true) {
  const [loaded, setLoaded] = useState<SummaryInstructions | 'unreadable'>()
  const [draft, setDraft] = useState('')
  useEffect(() => {
    if (!isWanted) return
    let isShown = true
    loadSummaryInstructions(number).then(
      instructions => {
        if (!isShown) return
        setLoaded(instructions)
        setDraft(instructions.text)
      },
      () => isShown && setLoaded('unreadable'),
    )
    return () => {
      isShown = false
    }
  }, [number, isWanted])

  const known = loaded === 'unreadable' ? undefined : loaded
  return {
    isLoading: isWanted && loaded === undefined,
    isKnown: known !== undefined,
    isChanged: known !== undefined && draft !== known.text,
    draft,
    setDraft,
    async save() {
      if (!known) return
      await saveSummaryInstructions(number, draft, known.exists)
      setLoaded({ text: draft, exists: draft.trim() !== '' })
    },
  }
}

type NumberInstructions = ReturnType<typeof useSummaryInstructions>

export function InstructionsField({ value, autoFocus }: { value: NumberInstructions; autoFocus?: boolean }) {
  if (value.isLoading) return <Loading aria-label="Loading instructions" />
  if (!value.isKnown) return <NativeEmpty>Could not load the instructions.</NativeEmpty>
  return (
    <Textarea
      autoFocus={autoFocus}
      aria-label="Instructions"
      placeholder="Describe how calls for this number should be summarized..."
      value={value.draft}
      onChange={event => value.setDraft(event.target.value)}
      className="block max-h-60 min-h-24 resize-none border-0 bg-transparent text-ui focus-visible:ring-2 focus-visible:ring-inset"
    />
  )
}

export const INSTRUCTIONS_HINT = 'These instructions guide AI summarization for calls on this number.'

interface SummaryInstructionsDialogProps {
  row: PhoneNumberRow
  onClose(): void
}

export function SummaryInstructionsDialog({ row, onClose }: SummaryInstructionsDialogProps) {
  const instructions = useSummaryInstructions(row.number)
  const { isSaving, save } = useSave()
  return (
    <FormDialog
      title="Transcript summary instructions"
      description={friendlyName(row)}
      action="Save"
      isSaving={isSaving}
      canSave={instructions.isKnown}
      isChanged={instructions.isChanged}
      onSave={() =>
        void save(async () => {
          await instructions.save()
          onClose()
        })
      }
      onClose={onClose}
    >
      <NativeSection title="Instructions" footer={INSTRUCTIONS_HINT}>
        <InstructionsField value={instructions} autoFocus />
      </NativeSection>
    </FormDialog>
  )
}
