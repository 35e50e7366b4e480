import { useState } from 'react'
import { Button } from '@/ui/controls/Button'
import { Input } from '@/ui/controls/Input'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'

interface LinkDialogProps {
  /** What is selected in the text; the link takes its place. */
  selected: string
  onInsert(text: string, href: string): void
  onClose(): void
}

/** "example.com" is an address like any other. */
const withScheme = (address: string) =>
  /^(https?:\/\/|mailto:|tel:)/i.test(address) ? address : `https://${address}`

export function LinkDialog({ selected, onInsert, onClose }: LinkDialogProps) {
  const [name, setName] = useState(selected)
  const [typed, setTyped] = useState('')
  const address = typed.trim()
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        aria-describedby={undefined}
        className="max-w-sm"
        // The text goes on behind the link.
        onCloseAutoFocus={event => event.preventDefault()}
      >
        <DialogHeader>
          <DialogTitle>Insert Link</DialogTitle>
        </DialogHeader>
        <form
          data-unsaved={name !== selected || typed !== ''}
          className="flex flex-col gap-3"
          onSubmit={event => {
            event.preventDefault()
            if (!address) return
            onInsert(name.trim() || address, withScheme(address))
            onClose()
          }}
        >
          <Input
            autoFocus
            aria-label="Name"
            placeholder="Name"
            value={name}
            onChange={event => setName(event.target.value)}
          />
          <Input
            aria-label="Address"
            placeholder="https://..."
            value={typed}
            onChange={event => setTyped(event.target.value)}
          />
          <DialogFooter>
            <Button type="button" variant="secondary" size="sm" onClick={onClose}>
              Cancel
            </Button>
            <Button type="submit" size="sm" disabled={!address}>
              Insert
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  )
}
