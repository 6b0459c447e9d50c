import type { ChatVoice } from '#/messages/records'
import { useLocale } from '#/ui/i18n/hooks'
import { Waveform } from '#/ui/kit/Waveform'
import { voiceTimeText } from './voiceTimeText'

interface VoiceBubbleProps {
  voice: ChatVoice
  mine: boolean
  /** The message's. */
  id: string
  threadId: number
}

export function VoiceBubble({ voice }: VoiceBubbleProps) {
  const locale = useLocale()
  return (
    <span className="flex w-52 items-center gap-3">
      <Waveform peaks={voice.peaks} fill="currentColor" className="flex-1" />
      <span className="tiny tabular-nums opacity-80">{voiceTimeText(voice.duration, locale)}</span>
    </span>
  )
}
