import type { ComponentProps } from 'react'
import { IconButton } from './IconButton'
import { useFileChooser } from './useFileChooser'

interface FileButtonProps extends Omit<ComponentProps<typeof IconButton>, 'onClick'> {
  /** The kinds of files to choose from. */
  accept?: string
  /** Whether several can be chosen at once. */
  multiple?: boolean
  onChoose(files: readonly File[]): void
}

/** Opens the system's file chooser. */
export function FileButton({ accept, multiple, onChoose, ...props }: FileButtonProps) {
  const chooser = useFileChooser({ accept, multiple, onChoose })
  return (
    <>
      {chooser.field}
      <IconButton {...props} {...chooser.button} />
    </>
  )
}
