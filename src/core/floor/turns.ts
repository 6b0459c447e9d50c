import { use, useEffect, useLayoutEffect } from 'react'
import { create } from 'zustand'
import { InFront } from '#/core/device/inFront'
import { onPageHeld } from '#/core/device/scrollLock'
import { elapsedSince, serverNow } from '#/core/net/serverClock'
import { useTokenStore } from '#/core/net/tokens'
import { onOwnerLeft } from '#/lib/keptStore'
import { MINUTE, pause } from '#/lib/time'
import { clearAlert, currentAlert, subscribeAlert } from '#/ui/kit/alertStore'
import { provideSpeaker } from '#/ui/kit/markPlace'
import { type Doing, isAbsorbed, isOften, isOnce, type Scene, type Speaker, whoseTurn } from './speakers'
import { isPageScrolled, watchPerson } from './watchPerson'

/** After a sheet or a notice has gone. */
const REST_MS = 600
/** Until something comes that can wait. */
const PAUSE_MS = MINUTE
/** A question that nobody has answered by then, such as a browser's own, holds up nobody any more. */
const PATIENCE_MS = MINUTE
/** Away for so long, the person begins a new visit. */
const VISIT_GAP_MS = 10 * MINUTE

/** What is on the screen, and who waits for their turn. */
export const useSheetQueue = create<Scene>()(() => ({
  doing: 'browse',
  doingOver: null,
  scrolled: false,
  writing: false,
  touched: false,
  away: false,
  locks: 0,
  awaited: 0,
  busy: false,
  told: false,
  resting: false,
  lately: false,
  wants: [],
  up: [],
  spent: [],
}))

const { getState: scene, setState: set } = useSheetQueue
provideSpeaker(() => scene().up.length > 0)
const without = (speakers: readonly Speaker[], speaker: Speaker) => speakers.filter((other) => other !== speaker)
const withOne = (speakers: readonly Speaker[], speaker: Speaker) => (speakers.includes(speaker) ? speakers : [...speakers, speaker])

function lasting(name: 'resting' | 'lately', ms: number): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  return () => {
    set({ [name]: true })
    clearTimeout(timer)
    timer = setTimeout(() => set({ [name]: false }), ms)
  }
}
const rest = lasting('resting', REST_MS)
const pauseOthers = lasting('lately', PAUSE_MS)

const begun = ({ up, spent }: Scene, speaker: Speaker) => ({
  up: withOne(up, speaker),
  spent: isOnce(speaker) ? withOne(spent, speaker) : spent,
})
const begin = (speaker: Speaker) => set((now) => begun(now, speaker))

/** What came by itself leaves a longer pause behind it. */
function end(speaker: Speaker, hadTurn: boolean): void {
  if (!scene().up.includes(speaker)) return
  // First: the next one would come in between.
  if (hadTurn && !isOften(speaker)) pauseOthers()
  rest()
  // Who still wants to speak was cut off, and hasn't had their turn of this visit.
  set(({ up, spent, wants }) => ({
    up: without(up, speaker),
    spent: hadTurn && wants.includes(speaker) ? without(spent, speaker) : spent,
  }))
}

/**
 * For a sheet that comes up by itself: `open={useSheetTurn('gift', hasCome)}`. True once it is its turn, and from then on as long as it is
 * wanted.
 */
export function useSheetTurn(speaker: Speaker, wanted: boolean): boolean {
  const asks = use(InFront) && wanted
  useEffect(() => {
    if (!asks) return
    set(({ wants }) => ({ wants: withOne(wants, speaker) }))
    return () => set(({ wants }) => ({ wants: without(wants, speaker) }))
  }, [speaker, asks])
  const isTurn = useSheetQueue((now) => whoseTurn(now) === speaker)
  const has = asks && isTurn
  useEffect(() => {
    if (!has) return
    begin(speaker)
    return () => end(speaker, true)
  }, [speaker, has])
  return isTurn
}

/** For a sheet that somebody has opened themselves, and that others may also bring up: nobody comes while it is there. */
export function useSheetUp(speaker: Speaker, open: boolean): void {
  const isUp = use(InFront) && open
  useEffect(() => {
    if (!isUp) return
    begin(speaker)
    return () => end(speaker, false)
  }, [speaker, isUp])
}

const words = new Map<Speaker, () => unknown>()

/**
 * For whatever else comes by itself: `inTurn('visits', () => pushAlert(…))`. It runs when its turn has come; where it gives a promise, the
 * others wait for that. Of several that wait under one name only the last one runs, and tells of all. Gives what calls it off.
 */
export function inTurn(speaker: Speaker, show: () => unknown): () => void {
  words.set(speaker, show)
  set(({ wants }) => ({ wants: withOne(wants, speaker) }))
  return () => {
    if (words.get(speaker) !== show) return
    words.delete(speaker)
    set(({ wants }) => ({ wants: without(wants, speaker) }))
  }
}

async function speak(speaker: Speaker, show: () => unknown): Promise<void> {
  words.delete(speaker)
  // In one step: in between, the next one would take the floor.
  set((now) => ({ ...begun(now, speaker), wants: without(now.wants, speaker) }))
  try {
    await Promise.race([show(), pause(PATIENCE_MS)])
  } catch (error) {
    console.warn(error)
  }
  end(speaker, true)
}
useSheetQueue.subscribe(() => {
  const speaker = scene().up.length ? null : whoseTurn(scene())
  const show = speaker && words.get(speaker)
  if (show) void speak(speaker, show)
})
function silence(): void {
  set(({ wants }) => ({ wants: wants.filter((speaker) => !words.has(speaker)) }))
  words.clear()
  clearAlert()
}
onOwnerLeft(silence)
// What was told, or waited to be, was for who has left.
useTokenStore.subscribe(({ has }, before) => {
  if (before.has && !has) silence()
})

function count(name: 'locks' | 'awaited'): () => void {
  set((now) => ({ [name]: now[name] + 1 }))
  return () => set((now) => ({ [name]: now[name] - 1 }))
}

/** Somebody waits for something of their own: until what it gives is called, only what can't wait comes by itself. */
export const holdSheets = (): (() => void) => count('awaited')

/**
 * Nothing comes by itself while it is active, and what is on screen stays: for what lies over the page and has no address of its own. A sheet
 * does it by itself.
 */
export function useSheetLock(active: boolean): void {
  const holds = use(InFront) && active
  // Before anybody asks who comes with it.
  useLayoutEffect(() => (holds ? count('locks') : undefined), [holds])
}

/** The first page that is open: the app has started there, and nothing begins that wasn't there when something was told. */
let hasBegun = false

/** What the open screen is for, as its line in the table of screens says. To be called for every page that comes to the front. */
export function setDoing(doing: Doing): void {
  set({ doing, scrolled: isPageScrolled() })
  hasBegun = true
}

/** The same for what lies over it and has no address of its own, from the moment in which it is asked for; `null` when that is over. */
export const setDoingOver = (doingOver: Doing | null): void => set({ doingOver })

export function useDoing(doingOver: Doing): void {
  const isInFront = use(InFront)
  useEffect(() => {
    if (!isInFront) return
    setDoingOver(doingOver)
    return () => setDoingOver(null)
  }, [doingOver, isInFront])
}

onPageHeld((busy) => {
  if (!busy) rest()
  set({ busy })
})
// What was told before lies on the buttons of what begins now: a match, say, is left by mistake.
useSheetQueue.subscribe((now, before) => {
  if (hasBegun && isAbsorbed(now) && !isAbsorbed(before)) clearAlert()
})
subscribeAlert(() => {
  const told = currentAlert() !== null
  if (told === scene().told) return
  if (!told) rest()
  set({ told })
})

let leftAt: number | null = null
function comeAndGo(away: boolean): void {
  const isNewVisit = !away && leftAt !== null && elapsedSince(leftAt) >= VISIT_GAP_MS
  if (away) leftAt = serverNow()
  set({ away, ...(isNewVisit && { spent: [], lately: false }) })
}
watchPerson({
  onTouch: (touched) => touched === scene().touched || set({ touched }),
  onWriting: (writing) => set({ writing }),
  onScroll: (scrolled) => scrolled === scene().scrolled || set({ scrolled }),
  onAway: comeAndGo,
})
