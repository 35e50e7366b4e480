import { type ReactNode, useRef } from 'react'
import { IconButton } from '@/ui/IconButton'

interface FileButtonProps {
  label: string
  disabled?: boolean
  onChoose(files: readonly File[]): void
  children: ReactNode
}

/** Opens the system's file chooser. */
export function FileButton({ label, disabled, onChoose, children }: FileButtonProps) {
  const input = useRef<HTMLInputElement>(null)
  return (
    <>
      <input
        ref={input}
        type="file"
        multiple
        hidden
        onChange={({ currentTarget }) => {
          onChoose([...(currentTarget.files ?? [])])
          // The same file can then be chosen again.
          currentTarget.value = ''
        }}
      />
      <IconButton label={label} disabled={disabled} onClick={() => input.current?.click()}>
        {children}
      </IconButton>
    </>
  )
}
