import { asFields, listOf, textOr, timeOr } from '@/core/services/fields'
import { readCollection } from '@/core/services/jsonLd'
import { backendClient } from '@/core/services/serviceClients'

interface LoginHistoryOptions {
  page?: number
  status?: 'success' | 'failed'
  userId?: number
}

export const loginHistoryApi = {
  /** Whether the user sees their own history. */
  async settings(): Promise<{ effectiveEnabled: boolean }> {
    const { data } = await backendClient.get('/api/me/login_history_settings')
    return { effectiveEnabled: asFields(data).effectiveEnabled === true }
  },

  mine: ({ page = 1 }: Pick<LoginHistoryOptions, 'page'> = {}) => list('/api/me/login_history', { page }),

  company: (companyId: number, { page = 1, status, userId }: LoginHistoryOptions = {}) =>
    list(`/api/companies/${encodeURIComponent(companyId)}/login_history`, { page, status, user: userId }),
}

async function list(path: string, params: Record<string, unknown>) {
  const { data } = await backendClient.get(path, { params, headers: { Accept: 'application/ld+json' } })
  const { items, total, hasNext } = readCollection<unknown>(data)
  return { items: listOf(items, toEntry), total, hasMore: hasNext }
}
export type LoginHistoryPage = Awaited<ReturnType<typeof list>>

/** One attempt to sign in. */
function toEntry(value: unknown) {
  const entry = asFields(value)
  if (entry.id === undefined) return null
  const text = (field: string) => textOr(entry[field], '').trim() || null
  return {
    id: String(entry.id),
    createdAt: timeOr(entry.createdAt),
    isFailed: entry.status === 'failed',
    // Codes of the service, as are the next three.
    failureReason: text('failureReason'),
    method: text('method'),
    twoFactorMethod: text('twoFactorMethod'),
    client: text('client'),
    device: text('device'),
    ip: text('ip'),
    userAgent: text('userAgent'),
    userName: text('userFullName') ?? text('email') ?? '',
  }
}
export type LoginHistoryEntry = NonNullable<ReturnType<typeof toEntry>>
