import { Link } from 'react-router'
import { Button } from '@/ui/controls/Button'

export function BackToSignIn() {
  return (
    <Button asChild variant="link" size="sm" className="mt-2 w-full">
      <Link to="/login">Back to sign in</Link>
    </Button>
  )
}
