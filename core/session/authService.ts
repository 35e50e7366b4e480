import { type AxiosRequestConfig, isAxiosError } from 'axios'
import { refusalReason } from '@/core/services/failureText'
import type { Profile } from '../services/records'
import { authClient } from '../services/serviceClients'
import type { TwoFactorChallenge } from './twoFactor'

export interface SessionTokens {
  token: string
  shortToken?: string
  refresh_token?: string
}

/** The account calls of the back end. */
export const authService = {
  async login(credentials: { username: string; password: string }) {
    const answer = await explained(authClient.post('/api/login', credentials), 'Login failed')
    return answer.data as SessionTokens | TwoFactorChallenge
  },

  async getCurrentUser(options?: AxiosRequestConfig): Promise<Profile> {
    const { data } = await authClient.get<Profile>('/api/users/profile', options)
    return data
  },

  async forgotPassword(fields: Record<string, string>): Promise<void> {
    await explained(authClient.post('/api/forgot-password', fields), 'Failed to send reset instructions')
  },

  async resetPassword(fields: Record<string, string>): Promise<void> {
    await explained(authClient.post('/api/reset-password', fields), 'Invalid or expired reset token')
  },

  /** The answer's fields are laid over the user. */
  async uploadUserAvatar(userId: number, file: File): Promise<Partial<Profile>> {
    const form = new FormData()
    form.append('avatar', file)
    const { data } = await authClient.post(`/api/users/${userId}/upload-avatar`, form, {
      headers: { 'Content-Type': 'multipart/form-data' },
    })
    return data
  },

  async updateUserPassword(
    userId: number,
    fields: { password: string; passwordConfirmation: string },
  ): Promise<void> {
    await authClient.post(`/api/users/${userId}/password`, fields)
  },

  async updateProfile(changes: Partial<Profile>): Promise<Profile> {
    const { data } = await authClient.patch<Profile>('/api/users/profile', changes, {
      headers: { 'Content-Type': 'application/merge-patch+json' },
    })
    return data
  },
}

/** Says what the service said; a lost connection keeps its own message. */
async function explained<T>(request: Promise<T>, otherwise: string): Promise<T> {
  try {
    return await request
  } catch (error) {
    if (isAxiosError(error) && error.response) throw new Error(refusalReason(error, ['message']) ?? otherwise)
    throw error
  }
}
