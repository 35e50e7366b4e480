import { toast } from 'sonner'

export async function copyPhoneNumber(number: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(number)
    toast.success('Phone number copied to clipboard')
  } catch {
    toast.error('Failed to copy the phone number.')
  }
}
