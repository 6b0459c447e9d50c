import { use, useEffect, useLayoutEffect, useState } from 'react'
import { create } from 'zustand'
import { isAsked } from '#/core/device/asked'
import { InFront } from '#/core/device/inFront'
import { onPageHeld } from '#/core/device/scrollLock'
import { untilStore } from '#/core/net/leaving'
import { elapsedSince, serverNow } from '#/core/net/serverClock'
import { useTokenStore } from '#/core/net/tokens'
import { onUserLeft } from '#/lib/persistedStore'
import { MINUTE, pause } from '#/lib/time'
import { clearAlert, currentAlert, subscribeAlert } from '#/ui/kit/alertStore'
import { provideSpeaker } from '#/ui/kit/trackNavigation'
import { type Doing, type Interruption, isAbsorbed, isAtWork, isOften, isOnce, type Scene, whoseTurn } from './speakers'
import { isPageScrolled, watchPerson } from './watchPerson'

/** Pause after a sheet or notice has closed. */
const REST_MS = 600
/** Pause before something less urgent. */
const PAUSE_MS = MINUTE
/** After this time, an unanswered question, such as a browser's permission dialog, no longer blocks others. */
const PATIENCE_MS = MINUTE
/** After this time, a turn in which nothing covers the page ends. */
const FORGOTTEN_MS = 2 * MINUTE
/** After this time in the background, a new visit begins. */
const VISIT_GAP_MS = 10 * MINUTE

/** What is on the screen, and which interruptions are waiting. */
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
const without = (speakers: readonly Interruption[], speaker: Interruption) => speakers.filter((other) => other !== speaker)
const withOne = (speakers: readonly Interruption[], speaker: Interruption) =>
  speakers.includes(speaker) ? speakers : [...speakers, speaker]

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

const begun = ({ up, spent }: Scene, speaker: Interruption) => ({
  up: withOne(up, speaker),
  spent: isOnce(speaker) ? withOne(spent, speaker) : spent,
})
const begin = (speaker: Interruption) => set((now) => begun(now, speaker))

/** A longer pause follows what opened by itself. */
function end(speaker: Interruption, hadTurn: boolean): void {
  if (!scene().up.includes(speaker)) return
  // Must run first, or the next interruption would appear in between.
  if (hadTurn && !isOften(speaker)) pauseOthers()
  rest()
  // An interruption that was cut short hasn't used up its turn of this visit.
  set(({ up, spent, wants }) => ({
    up: without(up, speaker),
    spent: hadTurn && wants.includes(speaker) ? without(spent, speaker) : spent,
  }))
}

/**
 * For a sheet that opens by itself: `open={useSheetTurn('gift', hasCome)}`. True once it may open, and then for as long as it is wanted.
 */
export function useSheetTurn(speaker: Interruption, wanted: boolean): boolean {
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

/** For a sheet that the user opens, but that can also open by itself: nothing else opens meanwhile. */
export function useSheetUp(speaker: Interruption, open: boolean): void {
  const isUp = use(InFront) && open
  useEffect(() => {
    if (!isUp) return
    begin(speaker)
    return () => end(speaker, false)
  }, [speaker, isUp])
}

const words = new Map<Interruption, () => unknown>()

/**
 * For any other interruption: `inTurn('visits', () => pushAlert(…))` runs the callback when it may appear. Others wait until the sheet that
 * it opens has closed, or the promise that it returns has settled. Of several callbacks with the same name, only the last runs. Returns a
 * function that cancels it.
 */
export function inTurn(speaker: Interruption, show: () => unknown): () => void {
  words.set(speaker, show)
  set(({ wants }) => ({ wants: withOne(wants, speaker) }))
  return () => {
    if (words.get(speaker) !== show) return
    words.delete(speaker)
    set(({ wants }) => ({ wants: without(wants, speaker) }))
  }
}

async function speak(speaker: Interruption, show: () => unknown): Promise<void> {
  words.delete(speaker)
  // Updates both in one step, or the next interruption could start in between.
  set((now) => ({ ...begun(now, speaker), wants: without(now.wants, speaker) }))
  try {
    await Promise.race([show(), pause(PATIENCE_MS)])
  } catch (error) {
    console.warn(error)
  }
  // The turn lasts until the sheet that it has opened is closed. Otherwise, `trackNavigation` would treat the sheet as opened by the user.
  // The pause gives the sheet's code time to load.
  await pause(REST_MS)
  await untilStore(useSheetQueue, ({ busy }) => !busy)
  end(speaker, true)
}
useSheetQueue.subscribe(() => {
  const speaker = scene().up.length ? null : whoseTurn(scene())
  const show = speaker && words.get(speaker)
  if (show) void speak(speaker, show)
})

let forgotten: ReturnType<typeof setTimeout> | undefined
// A sheet may have closed without giving back its turn, for example because its content has disappeared. Others shouldn't wait for ever.
useSheetQueue.subscribe(({ up, busy }, before) => {
  if (up === before.up && busy === before.busy) return
  clearTimeout(forgotten)
  if (!up.length || busy) return
  forgotten = setTimeout(() => set(({ wants }) => ({ up: [], wants: wants.filter((speaker) => !up.includes(speaker)) })), FORGOTTEN_MS)
})

const putOff = new Set<() => unknown>()
function showNext(): unknown {
  const [next] = putOff
  putOff.delete(next!)
  if (putOff.size) inTurn('late', showNext)
  return next?.()
}

/** Whether something that the user hasn't asked for may cover the page now. */
export const mayCoverPage = (): boolean => !isAtWork(scene()) && !scene().locks

/**
 * For what covers the page: runs the callback at once if the user has just asked for it, and otherwise never over a match, a recording or
 * typing, but afterwards. Sheets in `core/shell/layers.tsx` open this way by themselves.
 */
export function whenFree(show: () => unknown): void {
  putOff.delete(show)
  if (isAsked() || mayCoverPage()) return void show()
  putOff.add(show)
  inTurn('late', showNext)
}

/**
 * For a sheet that the user must see soon: true once they aren't in a match, recording or typing, and then for as long as it is wanted. It
 * doesn't wait for other sheets.
 */
export function useWhenFree(wanted: boolean): boolean {
  const isBusy = useSheetQueue(isAtWork)
  const [isOpen, setOpen] = useState(false)
  if (isOpen !== wanted && !(wanted && isBusy)) setOpen(wanted)
  return isOpen && wanted
}

function silence(): void {
  putOff.clear()
  set(({ wants }) => ({ wants: wants.filter((speaker) => !words.has(speaker)) }))
  words.clear()
  clearAlert()
}
onUserLeft(silence)
// Notices and waiting callbacks were for the user who has signed out.
useTokenStore.subscribe(({ has }, before) => {
  if (before.has && !has) silence()
})

function count(name: 'locks' | 'awaited'): () => void {
  set((now) => ({ [name]: now[name] + 1 }))
  return () => set((now) => ({ [name]: now[name] - 1 }))
}

/** Marks that the user waits for something. Until the returned function is called, only urgent interruptions appear. */
export const holdSheets = (): (() => void) => count('awaited')

/**
 * Blocks interruptions while active, and keeps what is on the screen: for something without an address that covers the page. Sheets do this
 * themselves.
 */
export function useSheetLock(active: boolean): void {
  const holds = use(InFront) && active
  // A layout effect, so that it applies before waiting interruptions are checked.
  useLayoutEffect(() => (holds ? count('locks') : undefined), [holds])
}

/** False until the first page is open. Its activity doesn't clear earlier notices. */
let hasBegun = false

/** Sets the activity of the open screen, from its route. Called for every page that becomes visible. */
export function setDoing(doing: Doing): void {
  set({ doing, scrolled: isPageScrolled() })
  hasBegun = true
}

/** The same for something without an address that covers the page, from the moment it was requested; `null` ends it. */
export const setDoingOver = (doingOver: Doing | null): void => set({ doingOver })

export function useDoing(doingOver: Doing | null): void {
  const isInFront = use(InFront)
  useEffect(() => {
    if (!isInFront || !doingOver) return
    setDoingOver(doingOver)
    return () => setDoingOver(null)
  }, [doingOver, isInFront])
}

onPageHeld((busy) => {
  if (!busy) rest()
  set({ busy })
})
// Clears notices when an absorbing activity begins, because they would cover its buttons.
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
