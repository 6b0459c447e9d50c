import type { GiftDef } from '#/core/rules/giftTiers'
import { logActivity } from '#/people/activityLog'
import { sendGift } from './giftCalls'
import { loadSentGifts } from './giftInventory'
import { forgetGiftOnWay, noteGiftOnWay } from './giftsOnWay'
import { type Occasion, type Receiver, useGiftsStore } from './giftsStore'

/** Sends a gift, and updates the user's own lists. */
export async function giveGift(
  to: string,
  receiver: Receiver & { name: string },
  gift: GiftDef,
  occasion: Occasion | undefined,
  isUnsure: boolean,
): ReturnType<typeof sendGift> {
  noteGiftOnWay(to, { gift, is: 'sending' })
  const outcome = await sendGift(to, gift.id, occasion)
  forgetGiftOnWay(to)
  if (!outcome.ok) return outcome
  const { name, photo } = receiver
  logActivity({ kind: 'profile.gift', subject: name, photo: photo || undefined, who: Number(to) || undefined, route: `/u/${to}` })
  useGiftsStore.getState().send(gift.id, to, undefined, occasion, receiver)
  // The list may already have been reloaded after the first response was lost.
  if (isUnsure) void loadSentGifts()
  return outcome
}
