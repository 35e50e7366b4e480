import type { PersistStorage } from 'zustand/middleware'
import { config } from '../config'
import { isCompanionWindow } from '../desktop/companionWindow'
import { readRecord, writeText } from '../persistedStore'
import type { Profile } from '../services/records'
import { credentials } from './credentials'

export interface KeptSession {
  user: Profile | null
  isLoggedIn: boolean
  accessToken: string | null
  shortToken: string | null
  refreshToken: string | null
}

type Secrets = Pick<KeptSession, 'accessToken' | 'shortToken' | 'refreshToken'> & Pick<Profile, 'sipPassword'>

/** The session across restarts: a plain record, and beside it the tokens and the phone's password as credentials. */
export function sessionKeeper(hasBeenRead: () => boolean): PersistStorage<KeptSession> {
  let lastSecrets: string | null | undefined

  return {
    getItem(name) {
      const record = config.mockData ? null : readRecord<Pick<KeptSession, 'user' | 'isLoggedIn'>>(name)
      if (!record) return null
      return credentials.read(name).then(text => {
        lastSecrets = text
        const { sipPassword, ...tokens } = parse(text)
        // Half a session is none.
        if (!record.state.isLoggedIn || !tokens.accessToken) return { ...record, state: signedOut }
        const { user, isLoggedIn } = record.state
        return { ...record, state: { ...tokens, isLoggedIn, user: user && { ...user, sipPassword } } }
      })
    },

    setItem(name, { state, version }) {
      // Before the read-back has ended the first small change would erase what is kept.
      if (config.mockData || isCompanionWindow || !hasBeenRead()) return
      const { accessToken, shortToken, refreshToken, isLoggedIn } = state
      const { sipPassword, ...user } = state.user ?? {}
      writeText(name, JSON.stringify({ state: { user: state.user && user, isLoggedIn }, version }))

      const secrets: Secrets = { accessToken, shortToken, refreshToken, sipPassword }
      const text = accessToken ? JSON.stringify(secrets) : null
      if (text === lastSecrets) return
      lastSecrets = text
      void (text ? credentials.write(name, text) : credentials.remove(name))
    },

    removeItem(name) {
      localStorage.removeItem(name)
      void credentials.remove(name)
    },
  }
}

export const signedOut: KeptSession = {
  user: null,
  isLoggedIn: false,
  accessToken: null,
  shortToken: null,
  refreshToken: null,
}

function parse(text: string | null): Secrets {
  const none = { accessToken: null, shortToken: null, refreshToken: null }
  try {
    return { ...none, ...JSON.parse(text ?? 'null') }
  } catch {
    return none
  }
}
