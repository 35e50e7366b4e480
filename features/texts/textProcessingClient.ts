import { transcriptClient } from '@/core/services/serviceClients'

/** Better wording for a text that is still being written. */
export const textProcessingApi = {
  async correct(text: string): Promise<{ result: string }> {
    return (await transcriptClient.post('/api/text-correction', { text })).data
  },
  async rewrite(text: string, instructions: string): Promise<{ result: string }> {
    return (await transcriptClient.post('/api/text-rewrite', { text, instructions })).data
  },
}
