import { type ReactNode, useId } from 'react'
import { useNavigate } from 'react-router'
import { Input } from '@/ui/controls/Input'
import { Label } from '@/ui/controls/Label'
import { OptionSelect } from '@/ui/controls/OptionSelect'
import { PlainForm } from '../PlainForm'
import { PlainFrame } from '../PlainFrame'

const countries = {
  US: 'United States',
  GB: 'United Kingdom',
  CA: 'Canada',
  AU: 'Australia',
  DE: 'Germany',
  FR: 'France',
  ES: 'Spain',
  IT: 'Italy',
  NL: 'Netherlands',
  BE: 'Belgium',
  RO: 'Romania',
  UA: 'Ukraine',
}

const states = {
  AL: 'Alabama',
  AK: 'Alaska',
  AZ: 'Arizona',
  AR: 'Arkansas',
  CA: 'California',
  CO: 'Colorado',
  CT: 'Connecticut',
  DE: 'Delaware',
  FL: 'Florida',
  GA: 'Georgia',
  NY: 'New York',
  TX: 'Texas',
  WA: 'Washington',
}

/** Goes on with whatever is filled in, and keeps none of it. */
export function RegisterAddressPage() {
  const navigate = useNavigate()
  return (
    <PlainFrame title="What're your company adress?">
      <PlainForm submitLabel="Continue" onSubmit={async () => navigate('/register/phone')}>
        <ChoiceField label="Country" placeholder="Select country" options={Object.entries(countries)} />
        <TextField label="Adress 1" placeholder="Street address, P.O. box" />
        <TextField label="Adress 2" placeholder="Street address, P.O. box" />
        <TextField label="City" placeholder="Placeholder" />
        <div className="grid grid-cols-2 gap-3">
          <TextField label="Zip" placeholder="Placeholder" />
          <ChoiceField label="State" placeholder="Select State" options={Object.entries(states)} />
        </div>
      </PlainForm>
    </PlainFrame>
  )
}

function TextField({ label, placeholder }: { label: string; placeholder: string }) {
  return <Field label={label}>{id => <Input id={id} placeholder={placeholder} />}</Field>
}

interface ChoiceFieldProps {
  label: string
  placeholder: string
  /** Each with its value first. */
  options: readonly (readonly [string, string])[]
  defaultValue?: string
}

export function ChoiceField({ label, placeholder, options, defaultValue }: ChoiceFieldProps) {
  return (
    <Field label={label}>
      {id => (
        <OptionSelect
          id={id}
          defaultValue={defaultValue}
          options={options.map(([value, label]) => ({ value, label }))}
          placeholder={placeholder}
        />
      )}
    </Field>
  )
}

function Field({ label, children }: { label: string; children(id: string): ReactNode }) {
  const id = useId()
  return (
    <div className="flex min-w-0 flex-col gap-2">
      <Label htmlFor={id}>{label}</Label>
      {children(id)}
    </div>
  )
}
