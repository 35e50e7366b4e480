import { type MouseEvent, type ReactNode, useRef } from 'react'

interface FileChooserOptions {
  /** The kinds of files to choose from. */
  accept?: string
  /** Whether several can be chosen at once. */
  multiple?: boolean
  onChoose(files: File[]): void
}

interface FileChooser {
  /** To be drawn somewhere. */
  field: ReactNode
  open(): void
  /** For a button beside a text: whoever writes there keeps the cursor, and writes on. */
  button: { onMouseDown(event: MouseEvent): void; onClick(): void }
}

/** The system's file chooser, behind any button. */
export function useFileChooser(options: FileChooserOptions): FileChooser {
  const { accept, multiple = true, onChoose } = options
  const input = useRef<HTMLInputElement>(null)
  /** Whom the files are for: another room may be open once they are chosen. */
  const asked = useRef(onChoose)
  const field = (
    <input
      ref={input}
      type="file"
      multiple={multiple}
      hidden
      accept={accept}
      onChange={({ currentTarget }) => {
        asked.current([...(currentTarget.files ?? [])])
        // The same file can then be chosen again.
        currentTarget.value = ''
      }}
    />
  )
  function open() {
    asked.current = onChoose
    input.current?.click()
  }
  return { field, open, button: { onMouseDown: event => event.preventDefault(), onClick: open } }
}
