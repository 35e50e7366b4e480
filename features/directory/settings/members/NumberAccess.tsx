import { useState } from 'react'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { OptionSelect } from '@/ui/controls/OptionSelect'
import { NATIVE_FIELD_CLASS, NativeSection } from '@/ui/native'
import { NumberPicker } from './NumberPicker'
import { companiesOf, readAllNumbers, usePickableNumbers } from './pickableNumbers'

interface NumberAccessProps {
  chosen: readonly number[]
  onChange(ids: readonly number[]): void
}

/** The phone numbers that a member works with. */
export function NumberAccess({ chosen, onChange }: NumberAccessProps) {
  const numbers = usePickableNumbers(readAllNumbers)
  const ownCompanies = usePhoneStore(s => s.companies)
  const [companyUuid, setCompanyUuid] = useState('all')
  const known = companiesOf(numbers ?? [])
  const companies = known.length > 0 ? known : ownCompanies
  const assigned = chosen.length > 0 ? `${chosen.length} assigned · ` : ''
  return (
    <NativeSection
      title="Phone numbers"
      description={`${assigned}Determines which company the member belongs to.`}
      actions={
        companies.length > 0 && (
          <OptionSelect
            aria-label="Filter by company"
            value={companyUuid}
            options={[
              { value: 'all', label: 'All Companies' },
              ...companies.map(({ uuid, name }) => ({ value: uuid, label: name })),
            ]}
            placeholder="Filter by company"
            onValueChange={setCompanyUuid}
            className={`${NATIVE_FIELD_CLASS} w-36`}
          />
        )
      }
    >
      <NumberPicker
        withCompanies
        isLoading={numbers === undefined}
        numbers={(numbers ?? []).filter(
          number => companyUuid === 'all' || number.companyUuid === companyUuid,
        )}
        chosen={chosen}
        onChange={onChange}
      />
    </NativeSection>
  )
}
