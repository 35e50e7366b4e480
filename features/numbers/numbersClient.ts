import { type Collection, readCollection } from '@/core/services/jsonLd'
import type { CompanyNumber } from '@/core/services/records'
import { backendClient, pbxClient, transcriptClient } from '@/core/services/serviceClients'

/** The numbers that companies hold. */
export const companyNumbersApi = {
  async list(params: { page: number; itemsPerPage?: number }): Promise<Collection<CompanyNumber>> {
    const headers = { Accept: 'application/ld+json' }
    return readCollection((await backendClient.get('/api/numbers', { params, headers })).data)
  },
}

/** How the PBX treats calls of a number; an absent flag counts as false. */
export interface CallFlow {
  id: number
  recordCallAutomatically?: boolean
  playRecordingNotification?: boolean
  transcript?: boolean
}

/** A failed `getByNumber` means that the number has no call flow. */
export const callFlowApi = {
  async getByNumber(number: string): Promise<CallFlow> {
    const path = `/api/call_flows/by-number/${encodeURIComponent(number)}`
    return (await pbxClient.get(path, { headers: { Accept: 'application/ld+json' } })).data
  },
  async update(id: number, patch: Partial<CallFlow>): Promise<CallFlow> {
    const headers = { 'Content-Type': 'application/merge-patch+json' }
    return (await pbxClient.patch(`/api/call_flows/${id}`, patch, { headers })).data
  },
}

export interface SummaryInstructions {
  item?: { instructions?: string }
}

const instructionsPath = (number: string) => `/api/summary-instructions/${encodeURIComponent(number)}`

/** What a call summary of a number should pay attention to. A failed `get` means that there is nothing yet. */
export const summaryInstructionsApi = {
  async get(number: string): Promise<SummaryInstructions> {
    return (await transcriptClient.get(instructionsPath(number))).data
  },
  async create(number: string, instructions: string): Promise<SummaryInstructions> {
    return (await transcriptClient.post('/api/summary-instructions', { number, instructions })).data
  },
  async update(number: string, instructions: string): Promise<SummaryInstructions> {
    return (await transcriptClient.put(instructionsPath(number), { instructions })).data
  },
  async delete(number: string): Promise<unknown> {
    return (await transcriptClient.delete(instructionsPath(number))).data
  },
}
