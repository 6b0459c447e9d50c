import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { bilingual } from '#/core/i18n/bilingual'
import type { Bilingual } from '#/core/i18n/locale'
import { resetPerUser } from '#/core/storage/persistedStore'
import { loadOnce } from '#/lib/loadOnce'
import { newId } from '#/lib/newId'
import { whenIdle } from '#/lib/whenIdle'
import type { Identity } from '#/people/person'
import { LOOPS, type LoopRecipe, loopSeconds } from './loops'
import { encodeWav, RATE, renderLoop } from './renderLoop'
import { peaksFromSamples, setSoundPeaks } from './waveform'

/** A sound that can be added to a post. */
export interface SoundClip {
  id: string
  title: Bilingual
  /** Null for the app's own sounds. */
  author: Identity | null
  /** Empty until a built-in loop has been rendered. */
  src: string
  /** The part that is played, in seconds. */
  start: number
  end: number
  duration: number
  cover?: string
  origin: 'original' | 'mic' | 'file' | 'reel'
  /** How many posts have used it since the app started. */
  uses: number
  /** The people who used it, the latest first. */
  wave: Identity[]
  createdAt: number
  recipe?: LoopRecipe
}

type NewSound = Pick<SoundClip, 'author' | 'src' | 'start' | 'end' | 'cover' | 'origin'> & { title: string }

interface SoundsState {
  byId: Readonly<Record<string, SoundClip>>
  /** The ids of the added sounds, the newest first. */
  order: readonly string[]
  /** Renders a loop once. Rejects if that fails; the next call tries again. */
  ensure: (id: string) => Promise<void>
  add: (sound: NewSound) => SoundClip
  noteUse: (id: string, person: Identity) => void
}

const LOOP = { author: null, src: '', start: 0, origin: 'original', uses: 0, wave: [], createdAt: 0 } as const
const builtins = LOOPS.map(({ recipe, ...names }): SoundClip => {
  const seconds = loopSeconds(recipe)
  return { ...LOOP, ...names, wave: [], recipe, end: seconds, duration: seconds }
})

/** Rendered loops stay until the app closes, also when another user signs in. */
const render = loadOnce(async (id: string) => {
  const samples = await renderLoop(builtins.find((loop) => loop.id === id)!.recipe!)
  const src = URL.createObjectURL(encodeWav(samples))
  setSoundPeaks(src, peaksFromSamples(samples))
  return { src, duration: samples.length / RATE }
})

export const useSoundsStore = create<SoundsState>()((set, get) => {
  const updateSound = (id: string, change: (sound: SoundClip) => Partial<SoundClip>) =>
    set(({ byId }) => (byId[id] ? { byId: { ...byId, [id]: { ...byId[id], ...change(byId[id]) } } } : {}))
  return {
    byId: Object.fromEntries(builtins.map((sound) => [sound.id, sound])),
    order: [],
    ensure: async (id) => {
      const { recipe, src } = get().byId[id] ?? {}
      if (!recipe || src) return
      const made = await render(id)
      updateSound(id, (sound) => (sound.src ? {} : { src: made.src, end: made.duration, duration: made.duration }))
    },
    add: ({ title, ...sound }) => {
      const clip: SoundClip = {
        ...sound,
        // Drafts keep it across restarts.
        id: `u:${newId()}`,
        title: bilingual(title),
        duration: Math.max(0, sound.end - sound.start),
        uses: 0,
        wave: [],
        createdAt: serverNow(),
      }
      set(({ byId, order }) => ({ byId: { ...byId, [clip.id]: clip }, order: [clip.id, ...order] }))
      return clip
    },
    noteUse: (id, person) =>
      updateSound(id, ({ uses, wave }) => ({ uses: uses + 1, wave: [person, ...wave.filter((user) => user.id !== person.id)] })),
  }
})
resetPerUser(useSoundsStore)

/** Loops that are waiting to be rendered for their waveforms. */
const wanted = new Set<string>()
let making = false

async function renderQueuedLoops(): Promise<void> {
  if (making) return
  making = true
  for (const id of wanted) {
    await new Promise<void>((next) => whenIdle(next))
    // A loop that can't be rendered stays without a waveform.
    if (wanted.delete(id))
      await useSoundsStore
        .getState()
        .ensure(id)
        .catch(() => {})
  }
  making = false
}

/** Renders a loop before it is played: one at a time, while the app is idle. Returns a function that cancels this. */
export function queueLoopRendering(id: string): () => void {
  wanted.add(id)
  void renderQueuedLoops()
  return () => void wanted.delete(id)
}
