import type { ReactNode } from 'react'
import { Input } from '@/ui/controls/Input'
import { Label } from '@/ui/controls/Label'
import { NATIVE_FIELD_CLASS, NativeGroup, NativeRow, NativeSegmented } from '@/ui/native'
import type { TemplateScope } from '../../emailRecords'

interface TextFieldProps {
  id: string
  label: string
  placeholder?: string
  value: string
  isReadOnly: boolean
  autoFocus?: boolean
  onChange(text: string): void
}

export const TextField = ({ id, label, isReadOnly, onChange, ...field }: TextFieldProps) => (
  <div className="space-y-1.5">
    <Label htmlFor={id} className="text-ui">
      {label}
    </Label>
    <Input
      id={id}
      readOnly={isReadOnly}
      onChange={event => onChange(event.target.value)}
      className={NATIVE_FIELD_CLASS}
      {...field}
    />
  </div>
)

interface SectionProps {
  title: string
  actions?: ReactNode
  children: ReactNode
}

export const Section = ({ title, actions, children }: SectionProps) => (
  <section aria-label={title} className="space-y-1.5">
    <div className="flex min-h-7 items-center justify-between gap-2">
      <h3 className="text-ui font-medium">{title}</h3>
      {actions && <div className="flex gap-2">{actions}</div>}
    </div>
    {children}
  </section>
)

const scopes = [
  { value: 'personal', label: 'Only me' },
  { value: 'company', label: 'Company' },
] as const

interface TemplateVisibilityFieldProps {
  value: TemplateScope
  onChange(scope: TemplateScope): void
}

/** Who will have what is new. */
export function TemplateVisibilityField({ value, onChange }: TemplateVisibilityFieldProps) {
  const hint =
    value === 'company'
      ? 'Everyone in the company can use this. Only admins can edit it.'
      : 'Only you can see and use this. Nobody else in the company will see it.'
  return (
    <NativeGroup>
      <NativeRow label="Visibility" hint={hint} controlClassName="w-auto">
        <NativeSegmented aria-label="Visibility" value={value} options={scopes} onChange={onChange} />
      </NativeRow>
    </NativeGroup>
  )
}
