import { NativePageBody, NativePageHeader } from '@/ui/native'
import { TelnyxNumberSearch } from '../purchase/TelnyxNumberSearch'

export default function BuyNumbersPage() {
  return (
    <>
      <NativePageHeader
        title="Buy numbers"
        description="Search and purchase phone numbers for your workspace"
      />
      <NativePageBody width="full">
        <TelnyxNumberSearch />
      </NativePageBody>
    </>
  )
}
