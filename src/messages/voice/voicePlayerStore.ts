import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'

interface VoicePlayerState {
  /** The note that plays or rests, and its conversation. */
  id: string | null
  threadId: number | null
  playing: boolean
  /** It begins, or sound is missing on the way. */
  waiting: boolean
  /** Whole seconds that were played. */
  at: number
  /** The note that couldn't be played, until another one begins. */
  failed: string | null
  /** How much has come, 0 to 1. -1: nobody knows how long it is; null: nothing is on its way. */
  loaded: number | null
}

/** What the one player of voice notes does, for all that shows it. */
export const useVoicePlayerStore = create<VoicePlayerState>(() => ({
  id: null,
  threadId: null,
  playing: false,
  waiting: false,
  at: 0,
  failed: null,
  loaded: null,
}))
forgetWithOwner(useVoicePlayerStore)
