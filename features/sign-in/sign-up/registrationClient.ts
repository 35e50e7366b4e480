import { failureText } from '@/core/services/failureText'
import { asFields, textOr } from '@/core/services/fields'
import { backendClient } from '@/core/services/serviceClients'

/** What a step asks for, by its place below /api/registration. */
export interface RegistrationSteps {
  email: { email: string; password: string }
  'account-type': { accountType: 'business' | 'personal' }
  'business-profile': { firstName: string; lastName: string; companyName: string }
  'personal-usage': { firstName: string; lastName: string }
  company: { companyName: string }
  'phone-start': { phone: string }
  'phone-verify': { code: string }
  'accept-invite': { firstName: string; lastName: string; password: string }
}

/** The steps in which an account comes into being. Each answers with the token for the next. */
export const registrationClient = {
  async send<Step extends keyof RegistrationSteps>(
    step: Step,
    registrationToken: string | null,
    fields: RegistrationSteps[Step],
  ) {
    try {
      const { data } = await backendClient.post(`/api/registration/${step}`, { registrationToken, ...fields })
      const answer = asFields(data)
      // Both are missing once the account is there.
      return {
        registrationToken: textOr(answer.registrationToken, null),
        nextStep: textOr(answer.nextStep, null),
      }
    } catch (error) {
      throw new Error(failureText(error, 'Something went wrong'))
    }
  },
}
