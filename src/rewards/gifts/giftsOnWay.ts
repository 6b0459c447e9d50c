import { create } from 'zustand'
import type { GiftDef } from '#/core/rules/giftTiers'
import { resetPerUser } from '#/core/storage/persistedStore'
import { MINUTE } from '#/lib/time'

interface GiftOnWay {
  gift: GiftDef
  is: 'sending' | 'sent'
}

/** A sheet that was closed during the request shows the result when it opens again, for up to this time. */
const NEWS_MS = 10 * MINUTE

/** Gifts that are being sent, or have arrived since the sheet was closed, by recipient. */
export const useGiftsOnWay = create<Readonly<Record<string, GiftOnWay | undefined>>>()(() => ({}))
resetPerUser(useGiftsOnWay)

export function noteGiftOnWay(to: string, onWay: GiftOnWay): void {
  useGiftsOnWay.setState({ [to]: onWay })
  if (onWay.is === 'sent') setTimeout(() => useGiftsOnWay.getState()[to] === onWay && forgetGiftOnWay(to), NEWS_MS)
}

/** With `is`, removes the entry only if it has this state. */
export function forgetGiftOnWay(to: string, is = useGiftsOnWay.getState()[to]?.is): void {
  if (useGiftsOnWay.getState()[to]?.is === is) useGiftsOnWay.setState({ [to]: undefined })
}
