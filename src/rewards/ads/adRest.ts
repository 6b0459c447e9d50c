import { create } from 'zustand'
import { serverNow } from '#/core/net/serverClock'
import { foregroundTimeout } from '#/lib/foreground'
import { useGoldLimit } from '../wallet/showGoldLimit'
import { useAdGapStore } from './adGapStore'

const AD_REST_DELAY_MS = 450
/** A shorter ad has taken nobody's time. */
const AD_REST_MIN_S = 3

interface AdRestSheet {
  open: boolean
  /** For how long the ad held the person; 0 for not worth telling. */
  seconds: number
  show: (seconds: number) => void
  hide: () => void
}

export const useAdRestSheet = create<AdRestSheet>()((set) => ({
  open: false,
  seconds: 0,
  show: (seconds) => set({ open: true, seconds }),
  hide: () => set({ open: false }),
}))

/** After every so many ads, tells how to be without them. */
export function offerAdRest(every: number, seen: number, durationMs: number): void {
  if (every <= 0 || seen % every || serverNow() < useAdGapStore.getState().restQuietUntil) return
  const seconds = Math.round(durationMs / 1000)
  const open = () => {
    if (!useGoldLimit.getState().open) useAdRestSheet.getState().show(seconds >= AD_REST_MIN_S ? seconds : 0)
  }
  // The ad may still lie over the page.
  foregroundTimeout(open, AD_REST_DELAY_MS)
}
