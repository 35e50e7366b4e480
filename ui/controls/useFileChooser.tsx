import { type ReactNode, useRef } from 'react'

interface FileChooserOptions {
  /** The kinds of files to choose from. */
  accept?: string
  /** Whether several can be chosen at once. */
  multiple?: boolean
  onChoose(files: File[]): void
}

/** The system's file chooser, behind any button: draw `field` somewhere and call `open`. */
export function useFileChooser(options: FileChooserOptions): { field: ReactNode; open(): void } {
  const { accept, multiple = true, onChoose } = options
  const input = useRef<HTMLInputElement>(null)
  const field = (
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
  )
  return { field, open: () => input.current?.click() }
}
