import { TriangleAlert } from 'lucide-react'
import { Button } from '@/ui/controls/Button'
import { Loading } from '@/ui/Loading'
import {
  NATIVE_BUTTON_CLASS,
  NATIVE_TABLE_HEADER_CLASS,
  NATIVE_TD_CLASS,
  NATIVE_TH_CLASS,
  NativeEmpty,
  NativeGroup,
} from '@/ui/native'
import { TableScroller } from '@/ui/table/TableScroller'
import { feesOf } from './campaignForm'
import type { CarrierTermsState } from './useCarrierTerms'

interface CarrierTermsStepProps {
  terms: CarrierTermsState
  onRetry(): void
}

export function CarrierTermsStep({ terms: { answer, error, isLoading }, onRetry }: CarrierTermsStepProps) {
  if (isLoading) return <Loading aria-label="Loading carrier terms" />
  if (error) {
    return (
      <div role="alert" className="flex flex-col items-center gap-3 py-8 text-center">
        <TriangleAlert className="size-6 text-hold" />
        <p className="wrap-anywhere whitespace-pre-line">{error}</p>
        <Button variant="outline" className={NATIVE_BUTTON_CLASS} onClick={onRetry}>
          Retry
        </Button>
      </div>
    )
  }
  if (!answer) return null
  const fees = feesOf(answer)
  const carriers = answer.carriers ?? []
  return (
    <>
      <p className="px-1 text-xs text-muted-foreground">
        These terms may change at the sole discretion of the mobile network operator.
      </p>
      {fees && <p className="px-1">Campaign subscription: {fees}</p>}
      <NativeGroup>
        {carriers.length === 0 ? (
          <NativeEmpty>No carrier terms returned for this usecase.</NativeEmpty>
        ) : (
          <TableScroller label="Carrier terms">
            <table className="w-full tabular-nums">
              <thead className={NATIVE_TABLE_HEADER_CLASS}>
                <tr>
                  {COLUMNS.map(head => (
                    <th key={head} className={`${NATIVE_TH_CLASS} whitespace-nowrap`}>
                      {head}
                    </th>
                  ))}
                </tr>
              </thead>
              <tbody>
                {carriers.map((terms, index) => (
                  <tr key={terms.mnoId ?? index}>
                    <td className={NATIVE_TD_CLASS}>{terms.carrier || '—'}</td>
                    <td className={NATIVE_TD_CLASS}>
                      <span className={terms.qualify ? 'text-live' : undefined}>
                        {yesOrNo(terms.qualify)}
                      </span>
                    </td>
                    <td className={NATIVE_TD_CLASS}>{yesOrNo(terms.mnoReview)}</td>
                    <td className={NATIVE_TD_CLASS}>{terms.smsTpm ?? '—'}</td>
                    <td className={NATIVE_TD_CLASS}>{terms.mmsTpm ?? '—'}</td>
                    <td className={NATIVE_TD_CLASS}>{terms.brandTier || '—'}</td>
                    <td className={NATIVE_TD_CLASS}>{terms.brandDailyCap ?? '—'}</td>
                  </tr>
                ))}
              </tbody>
            </table>
          </TableScroller>
        )}
      </NativeGroup>
    </>
  )
}

const COLUMNS = ['Carrier', 'Qualify', 'MNO Review', 'SMS TPM', 'MMS TPM', 'Brand Tier', 'Daily limit']

const yesOrNo = (value: boolean | null | undefined) =>
  typeof value === 'boolean' ? (value ? 'Yes' : 'No') : '—'
