import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'
import { MINUTE } from '#/lib/time'
import type { GiftDef } from '#/ui/rules/giftTiers'

interface GiftOnWay {
  gift: GiftDef
  is: 'sending' | 'sent'
}

/** A sheet that was closed while it sent says what became of it when it opens again, but not after so long. */
const NEWS_MS = 10 * MINUTE

/** By whom it is for: what is being sent, and what has arrived since the sheet was closed. */
export const useGiftsOnWay = create<Readonly<Record<string, GiftOnWay | undefined>>>()(() => ({}))
forgetWithOwner(useGiftsOnWay)

export function noteGiftOnWay(to: string, onWay: GiftOnWay): void {
  useGiftsOnWay.setState({ [to]: onWay })
  if (onWay.is === 'sent') setTimeout(() => useGiftsOnWay.getState()[to] === onWay && forgetGiftOnWay(to), NEWS_MS)
}

/** With `is`: only what stands so. */
export function forgetGiftOnWay(to: string, is = useGiftsOnWay.getState()[to]?.is): void {
  if (useGiftsOnWay.getState()[to]?.is === is) useGiftsOnWay.setState({ [to]: undefined })
}
