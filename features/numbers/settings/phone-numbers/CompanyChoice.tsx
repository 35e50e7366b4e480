import { useCompaniesStore } from '@/features/directory/companiesStore'
import { SelectRow } from '@/ui/controls/SelectRow'

interface CompanyChoiceProps {
  /** "" while it is unknown. */
  uuid: string
  onChange(uuid: string): void
}

export function CompanyChoice({ uuid, onChange }: CompanyChoiceProps) {
  const companies = useCompaniesStore(s => s.companies)
  return (
    <SelectRow
      label="Company"
      placeholder="Select company"
      value={uuid}
      onValueChange={onChange}
      options={companies.map(({ uuid, name }) => ({ value: uuid, label: name }))}
    />
  )
}
