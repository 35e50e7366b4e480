import type { OAuthRegistration } from '@/bridge/messages'
import { writeText } from '@/core/persistedStore'
import { credentials } from '@/core/session/credentials'
import type { OAuthProvider } from '../oauth/oauthMarks'

// What one step of a sign-up leaves for the next, also over a reload.

const TOKEN = 'registrationToken'
const NEXT_STEP = 'registrationNextStep'
const ACCOUNT_TYPE = 'registrationAccountType'
const PROVIDER_FLAGS = { google: 'reg_isGoogle', apple: 'reg_isApple' }

/** The page of each step, by the service's name for it. */
const REGISTRATION_STEP_ROUTES: Record<string, string> = {
  account_type: '/register/account-type',
  business_profile: '/register/business-profile',
  personal_usage: '/register/personal-profile',
  phone_start: '/register/phone-verification',
  phone_verify: '/register/phone-verification',
}

export function stepRoute(nextStep: string): string {
  return Object.hasOwn(REGISTRATION_STEP_ROUTES, nextStep)
    ? REGISTRATION_STEP_ROUTES[nextStep]!
    : '/register/account-type'
}

interface HandOff {
  /** As good as a password for the account to come. Null leaves the last one. */
  registrationToken: string | null
  nextStep: string
}

export async function keepHandOff({ registrationToken, nextStep }: HandOff): Promise<void> {
  if (registrationToken) await credentials.write(TOKEN, registrationToken)
  writeText(NEXT_STEP, nextStep)
}

/** Keeps a sign-up that began at a provider, and answers where it goes on. */
export async function beginFromProvider(
  provider: OAuthProvider,
  registration: OAuthRegistration,
): Promise<string> {
  await keepHandOff(registration)
  writeText(PROVIDER_FLAGS[provider], 'true')
  return stepRoute(registration.nextStep)
}

export const keepAccountType = (type: string) => writeText(ACCOUNT_TYPE, type)

export const registrationToken = () => credentials.read(TOKEN)

export const registrationNextStep = () => localStorage.getItem(NEXT_STEP)

/** The account is there. */
export async function endHandOff(): Promise<void> {
  localStorage.removeItem(NEXT_STEP)
  await credentials.remove(TOKEN)
}
