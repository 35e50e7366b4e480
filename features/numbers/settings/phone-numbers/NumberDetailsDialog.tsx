import { Copy, Phone } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { apiErrorMessage } from '@/core/services/failureText'
import { useIsCompanyAdmin } from '@/core/session/useIsCompanyAdmin'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { InputRow } from '@/ui/controls/InputRow'
import { NATIVE_BUTTON_CLASS, NativeEmpty, NativeGroup, NativeRow, NativeSection } from '@/ui/native'
import { DialogTitle } from '@/ui/overlays/Dialog'
import { FormDialog } from '@/ui/overlays/FormDialog'
import { couldNotSave } from '../useSave'
import { CallFlowEditor, isCallFlowEditorSet } from './CallFlowEditor'
import { CallRecording, useCallRecording } from './CallRecording'
import { CompanyChoice } from './CompanyChoice'
import { FeatureMarks, StatusMark } from './marks'
import {
  callerNameNews,
  labelOf,
  type OnSaved,
  saveCallerName,
  saveNumberAssignment,
  saveNumberLabel,
  validateCallerName,
} from './numberChanges'
import { displayNumber, hasCallerName, type PhoneNumberRow } from './numberRows'
import { INSTRUCTIONS_HINT, InstructionsField, useSummaryInstructions } from './SummaryInstructions'
import { LABEL_EXAMPLE } from './textDialogs'
import { UserAssignPicker, useUserDraft } from './UserAssignPicker'

interface NumberDetailsDialogProps {
  /** As the service has it: each step that it takes changes the row. */
  row: PhoneNumberRow
  onSaved: OnSaved
  onReload(): void
  onClose(): void
}

/** Everything about a number in one form. Members only read it. */
export function NumberDetailsDialog({ row, onSaved, onReload, onClose }: NumberDetailsDialogProps) {
  const isAdmin = useIsCompanyAdmin()
  const form = useDetailsForm({ row, onSaved, onReload, onClose }, isAdmin)
  const { label, callerName, companyUuid, users, recording, instructions, objection } = form
  const [isEditorOpen, setEditorOpen] = useState(false)

  return (
    <>
      <FormDialog
        header={<Header row={row} onOpenCallFlow={isAdmin ? () => setEditorOpen(true) : undefined} />}
        action="Save"
        isSaving={form.isSaving}
        canSave={!isAdmin || form.canSave}
        isChanged={isAdmin && form.isChanged}
        error={form.error}
        onSave={isAdmin ? () => void form.save() : undefined}
        onClose={onClose}
      >
        <NativeGroup>
          <InputRow
            // Else the first button would have the focus.
            autoFocus={isAdmin}
            label="Label"
            placeholder={LABEL_EXAMPLE}
            disabled={!isAdmin}
            value={label}
            onChange={form.setLabel}
          />
          {hasCallerName(row) && (
            <InputRow
              label="Caller name (CNAM)"
              hint="Shown to the people you call. Left empty, the company name is used."
              error={objection}
              placeholder={row.company || 'Company name'}
              disabled={!isAdmin}
              value={callerName}
              onChange={form.setCallerName}
            />
          )}
          {isAdmin ? (
            <CompanyChoice uuid={companyUuid} onChange={form.setCompanyUuid} />
          ) : (
            <NativeRow label="Company">{row.company || 'No company'}</NativeRow>
          )}
        </NativeGroup>
        {isAdmin ? (
          <>
            <UserAssignPicker
              title="Assigned users"
              hint={`${users.chosen.size} selected`}
              first={users.first}
              chosen={users.chosen}
              onChange={users.choose}
            />
            <CallRecording
              recording={recording}
              missing="Set up the call flow first to record calls on this number."
            />
            <NativeSection title="Transcript summary instructions" description={INSTRUCTIONS_HINT}>
              <InstructionsField value={instructions} />
            </NativeSection>
          </>
        ) : (
          <AssignedUsers row={row} />
        )}
      </FormDialog>
      {isEditorOpen && <CallFlowEditor number={row.number} onClose={() => setEditorOpen(false)} />}
    </>
  )
}

function useDetailsForm({ row, onSaved, onReload, onClose }: NumberDetailsDialogProps, isAdmin: boolean) {
  const [label, setLabel] = useState(row.label ?? '')
  const [callerName, setCallerName] = useState(row.cnam ?? '')
  const [companyUuid, setCompanyUuid] = useState(row.companyUuid)
  const users = useUserDraft(row)
  const recording = useCallRecording(row.number, isAdmin)
  const instructions = useSummaryInstructions(row.number, isAdmin)
  const [isSaving, setSaving] = useState(false)
  const [error, setError] = useState<string | null>(null)

  const isLabelChanged = labelOf(label) !== labelOf(row.label ?? '')
  const isCallerNameChanged = hasCallerName(row) && labelOf(callerName) !== labelOf(row.cnam ?? '')
  const objection = hasCallerName(row) ? validateCallerName(callerName) : undefined
  const canSave = !objection && !recording.isLoading && !instructions.isLoading

  async function save() {
    if (isSaving || !canSave) return
    setSaving(true)
    setError(null)
    let isAssigned = false
    try {
      if (isLabelChanged) await saveNumberLabel(row, label, onSaved)
      if (isCallerNameChanged) {
        const name = await saveCallerName(row, callerName, onSaved)
        // Networks may write it in their own way; the next attempt must not take that for a change.
        setCallerName(name ?? '')
        toast.success(callerNameNews(name))
      }
      const wanted = { companyUuid, userUuids: users.chosen, callFlow: recording.callFlow }
      const isSent = await saveNumberAssignment(row, wanted, changes => {
        isAssigned = true
        onSaved(changes)
      })
      isAssigned ||= isSent
      recording.keep()
      if (instructions.isChanged) await instructions.save()
      onClose()
    } catch (failure) {
      setError(apiErrorMessage(failure, couldNotSave))
    }
    setSaving(false)
    if (isAssigned) onReload()
  }

  return {
    label,
    setLabel,
    callerName,
    setCallerName,
    companyUuid,
    setCompanyUuid,
    users,
    recording,
    instructions,
    objection,
    isChanged:
      isLabelChanged ||
      isCallerNameChanged ||
      companyUuid !== row.companyUuid ||
      users.isChanged ||
      recording.isChanged ||
      instructions.isChanged,
    canSave,
    isSaving,
    error,
    save,
  }
}

interface HeaderProps {
  row: PhoneNumberRow
  onOpenCallFlow?(): void
}

function Header({ row, onOpenCallFlow }: HeaderProps) {
  const { number } = row
  const copy = () =>
    navigator.clipboard.writeText(number).then(
      () => toast.success('Number copied'),
      () => toast.error("Couldn't copy the number"),
    )
  return (
    <header className="flex flex-wrap items-center gap-3 px-5">
      <span className="flex size-9 shrink-0 items-center justify-center rounded-full bg-accent text-link">
        <Phone className="size-4" />
      </span>
      <div className="min-w-0 flex-1 basis-44">
        <div className="flex items-center gap-1">
          <DialogTitle className="truncate tabular-nums">{displayNumber(row)}</DialogTitle>
          <IconButton
            label="Copy number"
            title={`Copy ${number}`}
            onClick={() => void copy()}
            className="size-6"
          >
            <Copy className="size-3.5" />
          </IconButton>
        </div>
        <div className="flex items-center gap-1.5 text-xs text-muted-foreground">
          <StatusMark row={row} />
          <FeatureMarks row={row} />
        </div>
      </div>
      {onOpenCallFlow && (
        <Button
          variant="outline"
          className={NATIVE_BUTTON_CLASS}
          disabled={!isCallFlowEditorSet}
          onClick={onOpenCallFlow}
        >
          Open Call Flow
        </Button>
      )}
    </header>
  )
}

function AssignedUsers({ row: { assignedUserDetails: users } }: { row: PhoneNumberRow }) {
  return (
    <NativeSection title="Assigned users" description={`${users.length} assigned`}>
      {users.length === 0 && <NativeEmpty>Nobody can use this number yet.</NativeEmpty>}
      {users.map(({ uuid, firstName, lastName }) => (
        <div key={uuid} className="flex h-10 items-center gap-2.5 px-3">
          <CompanyUserAvatar uuid={uuid} size="sm" />
          <span className="truncate">{`${firstName} ${lastName}`.trim() || 'Unknown user'}</span>
        </div>
      ))}
    </NativeSection>
  )
}
