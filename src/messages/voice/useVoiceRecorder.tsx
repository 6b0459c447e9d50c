import type { PointerEvent, ReactNode } from 'react'
import type { ChatVoice } from '#/messages/records'
import type { TextKey } from '#/ui/i18n/translate'

interface VoiceRecorderOptions {
  onVoice: (voice: ChatVoice) => void
  onNotice: (key: TextKey) => void
  /** Sound is being taken, or no longer. */
  onRecording: (on: boolean) => void
  /** Presses are ignored. */
  blocked: boolean
}

interface VoiceRecorder {
  /** It stands in place of the text field. */
  active: boolean
  /** Null: this build can't record. */
  press: ((event: PointerEvent<HTMLElement>) => void) | null
  node: ReactNode
}

export const useVoiceRecorder = (_: VoiceRecorderOptions): VoiceRecorder => ({ active: false, press: null, node: null })
