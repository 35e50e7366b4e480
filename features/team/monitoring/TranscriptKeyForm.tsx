import { KeyRound } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { toast } from 'sonner'
import { useLiveTranscriptStore } from '@/features/softphone/transcript/liveTranscriptStore'
import { Button } from '@/ui/controls/Button'
import { HintButton } from '@/ui/controls/HintButton'
import { Input } from '@/ui/controls/Input'
import { Label } from '@/ui/controls/Label'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/overlays/Popover'

interface TranscriptKeyFormProps {
  hasApiKey: boolean
  /** There is a key now. */
  onSaved?(): void
}

/** Takes the user's own key for the speech service. */
export function TranscriptKeyForm({ hasApiKey, onSaved }: TranscriptKeyFormProps) {
  const [isOpen, setOpen] = useState(false)
  const [key, setKey] = useState('')

  function open(isOpen: boolean) {
    if (isOpen) setKey(useLiveTranscriptStore.getState().apiKey)
    setOpen(isOpen)
  }

  function save(event: FormEvent) {
    event.preventDefault()
    useLiveTranscriptStore.getState().setApiKey(key)
    setOpen(false)
    toast.success(key.trim() ? 'ElevenLabs key saved' : 'ElevenLabs key removed')
    if (key.trim()) onSaved?.()
  }

  return (
    <Popover open={isOpen} onOpenChange={open}>
      <PopoverTrigger asChild>
        <HintButton
          variant="ghost"
          title="ElevenLabs API key"
          className={hasApiKey ? 'mt-1' : 'mt-1 text-destructive hover:text-destructive'}
        >
          <KeyRound />
          Add key
        </HintButton>
      </PopoverTrigger>
      <PopoverContent align="end" className="w-80">
        <form onSubmit={save} className="space-y-2">
          <Label htmlFor="elevenlabs-api-key">ElevenLabs API key</Label>
          <Input
            id="elevenlabs-api-key"
            type="password"
            autoComplete="off"
            spellCheck={false}
            placeholder="sk_…"
            value={key}
            onChange={event => setKey(event.target.value)}
          />
          <p className="text-2xs text-muted-foreground">
            Used from this app only, to mint single-use Scribe tokens; kept on this computer.
          </p>
          <p className="text-2xs text-muted-foreground">
            For a key that comes with the program, set MARNU_ELEVENLABS_API_KEY in app/pages/.env.local and
            rebuild.
          </p>
          <div className="flex justify-end pt-1">
            <Button type="submit" size="sm">
              Save
            </Button>
          </div>
        </form>
      </PopoverContent>
    </Popover>
  )
}
