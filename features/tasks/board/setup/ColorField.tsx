import { useEffect, useEffectEvent, useRef } from 'react'

interface ColorFieldProps {
  label: string
  value: string
  disabled: boolean
  onChange(color: string): void
}

/** Tells of a colour once it is chosen. React's own `onChange` would tell of every step on the way. */
export function ColorField({ label, value, disabled, onChange }: ColorFieldProps) {
  const field = useRef<HTMLInputElement>(null)
  const choose = useEffectEvent(() => onChange(field.current!.value))
  useEffect(() => {
    const input = field.current!
    const listen = () => choose()
    input.addEventListener('change', listen)
    return () => input.removeEventListener('change', listen)
  }, [])
  // Also after a refusal, when the value has stayed the same.
  useEffect(() => {
    if (!disabled) field.current!.value = value
  }, [value, disabled])
  return (
    <input
      ref={field}
      type="color"
      aria-label={label}
      title={label}
      defaultValue={value}
      disabled={disabled}
      className="size-8 shrink-0 cursor-pointer rounded-md border border-input bg-transparent p-1 outline-none focus-visible:ring-[3px] focus-visible:ring-ring/50 disabled:cursor-not-allowed disabled:opacity-50 [&::-webkit-color-swatch]:rounded-sm [&::-webkit-color-swatch]:border-0 [&::-webkit-color-swatch-wrapper]:p-0"
    />
  )
}
