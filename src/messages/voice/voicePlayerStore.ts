import { create } from 'zustand'
import { resetPerUser } from '#/core/storage/persistedStore'

interface VoicePlayerState {
  /** The current note, playing or paused, and its conversation. */
  id: string | null
  threadId: number | null
  playing: boolean
  /** It is starting, or waiting for data. */
  waiting: boolean
  /** Position in whole seconds. */
  at: number
  /** The note that couldn't be played, until another one starts. */
  failed: string | null
  /** The loaded share, 0 to 1. -1: the total size is unknown; null: nothing is loading. */
  loaded: number | null
}

/** The state of the voice note player, for all components that show it. */
export const useVoicePlayerStore = create<VoicePlayerState>(() => ({
  id: null,
  threadId: null,
  playing: false,
  waiting: false,
  at: 0,
  failed: null,
  loaded: null,
}))
resetPerUser(useVoicePlayerStore)
