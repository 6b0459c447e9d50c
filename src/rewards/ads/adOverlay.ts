import { create } from 'zustand'
import { foregroundTimeout } from '#/lib/whileForeground'

/** Minimum and maximum time in ms for the notice that a video is about to start. */
export const PREROLL_MIN_MS = 1400
const PREROLL_MAX_MS = 16_000
export const CELEBRATION_MS = 1250

/** The overlay before and after a rewarded video. A new `id` restarts it. */
type AdOverlay =
  | {
      kind: 'preroll'
      id: number
      /** Loading takes longer than usual. */
      late: boolean
      /** Continues at once if the result is already known. */
      skip: () => void
      /** Ends the wait without a video. */
      cancel: () => void
    }
  | { kind: 'done'; id: number }

export const useAdOverlay = create<{ shown: AdOverlay | null }>()(() => ({ shown: null }))

const { getState, setState } = useAdOverlay
let lastId = 0

function show(overlay: AdOverlay): void {
  const { shown } = getState()
  setState({ shown: overlay })
  if (shown?.kind === 'preroll') shown.cancel()
}

/**
 * Shows a notice while a video is loading. Resolves to whether the video is ready, and to null if the user has gone back or something else has
 * replaced the notice.
 */
export function holdForPreroll(hold: Promise<boolean> = Promise.resolve(true)): Promise<boolean | null> {
  return new Promise((resolve) => {
    const id = ++lastId
    const isShown = () => getState().shown?.id === id
    let ready: boolean | undefined
    let rested = false

    function endPreroll(answer: boolean | null): void {
      stopLeast()
      stopMost()
      if (isShown()) setState({ shown: null })
      resolve(answer)
    }
    const preroll = {
      kind: 'preroll' as const,
      id,
      late: false,
      skip: () => {
        if (ready !== undefined) endPreroll(ready)
      },
      cancel: () => endPreroll(null),
    }
    const stopLeast = foregroundTimeout(() => {
      rested = true
      if (ready) endPreroll(true)
      else if (isShown()) setState({ shown: { ...preroll, late: true } })
    }, PREROLL_MIN_MS)
    const stopMost = foregroundTimeout(() => endPreroll(ready ?? false), PREROLL_MAX_MS)
    show(preroll)
    hold
      .catch(() => false)
      .then((answer) => {
        ready = answer
        if (rested || !answer) endPreroll(answer)
      })
  })
}

export function celebrateRewardedGrant(): void {
  const id = ++lastId
  show({ kind: 'done', id })
  setTimeout(() => {
    if (getState().shown?.id === id) setState({ shown: null })
  }, CELEBRATION_MS)
}
