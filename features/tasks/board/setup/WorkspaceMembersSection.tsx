import { Label } from '@/ui/controls/Label'
import { PeoplePicker } from '../../fields/PeoplePicker'
import { useWorkspacesStore } from '../../workspacesStore'
import { toldOfFailure } from './toldOfFailure'

const nobody: readonly string[] = []

export function WorkspaceMembersSection({ workspaceId }: { workspaceId: string }) {
  const members = useWorkspacesStore(s => s.byId[workspaceId]?.members ?? nobody)
  const { addMember, removeMember } = useWorkspacesStore.getState()
  return (
    <section className="flex flex-col gap-1.5">
      <Label asChild>
        <h3>Members</h3>
      </Label>
      <p className="text-xs text-muted-foreground">Members watch this board and receive its live updates.</p>
      <PeoplePicker
        chosen={members}
        label="Members"
        chosenText="member"
        buttonText="Add"
        onToggle={uuid =>
          void toldOfFailure((members.includes(uuid) ? removeMember : addMember)(workspaceId, uuid))
        }
      />
    </section>
  )
}
