import { BuyNumberPage } from '@/features/numbers/page/BuyNumberPage'
import { SignedInOnly } from '@/shell/SignedInOnly'

export default function BuyNumber() {
  return (
    <SignedInOnly>
      <BuyNumberPage />
    </SignedInOnly>
  )
}
