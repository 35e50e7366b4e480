import { ArrowLeft } from 'lucide-react'
import { useNavigate } from 'react-router'
import { toast } from 'sonner'
import { remember } from '@/core/session/remember'
import { authService, useAuthStore } from '@/core/session/session'
import { directoryApi } from '@/features/directory/directoryClient'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { IconButton } from '@/ui/controls/IconButton'
import { firstCompanyOf, markCompanyHasNumber } from '../companyNumberFlag'
import { TelnyxNumberSearch } from '../purchase/TelnyxNumberSearch'

/** Finds the first number of a new company. */
export function NumberSearchPage() {
  const navigate = useNavigate()

  async function start(numberIds: number[]) {
    const isCurrent = remember()
    await takeNumbers(numberIds, isCurrent)
    if (isCurrent()) void navigate('/inbox', { replace: true })
  }

  return (
    <div className="flex h-dvh flex-col">
      <header className="flex items-center gap-3 border-b border-border px-6 pt-10 pb-3">
        <IconButton label="Back" onClick={() => void navigate(-1)}>
          <ArrowLeft />
        </IconButton>
        <div className="min-w-0">
          <h1 className="text-title font-semibold tracking-tight">Search Numbers</h1>
          <p className="text-xs text-muted-foreground">Find and select a phone number for your workspace</p>
        </div>
      </header>
      <main className="min-h-0 flex-1 overflow-y-auto px-6 py-5">
        <div className="mx-auto max-w-5xl">
          <TelnyxNumberSearch singleSelect onPurchased={start} />
        </div>
      </main>
    </div>
  )
}

/** Gives the user the new numbers. They are bought, so whatever fails here must not lead back to the search. */
async function takeNumbers(ids: number[], isCurrent: () => boolean): Promise<void> {
  const { user } = useAuthStore.getState()
  try {
    if (user?.id && ids.length > 0) await directoryApi.changeNumbers(user.id, { add: ids, remove: [] })
  } catch {
    if (isCurrent()) toast.error('The number was bought, but could not be assigned to you.')
  }
  try {
    const profile = await authService.getCurrentUser()
    if (isCurrent()) {
      useAuthStore.getState().setUser(profile)
      usePhoneStore.getState().setPhoneNumbersFromApi(profile.numbers ?? [])
    }
  } catch {
    // The inbox reads the profile again when it opens.
  }
  markCompanyHasNumber(firstCompanyOf(user)?.uuid)
}
