import { use, useEffect, useLayoutEffect } from 'react'
import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { InFrontContext } from '#/core/device/inFront'
import { onPageCovered } from '#/core/device/scrollLock'
import { waitForState } from '#/core/session/leaving'
import { useTokenStore } from '#/core/session/tokens'
import { onUserLeft } from '#/core/storage/persistedStore'
import { rethrowBug } from '#/lib/rethrowBug'
import { MINUTE, pause } from '#/lib/time'
import { clearAlert, currentAlert, subscribeAlert } from '#/ui/kit/notices/alertStore'
import { provideInterruptionCheck } from '../guardNavigation'
import { IsOpeningContext } from '../isOpening'
import { type Interruption, isImmersed, isOften, isOncePerVisit, nextInterruption, type Scene, type UserActivity } from './kinds'
import { isPageScrolled, watchUser } from './watchUser'

/** Pause after a sheet or notice has closed. */
const REST_MS = 600
/** Pause before something less urgent. */
const PAUSE_MS = MINUTE
/** After this time, an unanswered question, such as a browser's permission dialog, no longer blocks others. */
const TIMEOUT_MS = MINUTE
/** After this time, an interruption ends if nothing covers the page. */
const FORGOTTEN_MS = 2 * MINUTE
/** After this time in the background, a new visit begins. */
const VISIT_GAP_MS = 10 * MINUTE

export const useSheetQueue = create<Scene>()(() => ({
  activity: 'browse',
  over: [],
  isScrolled: false,
  isWriting: false,
  isTouched: false,
  isInBackground: false,
  isCovered: false,
  hasAlert: false,
  isPausing: false,
  hasRecentlyInterrupted: false,
  waiting: [],
  current: null,
  shownThisVisit: [],
}))

const { getState: scene, setState: set } = useSheetQueue
provideInterruptionCheck(() => scene().current !== null)

function createTimedFlag(name: 'isPausing' | 'hasRecentlyInterrupted', ms: number): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  return () => {
    set({ [name]: true })
    clearTimeout(timer)
    timer = setTimeout(() => set({ [name]: false }), ms)
  }
}
const startPause = createTimedFlag('isPausing', REST_MS)
const pauseOthers = createTimedFlag('hasRecentlyInterrupted', PAUSE_MS)

type Entry = Scene['waiting'][number]

const removeEntry = (entry: Entry) => set(({ waiting }) => ({ waiting: waiting.filter((other) => other !== entry) }))
/** Adds an entry in place of `isSame`, and returns the function that removes it. */
function addEntry(entry: Entry, isSame = (_: Entry) => false): () => void {
  set(({ waiting }) => ({ waiting: [...waiting.filter((other) => !isSame(other)), entry] }))
  return () => removeEntry(entry)
}

const beginInterruption = (kind: Interruption) =>
  set(({ shownThisVisit }) => ({
    current: kind,
    shownThisVisit: isOncePerVisit(kind) && !shownThisVisit.includes(kind) ? [...shownThisVisit, kind] : shownThisVisit,
  }))

function endInterruption(kind: Interruption): void {
  if (scene().current !== kind) return
  // Must run first, or the next interruption would appear in between.
  if (!isOften(kind)) pauseOthers()
  startPause()
  set(({ waiting, shownThisVisit }) => {
    // A sheet that was cut short still asks to open, and hasn't used up its turn of this visit. A callback that waits is another notice.
    const isCutShort = waiting.some((entry) => entry.kind === kind && !entry.show)
    return { current: null, shownThisVisit: isCutShort ? shownThisVisit.filter((other) => other !== kind) : shownThisVisit }
  })
}

/**
 * For whatever opens by itself: `whenFree('visits', () => pushAlert(…))` runs the callback when it may appear. Others wait until the sheet
 * that it opens has closed, or the promise that it returns has settled. Of several callbacks of one kind, only the last runs, except for
 * results. Returns a function that cancels it.
 */
export function whenFree(kind: Interruption, show: () => unknown): () => void {
  return addEntry({ kind, show }, (other) => other.kind === kind && (kind !== 'result' || other.show === show))
}

/** The same for a sheet: `open={useWhenFree('gift', hasCome)}`. True once it may open, and then for as long as it is wanted. */
export function useWhenFree(kind: Interruption, wanted: boolean): boolean {
  const asks = use(InFrontContext) && wanted
  useEffect(() => (asks ? addEntry({ kind }) : undefined), [kind, asks])
  const has = useSheetQueue((now) => nextInterruption(now) === kind) && asks
  useEffect(() => {
    if (!has) return
    beginInterruption(kind)
    return () => endInterruption(kind)
  }, [kind, has])
  return has
}

async function runCallback({ kind, show }: Entry): Promise<void> {
  try {
    await Promise.race([show!(), pause(TIMEOUT_MS)])
  } catch (error) {
    rethrowBug(error)
  }
  // It lasts until the sheet that it has opened is closed. Otherwise, `guardNavigation` would treat the sheet as opened by the user. The
  // pause gives the sheet's code time to load.
  await pause(REST_MS)
  await waitForState(useSheetQueue, ({ isCovered }) => !isCovered)
  endInterruption(kind)
}
useSheetQueue.subscribe((now) => {
  const kind = now.current ? null : nextInterruption(now)
  const entry = now.waiting.find((waiting) => waiting.kind === kind && waiting.show)
  if (!entry) return
  // Must run first, or the next interruption would appear in between.
  beginInterruption(entry.kind)
  removeEntry(entry)
  void runCallback(entry)
})

let forgotten: ReturnType<typeof setTimeout> | undefined
// A sheet may have closed without an end, for example because its content has disappeared. Others shouldn't wait for ever.
useSheetQueue.subscribe(({ current, isCovered }, before) => {
  if (current === before.current && isCovered === before.isCovered) return
  clearTimeout(forgotten)
  if (!current || isCovered) return
  forgotten = setTimeout(
    () => set(({ waiting }) => ({ current: null, waiting: waiting.filter(({ kind }) => kind !== current) })),
    FORGOTTEN_MS,
  )
})

/** Whether something that the user hasn't asked for may cover the page now. */
export const canInterrupt = (): boolean => !isImmersed(scene()) && !scene().isWriting

function dropNotices(): void {
  set(({ waiting }) => ({ waiting: waiting.filter(({ show }) => !show) }))
  clearAlert()
}
onUserLeft(dropNotices)
// Notices and waiting callbacks were for the user who has signed out.
useTokenStore.subscribe(({ has }, before) => {
  if (before.has && !has) dropNotices()
})

/** False until the first page is open. Its activity doesn't clear earlier notices. */
let hasBegun = false

/** Sets the activity of the open screen, from its route. Called for every page that becomes visible. */
export function setUserActivity(activity: UserActivity): void {
  set({ activity, isScrolled: isPageScrolled() })
  hasBegun = true
}

/** Adds what the user is doing above the page, from the moment it was requested. Returns the function that ends it. */
export function startOverlayActivity(activity: UserActivity): () => void {
  set(({ over }) => ({ over: [...over, activity] }))
  return () => set(({ over }) => ({ over: over.filter((_, k) => k !== over.indexOf(activity)) }))
}

/** The same while a component covers the page. Sheets don't need it. */
export function useOverlayActivity(activity: UserActivity | null): void {
  const now = use(InFrontContext) ? activity : null
  // A layout effect, so that it applies before waiting interruptions are checked.
  useLayoutEffect(() => (now ? startOverlayActivity(now) : undefined), [now])
}

/** While the next screen loads, other things wait. They would cover it, for example a match. */
export function useWaitForScreen(): void {
  const isOpening = use(IsOpeningContext)
  // Not a layout effect, so that it ends only after the activity of the next screen has begun.
  useEffect(() => (isOpening ? startOverlayActivity('wait') : undefined), [isOpening])
}

onPageCovered((isCovered) => {
  if (!isCovered) startPause()
  set({ isCovered })
})
// Clears notices when an absorbing activity begins, because they would cover its buttons.
useSheetQueue.subscribe((now, before) => {
  if (hasBegun && isImmersed(now) && !isImmersed(before)) clearAlert()
})
subscribeAlert(() => {
  const hasAlert = currentAlert() !== null
  if (hasAlert === scene().hasAlert) return
  if (!hasAlert) startPause()
  set({ hasAlert })
})

let leftAt: number | null = null
function updateVisit(isInBackground: boolean): void {
  const isNewVisit = !isInBackground && leftAt !== null && elapsedSince(leftAt) >= VISIT_GAP_MS
  if (isInBackground) leftAt = serverNow()
  set({ isInBackground, ...(isNewVisit && { shownThisVisit: [], hasRecentlyInterrupted: false }) })
}
watchUser({
  onTouch: (isTouched) => isTouched === scene().isTouched || set({ isTouched }),
  onWriting: (isWriting) => set({ isWriting }),
  onScroll: (isScrolled) => isScrolled === scene().isScrolled || set({ isScrolled }),
  onAway: updateVisit,
})
