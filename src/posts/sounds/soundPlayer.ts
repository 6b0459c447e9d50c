import { useSyncExternalStore } from 'react'
import { requestAudioFocus } from '#/core/media/audioFocus'
import { onBackground } from '#/lib/foreground'
import type { SoundClip } from './soundsStore'

type Playable = Pick<SoundClip, 'id' | 'src' | 'start' | 'end'>

interface PlayerState {
  id: string | null
  playing: boolean
}

let state: PlayerState = { id: null, playing: false }
const listeners = new Set<() => void>()
let sound: Playable | null = null
let audio: HTMLAudioElement | null = null
/** Counts playback requests. A sound that is still being rendered doesn't start if there was a newer request. */
let wishes = 0

function setPlayerState(id: string | null, playing: boolean): void {
  if (state.id === id && state.playing === playing) return
  state = { id, playing }
  for (const listener of listeners) listener()
}

/** The single audio element for all sounds. Repeats only the selected part of the sound. */
function audioElement(): HTMLAudioElement {
  if (audio) return audio
  const made = new Audio()
  made.preload = 'auto'
  made.onplay = () => setPlayerState(sound?.id ?? null, true)
  made.onpause = () => setPlayerState(sound?.id ?? null, false)
  made.ontimeupdate = () => {
    if (sound && (made.currentTime >= sound.end - 0.03 || made.currentTime < sound.start - 0.25)) made.currentTime = sound.start
  }
  // If the part reaches the end of the file, playback may end before the last `timeupdate` event.
  made.onended = () => {
    if (sound) startSound(sound)
  }
  onBackground(soundPlayer.pause)
  audio = made
  return made
}

function startSound(next: Playable): void {
  requestAudioFocus(soundPlayer.pause)
  const player = audioElement()
  if (sound?.src !== next.src) player.src = next.src
  sound = next
  player.currentTime = next.start
  setPlayerState(next.id, true)
  player.play().catch(() => {
    if (sound === next) setPlayerState(next.id, false)
  })
}

/** Plays one sound at a time, in a loop. */
export const soundPlayer = {
  play(next: Playable): void {
    wishes++
    startSound(next)
  },
  /** Plays a sound once it has been rendered, unless there was a newer request meanwhile. */
  async playWhenRendered(making: Promise<Playable>): Promise<void> {
    const wish = ++wishes
    const made = await making
    if (wish === wishes) startSound(made)
  },
  pause(): void {
    wishes++
    audio?.pause()
  },
  stop(): void {
    wishes++
    sound = null
    audio?.pause()
    setPlayerState(null, false)
  },
  toggle(next: Playable): void {
    if (state.playing && state.id === next.id) soundPlayer.pause()
    else soundPlayer.play(next)
  },
  /** The id of the playing sound. */
  get current(): string | null {
    return state.playing ? state.id : null
  },
  get el(): HTMLAudioElement | null {
    return audio
  },
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export const useSoundPlaying = (id: string): boolean => useSyncExternalStore(subscribe, () => state.playing && state.id === id)
