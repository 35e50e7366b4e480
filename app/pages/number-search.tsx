import { NumberSearchPage } from '@/features/numbers/page/NumberSearchPage'
import { SignedInOnly } from '@/shell/SignedInOnly'

export default function NumberSearch() {
  return (
    <SignedInOnly>
      <NumberSearchPage />
    </SignedInOnly>
  )
}
