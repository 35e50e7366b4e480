import type { Dispatch, SetStateAction } from 'react'
import { toast } from 'sonner'
import { Button } from '@/ui/controls/Button'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { type CodeSource, TWO_FACTOR_METHOD_META, TWO_FACTOR_METHOD_TYPES } from '../two-factor/methods'
import { RecoveryCodes } from '../two-factor/RecoveryCodes'
import { TwoFactorSetup } from '../two-factor/TwoFactorSetup'
import { TwoFactorVerify } from '../two-factor/TwoFactorVerify'
import {
  type TwoFactorMethod,
  type TwoFactorOverview,
  twoFactorAccountApi,
} from '../two-factor/twoFactorClient'

export type SecurityDialogState =
  | { name: 'add' }
  | { name: 'remove'; method: TwoFactorMethod }
  | { name: 'regenerate' }
  | { name: 'codes'; codes: readonly string[] }

interface SecurityDialogProps {
  state: SecurityDialogState | null
  setState: Dispatch<SetStateAction<SecurityDialogState | null>>
  overview: TwoFactorOverview
  onOverview: Dispatch<SetStateAction<TwoFactorOverview | null>>
}

/** Whatever changes the second factor; what is sensitive takes a fresh code. */
export function SecurityDialog({ state, setState, overview, onOverview }: SecurityDialogProps) {
  const close = () => setState(null)
  return (
    <Dialog open={state !== null} onOpenChange={isOpen => !isOpen && close()}>
      {state && (
        <DialogContent
          key={state.name}
          className="max-w-[400px]"
          // A slip of the mouse must not take codes away that nobody can show again.
          onInteractOutside={event => state.name === 'codes' && event.preventDefault()}
          {...(state.name === 'codes' && { 'aria-describedby': undefined })}
        >
          <DialogHeader>
            <DialogTitle>{titleOf(state)}</DialogTitle>
            {state.name !== 'codes' && (
              <DialogDescription>{descriptionOf(state, overview.methods.length === 1)}</DialogDescription>
            )}
          </DialogHeader>
          {state.name === 'codes' ? (
            <>
              <RecoveryCodes codes={state.codes} />
              <Button onClick={close}>Done</Button>
            </>
          ) : (
            <ChangeForm state={state} setState={setState} overview={overview} onOverview={onOverview} />
          )}
        </DialogContent>
      )}
    </Dialog>
  )
}

type Change = Exclude<SecurityDialogState, { name: 'codes' }>

function titleOf(state: SecurityDialogState): string {
  if (state.name === 'add') return 'Add a sign-in method'
  if (state.name === 'regenerate') return 'Generate new recovery codes'
  if (state.name === 'codes') return 'Your recovery codes'
  return `Remove ${TWO_FACTOR_METHOD_META[state.method.type].label.toLowerCase()}?`
}

function descriptionOf({ name }: Change, isOnlyMethod: boolean): string {
  if (name === 'add') return "Choose how you'll get your codes."
  if (name === 'regenerate') return 'Your current codes stop working. Confirm with a code.'
  return isOnlyMethod
    ? 'This turns off two-factor authentication and deletes your recovery codes. Confirm with a code.'
    : 'Confirm with a code from one of your methods.'
}

function ChangeForm({ state, setState, overview, onOverview }: SecurityDialogProps & { state: Change }) {
  /** New codes show even if the dialog was closed meanwhile: the old ones are dead. */
  const finish = (codes: readonly string[] = []) =>
    setState(now => {
      if (codes.length > 0) return { name: 'codes', codes }
      return now === state ? null : now
    })

  if (state.name === 'add') {
    return (
      <TwoFactorSetup
        types={TWO_FACTOR_METHOD_TYPES.filter(type => overview.methods.every(method => method.type !== type))}
        start={twoFactorAccountApi.startSetup}
        confirm={async (type, code) => {
          const answer = await twoFactorAccountApi.confirmSetup(type, code)
          onOverview(answer)
          toast.success(`${TWO_FACTOR_METHOD_META[type].label} added.`)
          finish(answer.recoveryCodes)
        }}
        onCancel={() => setState(null)}
      />
    )
  }

  async function remove({ id }: TwoFactorMethod, source: CodeSource, code: string) {
    onOverview(await twoFactorAccountApi.remove(id, source, code))
    toast.success('Method removed.')
    finish()
  }
  async function renewCodes(source: CodeSource, code: string) {
    const codes = await twoFactorAccountApi.regenerateRecoveryCodes(source, code)
    onOverview(now => now && { ...now, recoveryCodesRemaining: codes.length })
    finish(codes)
  }
  return (
    <TwoFactorVerify
      methods={overview.methods}
      initial={overview.methods[0]?.type}
      recoveryAvailable={overview.recoveryCodesRemaining > 0}
      send={twoFactorAccountApi.send}
      verify={(source, code) =>
        state.name === 'remove' ? remove(state.method, source, code) : renewCodes(source, code)
      }
      submitLabel={state.name === 'remove' ? 'Remove' : 'Generate'}
    />
  )
}
