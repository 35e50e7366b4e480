import { Check, ChevronsUpDown, Plus, Settings, SquareKanban } from 'lucide-react'
import { useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { cn } from '@/core/cn'
import { Button } from '@/ui/controls/Button'
import {
  ButtonMenu,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
} from '@/ui/overlays/DropdownMenu'
import { useTaskPermission } from '../../taskPermissionsStore'
import { WorkspaceIcon } from '../../WorkspaceIcon'
import { selectCurrentWorkspace, selectWorkspaces, useWorkspacesStore } from '../../workspacesStore'
import { NewWorkspaceDialog } from './NewWorkspaceDialog'
import { WorkspaceSettingsDialog } from './WorkspaceSettingsDialog'

/** The current board, and the way to the others and to their settings. */
export function WorkspaceSwitcher() {
  const boards = useWorkspacesStore(useShallow(selectWorkspaces))
  const current = useWorkspacesStore(selectCurrentWorkspace)
  const canCreate = useTaskPermission('workspace.create')
  const [isCreating, setCreating] = useState(false)
  const [settingsOf, setSettingsOf] = useState<string | null>(null)
  return (
    <>
      <ButtonMenu
        align="end"
        className="max-w-72 min-w-52"
        trigger={
          <Button type="button" variant="ghost" size="sm" className="min-w-0 text-ui">
            {current?.icon ? (
              <WorkspaceIcon icon={current.icon} name={current.name} className="text-muted-foreground" />
            ) : (
              <SquareKanban className="text-muted-foreground" />
            )}
            <span className="max-w-48 truncate">{current?.name ?? 'Workspace'}</span>
            <ChevronsUpDown className="size-3.5 text-muted-foreground" />
          </Button>
        }
      >
        <DropdownMenuLabel>Workspaces</DropdownMenuLabel>
        {boards.map(({ id, name, icon }) => (
          <DropdownMenuItem
            key={id}
            aria-current={id === current?.id || undefined}
            onSelect={() => useWorkspacesStore.getState().selectWorkspace(id)}
          >
            <Check className={cn('text-link', id !== current?.id && 'invisible')} />
            <WorkspaceIcon icon={icon} name={name} className="text-muted-foreground" />
            <span className="truncate">{name}</span>
          </DropdownMenuItem>
        ))}
        <DropdownMenuSeparator />
        {canCreate && (
          <DropdownMenuItem onSelect={() => setCreating(true)}>
            <Plus />
            New workspace
          </DropdownMenuItem>
        )}
        <DropdownMenuItem disabled={!current} onSelect={() => current && setSettingsOf(current.id)}>
          <Settings />
          Workspace settings
        </DropdownMenuItem>
      </ButtonMenu>
      <NewWorkspaceDialog open={isCreating} onOpenChange={setCreating} />
      {settingsOf && (
        <WorkspaceSettingsDialog workspaceId={settingsOf} open onOpenChange={() => setSettingsOf(null)} />
      )}
    </>
  )
}
