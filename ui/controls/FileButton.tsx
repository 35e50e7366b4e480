import { type ComponentProps, useRef } from 'react'
import { IconButton } from './IconButton'

interface FileButtonProps extends Omit<ComponentProps<typeof IconButton>, 'onClick'> {
  /** The kinds of files to choose from. */
  accept?: string
  /** Whether several can be chosen at once. */
  multiple?: boolean
  onChoose(files: readonly File[]): void
}

/** Opens the system's file chooser. */
export function FileButton({ accept, multiple = true, onChoose, ...props }: FileButtonProps) {
  const input = useRef<HTMLInputElement>(null)
  return (
    <>
      <input
        ref={input}
        type="file"
        multiple={multiple}
        hidden
        accept={accept}
        onChange={({ currentTarget }) => {
          onChoose([...(currentTarget.files ?? [])])
          // The same file can then be chosen again.
          currentTarget.value = ''
        }}
      />
      <IconButton {...props} onClick={() => input.current?.click()} />
    </>
  )
}
