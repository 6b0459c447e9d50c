import { use, useEffect, useLayoutEffect } from 'react'
import { create } from 'zustand'
import { InFront } from '#/core/device/inFront'
import { onPageHeld } from '#/core/device/scrollLock'
import { untilStore } from '#/core/net/leaving'
import { elapsedSince, serverNow } from '#/core/net/serverClock'
import { useTokenStore } from '#/core/net/tokens'
import { onUserLeft } from '#/lib/persistedStore'
import { MINUTE, pause } from '#/lib/time'
import { clearAlert, currentAlert, subscribeAlert } from '#/ui/kit/alertStore'
import { provideInterrupted } from '#/ui/kit/trackNavigation'
import { type Doing, type Interruption, isAbsorbed, isOften, isOnce, isWaiting, nextInterruption, type Scene } from './kinds'
import { isPageScrolled, watchPerson } from './watchPerson'

/** Pause after a sheet or notice has closed. */
const REST_MS = 600
/** Pause before something less urgent. */
const PAUSE_MS = MINUTE
/** After this time, an unanswered question, such as a browser's permission dialog, no longer blocks others. */
const PATIENCE_MS = MINUTE
/** After this time, an interruption ends if nothing covers the page. */
const FORGOTTEN_MS = 2 * MINUTE
/** After this time in the background, a new visit begins. */
const VISIT_GAP_MS = 10 * MINUTE

export const useSheetQueue = create<Scene>()(() => ({
  doing: 'browse',
  over: [],
  scrolled: false,
  writing: false,
  touched: false,
  away: false,
  covered: false,
  noticed: false,
  resting: false,
  lately: false,
  waiting: [],
  current: null,
  spent: [],
}))

const { getState: scene, setState: set } = useSheetQueue
provideInterrupted(() => scene().current !== null)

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

type Entry = Scene['waiting'][number]

const leave = (entry: Entry) => set(({ waiting }) => ({ waiting: waiting.filter((other) => other !== entry) }))
/** Adds an entry in place of `isSame`, and returns the function that removes it. */
function enter(entry: Entry, isSame = (_: Entry) => false): () => void {
  set(({ waiting }) => ({ waiting: [...waiting.filter((other) => !isSame(other)), entry] }))
  return () => leave(entry)
}

const begin = (kind: Interruption) =>
  set(({ spent }) => ({ current: kind, spent: isOnce(kind) && !spent.includes(kind) ? [...spent, kind] : spent }))

function end(kind: Interruption): void {
  if (scene().current !== kind) return
  // Must run first, or the next interruption would appear in between.
  if (!isOften(kind)) pauseOthers()
  rest()
  // An interruption that was cut short hasn't used up its turn of this visit.
  set((now) => ({ current: null, spent: isWaiting(now, kind) ? now.spent.filter((other) => other !== kind) : now.spent }))
}

/**
 * For whatever opens by itself: `whenFree('visits', () => pushAlert(…))` runs the callback when it may appear. Others wait until the sheet
 * that it opens has closed, or the promise that it returns has settled. Of several callbacks of one kind, only the last runs, except for
 * results. Returns a function that cancels it.
 */
export function whenFree(kind: Interruption, show: () => unknown): () => void {
  return enter({ kind, show }, (other) => other.kind === kind && (kind !== 'result' || other.show === show))
}

/** The same for a sheet: `open={useWhenFree('gift', hasCome)}`. True once it may open, and then for as long as it is wanted. */
export function useWhenFree(kind: Interruption, wanted: boolean): boolean {
  const asks = use(InFront) && wanted
  useEffect(() => (asks ? enter({ kind }) : undefined), [kind, asks])
  const has = useSheetQueue((now) => nextInterruption(now) === kind) && asks
  useEffect(() => {
    if (!has) return
    begin(kind)
    return () => end(kind)
  }, [kind, has])
  return has
}

async function run({ kind, show }: Entry): Promise<void> {
  try {
    await Promise.race([show!(), pause(PATIENCE_MS)])
  } catch (error) {
    console.warn(error)
  }
  // It lasts until the sheet that it has opened is closed. Otherwise, `trackNavigation` would treat the sheet as opened by the user. The
  // pause gives the sheet's code time to load.
  await pause(REST_MS)
  await untilStore(useSheetQueue, ({ covered }) => !covered)
  end(kind)
}
useSheetQueue.subscribe((now) => {
  const kind = now.current ? null : nextInterruption(now)
  const entry = now.waiting.find((one) => one.kind === kind && one.show)
  if (!entry) return
  // Must run first, or the next interruption would appear in between.
  begin(entry.kind)
  leave(entry)
  void run(entry)
})

let forgotten: ReturnType<typeof setTimeout> | undefined
// A sheet may have closed without an end, for example because its content has disappeared. Others shouldn't wait for ever.
useSheetQueue.subscribe(({ current, covered }, before) => {
  if (current === before.current && covered === before.covered) return
  clearTimeout(forgotten)
  if (!current || covered) return
  forgotten = setTimeout(
    () => set(({ waiting }) => ({ current: null, waiting: waiting.filter(({ kind }) => kind !== current) })),
    FORGOTTEN_MS,
  )
})

/** Whether something that the user hasn't asked for may cover the page now. */
export const mayCoverPage = (): boolean => !isAbsorbed(scene()) && !scene().writing

function silence(): void {
  set(({ waiting }) => ({ waiting: waiting.filter(({ show }) => !show) }))
  clearAlert()
}
onUserLeft(silence)
// Notices and waiting callbacks were for the user who has signed out.
useTokenStore.subscribe(({ has }, before) => {
  if (before.has && !has) silence()
})

/** False until the first page is open. Its activity doesn't clear earlier notices. */
let hasBegun = false

/** Sets the activity of the open screen, from its route. Called for every page that becomes visible. */
export function setDoing(doing: Doing): void {
  set({ doing, scrolled: isPageScrolled() })
  hasBegun = true
}

/** Adds what the user is doing above the page, from the moment it was requested. Returns the function that ends it. */
export function startDoing(doing: Doing): () => void {
  set(({ over }) => ({ over: [...over, doing] }))
  return () => set(({ over }) => ({ over: over.filter((_, k) => k !== over.indexOf(doing)) }))
}

/** The same while a component covers the page. Sheets don't need it. */
export function useDoing(doing: Doing | null): void {
  const now = use(InFront) ? doing : null
  // A layout effect, so that it applies before waiting interruptions are checked.
  useLayoutEffect(() => (now ? startDoing(now) : undefined), [now])
}

onPageHeld((covered) => {
  if (!covered) rest()
  set({ covered })
})
// Clears notices when an absorbing activity begins, because they would cover its buttons.
useSheetQueue.subscribe((now, before) => {
  if (hasBegun && isAbsorbed(now) && !isAbsorbed(before)) clearAlert()
})
subscribeAlert(() => {
  const noticed = currentAlert() !== null
  if (noticed === scene().noticed) return
  if (!noticed) rest()
  set({ noticed })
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
