import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { foregroundTimeout } from '#/lib/whileForeground'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { useGoldLimit } from '../wallet/showGoldLimit'
import { useAdGapStore } from './adGapStore'

const AD_REST_DELAY_MS = 450
/** For shorter ads, the duration isn't mentioned. */
const AD_REST_MIN_S = 3

interface AdRestSheet {
  open: boolean
  /** How long the ad took; 0 if that isn't worth mentioning. */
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

/** After every `every` ads, offers to remove them. */
export function offerAdRest(every: number, seen: number, durationMs: number): void {
  if (every <= 0 || seen % every || serverNow() < useAdGapStore.getState().restQuietUntil) return
  const seconds = Math.round(durationMs / 1000)
  const openRestSheet = () => {
    if (!useGoldLimit.getState().open) useAdRestSheet.getState().show(seconds >= AD_REST_MIN_S ? seconds : 0)
  }
  // The ad may still cover the page.
  foregroundTimeout(() => whenFree('adRest', openRestSheet), AD_REST_DELAY_MS)
}
