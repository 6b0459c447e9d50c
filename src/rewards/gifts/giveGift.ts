import type { GiftDef } from '#/core/rules/giftTiers'
import { logActivity } from '#/people/activityLog'
import { sendGift } from './giftCalls'
import { loadSentGifts } from './giftInventory'
import { forgetGiftOnWay, noteGiftOnWay } from './giftsOnWay'
import { type Occasion, type Receiver, useGiftsStore } from './giftsStore'

type GiveOutcome =
  /** `wish`: the gift was on their wish list. */
  | { ok: true; wish: boolean }
  /** `short`: the balance was lower than the one shown. `unsure` and `left`: see `sendGift`. */
  | { ok: false; why: 'short' | 'refused' | 'account' | 'unsure' | 'left' | 'other' }

const REASONS: Readonly<Record<string, Extract<GiveOutcome, { ok: false }>['why']>> = {
  insufficient_balance: 'short',
  insufficient_gems: 'short',
  gift_blocked: 'refused',
  gift_self: 'refused',
  account: 'account',
  unsure: 'unsure',
  left: 'left',
}

/** Sends a gift, and updates the user's own lists. */
export async function giveGift(
  to: string,
  receiver: Receiver & { name: string },
  gift: GiftDef,
  occasion: Occasion | undefined,
  isUnsure: boolean,
): Promise<GiveOutcome> {
  noteGiftOnWay(to, { gift, is: 'sending' })
  const outcome = await sendGift(to, gift.id, occasion)
  forgetGiftOnWay(to)
  if (!outcome.ok) return { ok: false, why: REASONS[outcome.error] ?? 'other' }
  const { name, photo } = receiver
  logActivity({ kind: 'profile.gift', subject: name, photo: photo || undefined, who: Number(to) || undefined, route: `/u/${to}` })
  useGiftsStore.getState().send(gift.id, to, undefined, occasion, receiver)
  // The list may already have been reloaded after the first response was lost.
  if (isUnsure) void loadSentGifts(true)
  return { ok: true, wish: outcome.wish }
}
