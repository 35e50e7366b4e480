import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { type ActiveCall, sameNumber } from '../activeCall'
import type { LookupCallerInfo } from './callsAgent'

export type KnownOfCall = Pick<ActiveCall, 'id' | 'direction' | 'state' | 'remoteNumber' | 'localNumber'> &
  Partial<Pick<ActiveCall, 'remoteName' | 'callUuid' | 'isDirect'>>

/** The first record of a call: who the other side is, and which own line it goes over. */
export function describeCall(
  known: KnownOfCall,
  sessionId: string,
  lookupCallerInfo: LookupCallerInfo | undefined,
): ActiveCall {
  const { remoteNumber, remoteName, localNumber } = known
  const info = lookupCallerInfo?.(remoteNumber, localNumber)
  const line = usePhoneStore.getState().phoneNumbers.find(({ number }) => sameNumber(number, localNumber))
  return {
    ...known,
    sessionId,
    remoteName: info?.name || remoteName,
    remoteAvatar: info?.avatar,
    remoteColorSeed: info?.colorSeed,
    companyName: info?.company,
    companyColor: info?.companyColor,
    localPhoneName: line?.friendlyNumber || line?.name,
    localCompanyName: line?.company || info?.localCompanyName,
    localCompanyColor: line?.companyColor || info?.localCompanyColor,
    startTime: new Date(),
    duration: 0,
    isMuted: false,
    isOnHold: false,
  }
}
