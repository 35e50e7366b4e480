import { useNavigate } from 'react-router'
import { endHandOff, keepHandOff, registrationToken, stepRoute } from './handOff'
import { type RegistrationSteps, registrationClient } from './registrationClient'

/** Sends a step and goes on to the next, which the service names. Fails with the reason to show. */
export function useStep<Step extends keyof RegistrationSteps>(step: Step) {
  const navigate = useNavigate()
  return async (fields: RegistrationSteps[Step], token?: string | null) => {
    const known = token === undefined ? await registrationToken() : token
    const answer = await registrationClient.send(step, known, fields)
    if (!answer.nextStep) {
      await endHandOff()
      return void navigate('/register/success', { replace: true })
    }
    await keepHandOff({ ...answer, nextStep: answer.nextStep })
    void navigate(stepRoute(answer.nextStep))
  }
}
