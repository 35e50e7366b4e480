import type { StandInService } from '../service/service.ts'
import { colleaguesAreThere, colleaguesChat } from './colleagues.ts'
import { customersCall, customersText } from './customers.ts'
import { colleaguesCall } from './liveCalls.ts'
import { customersMail } from './mail.ts'
import type { CompanyPhones } from './phones.ts'

/** What goes on by itself while somebody tries the program. Each subject adds a line; tests stay silent. */
const habits = [colleaguesAreThere, colleaguesChat, colleaguesCall, customersText, customersMail]

export function live(service: StandInService, phones: CompanyPhones | null): void {
  for (const habit of habits) habit(service, phones)
  if (phones) customersCall(service, phones)
}
