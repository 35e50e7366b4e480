import { Compass } from 'lucide-react'
import { Link } from 'react-router'
import { Button } from '@/ui/controls/Button'

/** For an address that leads nowhere. */
export function MissingPage() {
  return (
    <div className="flex flex-1 flex-col items-center justify-center gap-4 p-6 text-center">
      <Compass aria-hidden className="size-6 text-muted-foreground" />
      <h1 className="text-ui">This page isn't available in the app.</h1>
      <Button asChild variant="outline" size="sm">
        <Link to="/" replace>
          Go to the start page
        </Link>
      </Button>
    </div>
  )
}
