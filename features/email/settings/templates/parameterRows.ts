import type { TemplateParameter } from '../../emailRecords'
import { isValidTemplateParameterKey, parameterKeyFromLabel } from '../../templateText'

/** A parameter being written. */
export interface ParameterRow extends TemplateParameter {
  /** Tells rows apart, whose keys may be empty or alike for a while. */
  rowId: string
}

export const newRow = (parameter?: TemplateParameter): ParameterRow => ({
  ...{ key: '', label: '', required: false },
  ...parameter,
  defaultValue: parameter?.defaultValue ?? '',
  rowId: crypto.randomUUID(),
})

/** The label alone will do: it makes the key. */
export function withKey<Row extends Pick<TemplateParameter, 'key' | 'label'>>(row: Row): Row {
  return row.key.trim() || !row.label.trim() ? row : { ...row, key: parameterKeyFromLabel(row.label) }
}

/** The parameters to save. Fails with what to tell the user; rows without key and label are dropped. */
export function toParameters(rows: readonly ParameterRow[]): TemplateParameter[] {
  const parameters: TemplateParameter[] = []
  for (const row of rows.map(withKey)) {
    const key = row.key.trim()
    if (!key) continue
    if (!isValidTemplateParameterKey(key)) throw new Error(`Invalid parameter key "${key}"`)
    if (parameters.some(other => other.key === key)) throw new Error(`Duplicate parameter "${key}"`)
    const { required, defaultValue } = row
    parameters.push({
      ...{ key, label: row.label.trim() || key, required },
      defaultValue: defaultValue.trim() ? defaultValue : '',
    })
  }
  return parameters
}
