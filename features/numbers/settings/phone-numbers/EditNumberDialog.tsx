import { useState } from 'react'
import { NativeGroup } from '@/ui/native'
import { FormDialog } from '@/ui/overlays/FormDialog'
import { useSave } from '../useSave'
import { CallRecording, useCallRecording } from './CallRecording'
import { CompanyChoice } from './CompanyChoice'
import { type OnSaved, saveNumberAssignment } from './numberChanges'
import { friendlyName, type PhoneNumberRow } from './numberRows'
import { UserAssignPicker, useUserDraft } from './UserAssignPicker'

interface EditNumberDialogProps {
  row: PhoneNumberRow
  /** Without the company. */
  isUsersOnly: boolean
  onSaved: OnSaved
  onReload(): void
  onClose(): void
}

export function EditNumberDialog({ row, isUsersOnly, onSaved, onReload, onClose }: EditNumberDialogProps) {
  const [companyUuid, setCompanyUuid] = useState(row.companyUuid)
  const users = useUserDraft(row)
  const recording = useCallRecording(row.number)
  const { isSaving, save } = useSave()

  const submit = () =>
    void save(async () => {
      const wanted = {
        companyUuid: isUsersOnly ? null : companyUuid,
        userUuids: users.chosen,
        callFlow: recording.callFlow,
      }
      await saveNumberAssignment(row, wanted, onSaved)
      onClose()
      onReload()
    })

  return (
    <FormDialog
      title={isUsersOnly ? 'Assign Users' : 'Edit Phone Number'}
      description={
        isUsersOnly ? `Manage user assignments for ${friendlyName(row)}` : `Update ${row.number} settings`
      }
      action="Update"
      isSaving={isSaving}
      isChanged={users.isChanged || recording.isChanged || companyUuid !== row.companyUuid}
      onSave={submit}
      onClose={onClose}
    >
      {!isUsersOnly && (
        <NativeGroup>
          <CompanyChoice uuid={companyUuid} onChange={setCompanyUuid} />
        </NativeGroup>
      )}
      <UserAssignPicker
        title="Assign to Users"
        hint={`${users.chosen.size} user(s) selected`}
        first={users.first}
        chosen={users.chosen}
        onChange={users.choose}
      />
      <CallRecording recording={recording} missing="No call flow configured for this number." />
    </FormDialog>
  )
}
