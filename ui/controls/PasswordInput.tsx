import { Eye, EyeOff } from 'lucide-react'
import { type ComponentProps, useState } from 'react'
import { cn } from '@/core/cn'
import { Input } from './Input'

interface PasswordInputProps extends Omit<ComponentProps<typeof Input>, 'type'> {
  /** What its button says that it shows and hides. */
  secret?: string
}

/** A field whose text shows only when its button is pressed. */
export function PasswordInput({ secret = 'password', className, ...props }: PasswordInputProps) {
  const [isShown, setShown] = useState(false)
  return (
    <div className="relative w-full">
      <Input {...props} type={isShown ? 'text' : 'password'} className={cn(className, 'pr-9')} />
      <button
        type="button"
        aria-label={`${isShown ? 'Hide' : 'Show'} ${secret}`}
        onClick={() => setShown(!isShown)}
        className="absolute inset-y-0 right-0 flex w-9 items-center justify-center rounded-md text-muted-foreground outline-none hover:text-foreground focus-visible:ring-[3px] focus-visible:ring-ring/50"
      >
        {isShown ? <EyeOff className="size-4" /> : <Eye className="size-4" />}
      </button>
    </div>
  )
}
