import { useState } from 'react'
import { type DialerCampaign, MOCK_CAMPAIGNS } from '../dialerData'
import { useDialerSettingsStore } from '../dialerSettingsStore'

export const MAX_LINES = 10

/** What the agent sets for this session. It begins with the stored defaults; later changes of those do not move it. */
export function useSessionChoices() {
  const [first] = useState(useDialerSettingsStore.getState)
  const [campaign, setCampaign] = useState(MOCK_CAMPAIGNS[0]!)
  const [lines, setLines] = useState(first.defaultLines)
  const [amd, setAmd] = useState(first.amd)
  const [voicemailDrop, setVoicemailDrop] = useState(first.voicemailDrop && first.amd)
  const [recordingId, setRecordingId] = useState(first.defaultRecordingId)
  const [callerId, setCallerId] = useState(first.defaultCallerId)
  const autoDialNext = useDialerSettingsStore(s => s.autoDialNext)

  return {
    settings: { lines, amd, voicemailDrop, autoDialNext },
    campaign,
    recordingId,
    callerId,
    chooseCampaign(campaign: DialerCampaign) {
      setCampaign(campaign)
      setCallerId(campaign.callerId)
    },
    setLines,
    setAmd(amd: boolean) {
      setAmd(amd)
      // Without the detection nobody would know where to leave the message.
      if (!amd) setVoicemailDrop(false)
    },
    setVoicemailDrop,
    setRecordingId,
    setCallerId,
  }
}

export type SessionChoices = ReturnType<typeof useSessionChoices>
