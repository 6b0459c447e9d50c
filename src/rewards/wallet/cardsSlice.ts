import { serverNow } from '#/core/clock/serverClock'
import { MINUTE } from '#/lib/time'
import { addDeckExtra, BATCH_CARDS, type CardQuota, type ExtraCardsSource, getDeckLever, quotaOf, rollQuota } from '../cardQuota'
import { pendingPurchases } from '../purchases'
import type { WalletSlice, WalletState } from '../walletStore'

const BATCH_WINDOW_MS = 30 * MINUTE

/** The batch of discovery cards. */
export interface Cards {
  /** Cards used in the current batch, and cards added by videos and packs. */
  used: number
  extra: number
  /** Videos watched for cards in the current window. */
  videos: number
  /** Counts the extra cards confirmed by the server. Screens with cards reload when it changes. */
  grantSeq: number
  refillAt: number | null
  quota: CardQuota | null
  unlimited: boolean
  /**
   * Applies the quota of a page of cards, and the cards spent since it was requested, when `usedBefore` were used. It is ignored while
   * extra cards wait, whose own response brings the new one.
   */
  hydrateQuota: (quota: CardQuota, usedBefore?: number) => void
  spendCard: () => void
  refundCard: () => void
  watchVideo: (onRefused?: () => unknown) => boolean
  buyPack: () => boolean
}

/** What changes if a new window of cards has begun by now. */
export function newWindow({ quota: before, refillAt }: Cards, now: number): Partial<Cards> {
  const quota = before && rollQuota(before, now)
  const blank = { used: 0, extra: 0, videos: 0 }
  if (quota && quota !== before) return { ...blank, quota, refillAt: quota.resets_at }
  return !quota && refillAt && now >= refillAt ? { ...blank, refillAt: null } : {}
}

/** Adds cards to this batch. A negative number removes cards that the server refused. */
const withCards = ({ extra, quota, refillAt }: Cards, cards: number): Partial<Cards> => ({
  extra: Math.max(0, extra + cards),
  quota: quota && addDeckExtra(quota, cards),
  refillAt: quota ? refillAt : null,
})

const hasFreeCards = ({ unlimited, gold, quota }: WalletState) => unlimited || gold || !!quota?.unlimited

const EXTRA_CARDS = '/around/extra'
const isExtraCards = ({ path }: { path: string }) => path === EXTRA_CARDS

export const cardsSlice: WalletSlice<Cards> = (set, get) => {
  function showQuota(quota: CardQuota, usedBefore: number): void {
    const { used } = get()
    // Otherwise a quota that already belongs to the next window would keep this window's videos.
    get().roll()
    set({
      quota,
      used: Math.max(quota.used, Math.min(used, quota.used + used - usedBefore)),
      extra: quota.extra,
      refillAt: quota.unlimited ? null : quota.resets_at,
    })
  }

  /** Shows the quota in the response to extra cards. If others wait, theirs will include them all. */
  function showNewQuota(response: unknown, usedBefore: number): void {
    const quota = quotaOf(response)
    if (quota && !pendingPurchases().some(isExtraCards)) showQuota(quota, usedBefore)
  }

  /** Adds cards to the batch at once, for a watched video or for gems. */
  function takeExtraCards(source: ExtraCardsSource, gems: number, onRefused?: () => unknown): boolean {
    const { used: usedBefore, extra, quota } = get()
    const cards = getDeckLever(source === 'video' ? 'deck.video_cards' : 'deck.pack_cards')
    const watched = source === 'video' ? 1 : 0
    return get().buyAtOnce({
      price: gems,
      currency: 'gem',
      path: EXTRA_CARDS,
      json: { source },
      // Somebody who has used up the first pack wants a second one, even if the server hasn't answered yet.
      each: source === 'video' || usedBefore >= (quota?.limit ?? BATCH_CARDS) + extra,
      take: () => set((wallet) => ({ ...withCards(wallet, cards), videos: wallet.videos + watched })),
      done: (response) => {
        showNewQuota(response, usedBefore)
        set(({ grantSeq }) => ({ grantSeq: grantSeq + 1 }))
      },
      undo: (error) => {
        set((wallet) => ({ ...withCards(wallet, -cards), videos: Math.max(0, wallet.videos - watched) }))
        showNewQuota(error.body, usedBefore)
        onRefused?.()
      },
    })
  }

  return {
    used: 0,
    extra: 0,
    videos: 0,
    grantSeq: 0,
    refillAt: null,
    quota: null,
    unlimited: false,
    hydrateQuota: (quota, usedBefore = get().used) => {
      if (!pendingPurchases().some(isExtraCards)) showQuota(quota, usedBefore)
    },
    spendCard: () => {
      const { unlimited, gold, quota, extra, refillAt } = get()
      if (unlimited || gold) return
      const used = get().used + 1
      set({ used, refillAt: !quota && used >= BATCH_CARDS + extra ? serverNow() + BATCH_WINDOW_MS : refillAt })
    },
    refundCard: () => set(({ used }) => ({ used: Math.max(0, used - 1) })),
    watchVideo: (onRefused) => {
      const wallet = get()
      const most = getDeckLever('deck.videos_per_window')
      if (hasFreeCards(wallet) || (most > 0 && wallet.videos >= most)) return false
      return takeExtraCards('video', 0, onRefused)
    },
    buyPack: () => !hasFreeCards(get()) && takeExtraCards('pack', getDeckLever('deck.pack_diamonds')),
  }
}
