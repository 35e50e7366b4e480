import { LoaderCircle } from 'lucide-react'
import { type FormEvent, type ReactNode, useId, useState } from 'react'
import { failureText } from '@/core/services/failureText'
import { Button } from '@/ui/controls/Button'
import { Input } from '@/ui/controls/Input'
import { Label } from '@/ui/controls/Label'
import { PasswordInput } from '@/ui/controls/PasswordInput'
import { ErrorNote } from './Notes'

interface PlainField<Name extends string> {
  name: Name
  label: string
  type?: 'text' | 'email' | 'password'
  autoComplete: string
}

interface PlainFormProps<Name extends string> {
  /** All of them have to be filled in. */
  fields?: readonly PlainField<Name>[]
  /** Other fields, below. */
  children?: ReactNode
  submitLabel: string
  /** What it fails with is shown, and what was typed stays. */
  onSubmit(values: Record<Name, string>): Promise<unknown>
  /** Brought along from another page. */
  firstError?: string | null
}

export function PlainForm<Name extends string = never>(props: PlainFormProps<Name>) {
  const { fields = [], children, submitLabel, onSubmit, firstError = null } = props
  const [error, setError] = useState(firstError)
  const [isBusy, setBusy] = useState(false)

  async function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault()
    if (isBusy) return
    const values = Object.fromEntries(new FormData(event.currentTarget)) as Record<Name, string>
    setBusy(true)
    setError(null)
    try {
      await onSubmit(values)
    } catch (failure) {
      setError(failureText(failure, 'Something went wrong'))
    }
    setBusy(false)
  }

  return (
    <form onSubmit={submit} className="flex flex-col gap-4">
      {error && <ErrorNote>{error}</ErrorNote>}
      {fields.map((field, index) => (
        <FieldRow key={field.name} field={field} isFirst={index === 0} />
      ))}
      {children}
      <Button type="submit" disabled={isBusy} aria-label={submitLabel}>
        {isBusy ? <LoaderCircle className="animate-spin" /> : submitLabel}
      </Button>
    </form>
  )
}

function FieldRow({ field, isFirst }: { field: PlainField<string>; isFirst: boolean }) {
  const { name, label, type = 'text', autoComplete } = field
  const id = useId()
  const shared = { id, name, autoComplete, required: true, autoFocus: isFirst }
  return (
    <div className="flex flex-col gap-2">
      <Label htmlFor={id}>{label}</Label>
      {type === 'password' ? <PasswordInput {...shared} /> : <Input type={type} {...shared} />}
    </div>
  )
}
