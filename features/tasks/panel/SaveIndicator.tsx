import { Check, LoaderCircle } from 'lucide-react'
import type { useSaveTracker } from './useSaveTracker'

type SaveIndicatorProps = Omit<ReturnType<typeof useSaveTracker>, 'run'>

export const SaveIndicator = ({ isSaving, saved, forgetSaved }: SaveIndicatorProps) => (
  <div role="status" className="mr-1 flex items-center text-xs text-muted-foreground">
    {isSaving ? (
      <span className="flex items-center gap-1.5">
        <LoaderCircle className="size-3.5 animate-spin" />
        Saving…
      </span>
    ) : (
      saved > 0 && (
        // Stands for a moment, then fades.
        <span
          key={saved}
          onAnimationEnd={forgetSaved}
          className="flex animate-[late_300ms_1500ms_reverse_forwards] items-center gap-1.5"
        >
          <Check className="size-3.5 text-live" />
          Saved
        </span>
      )
    )}
  </div>
)
