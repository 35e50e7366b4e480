import { SYSTEM_DEFAULT } from '@/features/softphone/mediaDevicesStore'
import { SelectRow } from '@/ui/controls/SelectRow'
import type { Device } from './useDevices'

interface DevicePickerProps {
  label: string
  hint: string
  placeholder: string
  /** Missing until the platform has told. */
  devices: readonly Device[] | undefined
  value: string
  onChange(id: string): void
}

export function DevicePicker({ devices, value, onChange, ...row }: DevicePickerProps) {
  const listed = [{ id: SYSTEM_DEFAULT, label: 'System Default' }, ...(devices ?? [])]
  // Unplugged, the chosen one stays chosen: it may come back.
  const isGone = devices !== undefined && value !== '' && !listed.some(({ id }) => id === value)
  const options = isGone ? [...listed, { id: value, label: 'Unavailable device' }] : listed
  return (
    <SelectRow
      {...row}
      options={options.map(({ id, label }) => ({ value: id, label }))}
      value={value}
      onValueChange={onChange}
    />
  )
}
