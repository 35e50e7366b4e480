import { Check, Phone } from 'lucide-react'
import { useContext } from 'react'
import { cn } from '@/core/cn'
import { Button } from '@/ui/controls/Button'
import { Label } from '@/ui/controls/Label'
import { Switch } from '@/ui/controls/Switch'
import { Dialog, DialogContent, DialogFooter, DialogTitle } from '@/ui/overlays/Dialog'
import { CalendarName } from './CalendarName'
import { CalendarSourcesContext, calendarColors, solidClass } from './calendarContext'

interface CalendarFilterDialogProps {
  open: boolean
  onOpenChange(open: boolean): void
  visibleIds: ReadonlySet<string>
  toggle(id: string): void
  callsOnly: boolean
  /** Missing where no event has a contact. */
  setCallsOnly?(callsOnly: boolean): void
}

export function CalendarFilterDialog(props: CalendarFilterDialogProps) {
  const { open, onOpenChange, visibleIds, toggle, callsOnly, setCallsOnly } = props
  const sources = useContext(CalendarSourcesContext)
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent aria-describedby={undefined} className="max-w-sm">
        <DialogTitle>Calendars</DialogTitle>
        <div className="-mx-2 max-h-[50vh] overflow-y-auto">
          {sources.map(calendar => {
            const isShown = visibleIds.has(calendar.id)
            return (
              // biome-ignore lint/a11y/useSemanticElements: a native box can't hold the drawn one and two lines
              <button
                key={calendar.id}
                type="button"
                role="checkbox"
                aria-checked={isShown}
                onClick={() => toggle(calendar.id)}
                style={calendarColors(calendar)}
                className="flex w-full items-center gap-2.5 rounded-md px-2 py-1.5 text-left outline-none hover:bg-foreground/4 focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset"
              >
                <span
                  className={cn(
                    'inline-flex size-4 shrink-0 items-center justify-center rounded-[4px]',
                    isShown ? solidClass : 'border-2 border-(--calendar)',
                  )}
                >
                  {isShown && <Check className="size-3" style={{ strokeWidth: 3 }} />}
                </span>
                <CalendarName calendar={calendar} isShown={isShown} />
              </button>
            )
          })}
        </div>
        {setCallsOnly && (
          <Label className="gap-2.5 border-t border-border pt-4 text-ui font-normal">
            <Phone className="size-4 shrink-0 text-muted-foreground" />
            <span className="flex-1">Show only events with a contact</span>
            <Switch checked={callsOnly} onCheckedChange={setCallsOnly} />
          </Label>
        )}
        <DialogFooter>
          <Button size="sm" onClick={() => onOpenChange(false)}>
            Done
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
