import { ArrowLeft, BriefcaseBusiness, LoaderCircle, type LucideIcon, User } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { cn } from '@/core/cn'
import { failureText } from '@/core/services/failureText'
import { Button } from '@/ui/controls/Button'
import { ErrorNote } from '../Notes'
import { PlainFrame } from '../PlainFrame'
import { keepAccountType, keepHandOff, registrationToken } from './handOff'
import { registrationClient } from './registrationClient'

type AccountType = 'business' | 'personal'

const choices: { type: AccountType; label: string; icon: LucideIcon; next: string }[] = [
  {
    type: 'business',
    label: 'For business',
    icon: BriefcaseBusiness,
    next: '/register/business-profile',
  },
  { type: 'personal', label: 'For personal use', icon: User, next: '/register/personal-profile' },
]

export function RegisterAccountTypePage() {
  const navigate = useNavigate()
  const [chosen, setChosen] = useState<AccountType | null>(null)
  const [error, setError] = useState<string | null>(null)
  const [isBusy, setBusy] = useState(false)

  async function choose(accountType: AccountType, next: string) {
    setChosen(accountType)
    setError(null)
    setBusy(true)
    try {
      const answer = await registrationClient.send('account-type', await registrationToken(), { accountType })
      await keepHandOff({ ...answer, nextStep: answer.nextStep ?? '' })
      keepAccountType(accountType)
      // The choice leads on, whatever step the service names.
      void navigate(next)
    } catch (failure) {
      setError(failureText(failure, 'Something went wrong'))
      setChosen(null)
    }
    setBusy(false)
  }

  return (
    <PlainFrame
      title="Welcome to Marnu!"
      description="Help us improve your experience by telling us what you plan to use it for."
    >
      <div className="flex flex-col gap-3">
        {error && <ErrorNote>{error}</ErrorNote>}
        <Button
          variant="ghost"
          size="sm"
          disabled={isBusy}
          onClick={() => void navigate('/register/email')}
          className="self-start"
        >
          <ArrowLeft />
          Go back
        </Button>
        {choices.map(({ type, label, icon, next }) => {
          const Icon = isBusy && type === chosen ? LoaderCircle : icon
          return (
            <Button
              key={type}
              variant="outline"
              aria-pressed={type === chosen}
              disabled={isBusy}
              onClick={() => void choose(type, next)}
              className={cn(
                'h-16 justify-start gap-3 px-4',
                // Weaker than the mark of the chosen one.
                type === chosen ? 'border-primary bg-accent' : 'hover:bg-foreground/4',
              )}
            >
              <Icon className={cn('size-5', Icon === LoaderCircle ? 'animate-spin' : 'text-link')} />
              {label}
            </Button>
          )
        })}
      </div>
    </PlainFrame>
  )
}
