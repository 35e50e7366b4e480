import { createLucideIcon } from 'lucide-react'

/** The icon set has no desk phone: a handset above a keypad of six dots. */
export const DeskPhoneIcon = createLucideIcon('DeskPhone', [
  ['rect', { x: '4', y: '3.5', width: '16', height: '17', rx: '3', key: 'body' }],
  ['path', { d: 'M7.5 7.75h9', strokeWidth: '2.75', key: 'handset' }],
  ['path', { d: 'M8.5 12.5h0M12 12.5h0M15.5 12.5h0M8.5 16h0M12 16h0M15.5 16h0', key: 'keypad' }],
])
