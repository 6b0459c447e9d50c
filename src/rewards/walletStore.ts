import { create } from 'zustand'
import { ApiError, apiRequest } from '#/core/net/apiClient'
import { atMoment } from '#/core/net/atMoment'
import { serverNow } from '#/core/net/serverClock'
import { sharedRead } from '#/core/net/sharedRead'
import { hasSession } from '#/core/net/tokens'
import { persisted, perUserMemory } from '#/lib/persistedStore'
import { fieldsOf } from '#/lib/readFields'
import { flag, listed, number, orNull, record, shaped, text } from '#/lib/shapes'
import { DAY, MINUTE, pause, SECOND } from '#/lib/time'
import { GEM_TO_COIN } from '#/ui/rules/gemToCoin'
import { addDeckExtra, type CardQuota, type ExtraCardsSource, getDeckLever, quotaOf, rollQuota } from './cardQuota'
import { useProgressStore } from './level/progressStore'
import { LUDO_KINDS, type LudoList, withLudoDefaults } from './ludoCosmetics'
import {
  afterPurchases,
  isOrdered,
  isOutdated,
  noteBalances,
  type Order,
  order,
  ownedIn,
  type Price,
  provideBalances,
  waitingPurchases,
  withWaiting,
} from './purchases'

/** The number of discovery cards in a new batch, until the server has sent its own quota. */
export const BATCH_CARDS = 10
const BATCH_WINDOW_MS = 30 * MINUTE

interface Wallet {
  /** The gem balance. */
  diamonds: number
  coins: number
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
  gold: boolean
  goldUntil: number | null
  boostUntil: number | null
  boostFrom: number | null
  /** The selected ludo board, and the owned ones. */
  board: string
  boards: string[]
  dice: string[]
  pawns: string[]
  avatars: string[]
}

interface WalletState extends Wallet {
  addDiamonds: (by: number) => void
  addCoins: (by: number) => void
  spendDiamonds: (price: number) => boolean
  spendCoins: (price: number) => boolean
  exchange: (gems: number) => boolean
  setGoldUntil: (until: number) => void
  extendGold: (days: number) => void
  endGold: () => void
  startBoost: (minutes: number) => void
  setBoostUntil: (until: number) => void
  /** Starts a new card window and ends gold membership when their time has come. */
  roll: () => void
  /**
   * Applies the server's quota, with the cards that it lacks: extra ones (`askedAt`: see `waitingPurchases`), and those spent since the
   * request, when `usedBefore` were used.
   */
  hydrateQuota: (quota: CardQuota, request?: { askedAt?: number; usedBefore?: number }) => void
  spendCard: () => void
  refundCard: () => void
  watchVideo: (onRefused?: () => unknown) => boolean
  buyPack: () => boolean
  /** Bought items are available at once. `onRefused` runs if the server then refuses the purchase. */
  buyAvatar: (id: string, price: number, currency: 'gem' | 'coin', onRefused?: () => unknown) => boolean
  buyBoard: (id: string, price: number) => boolean
  setBoard: (id: string) => void
  buyDice: (id: string, price: number) => boolean
  buyPawns: (id: string, price: number) => boolean
  hydrateLudo: (owned: { dice?: string[]; pawn?: string[]; board?: string[] }) => void
}

/** The unlimited cards end with the membership. The server sends the new quota with the next cards. */
const withoutGold = ({ quota }: Wallet): Partial<Wallet> => ({
  gold: false,
  goldUntil: null,
  // The cards used during the membership don't count in the next batch.
  ...(quota?.unlimited && { quota: null, used: 0 }),
})

function rolled(wallet: Wallet, now: number): Partial<Wallet> {
  const change: Partial<Wallet> = {}
  const quota = wallet.quota && rollQuota(wallet.quota, now)
  if (quota && quota !== wallet.quota) Object.assign(change, { quota, used: 0, extra: 0, videos: 0, refillAt: quota.resets_at })
  else if (!quota && wallet.refillAt && now >= wallet.refillAt) Object.assign(change, { used: 0, extra: 0, videos: 0, refillAt: null })
  if (wallet.gold && wallet.goldUntil && now >= wallet.goldUntil) Object.assign(change, withoutGold(wallet))
  return change
}

/** Adds cards to this batch. A negative number removes cards that the server refused. */
const withCards = ({ extra, quota, refillAt }: Wallet, cards: number): Partial<Wallet> => ({
  extra: Math.max(0, extra + cards),
  quota: quota && addDeckExtra(quota, cards),
  refillAt: quota ? refillAt : null,
})

const cardsAreFree = ({ unlimited, gold, quota }: Wallet) => unlimited || gold || !!quota?.unlimited

function migrate(stored: Record<string, unknown>, version: number): Partial<Wallet> {
  const { credit: _, ...wallet } = stored
  const blank: Partial<Wallet> = {}
  if (version < 2) Object.assign(blank, { used: 0, extra: 0, videos: 0, refillAt: null })
  if (version < 3) blank.goldUntil = null
  if (version < 5) blank.boostUntil = null
  if (version < 9) blank.boostFrom = null
  return { ...wallet, ...blank }
}

const ids = listed(text)
const soundWallet = shaped({
  refillAt: orNull(number),
  quota: orNull(
    record({
      limit: number,
      used: number,
      extra: number,
      remaining: orNull(number),
      resets_at: number,
      window_minutes: number,
      unlimited: flag,
    }),
  ),
  goldUntil: orNull(number),
  boostUntil: orNull(number),
  boostFrom: orNull(number),
  boards: ids,
  dice: ids,
  pawns: ids,
  avatars: ids,
})

/** The user's balances and items. Balances from the server replace the local ones. */
export const useWalletStore = create<WalletState>()(
  persisted(
    (set, get) => ({
      diamonds: 0,
      coins: 0,
      used: 0,
      extra: 0,
      videos: 0,
      grantSeq: 0,
      refillAt: null,
      quota: null,
      unlimited: false,
      gold: false,
      goldUntil: null,
      boostUntil: null,
      boostFrom: null,
      board: 'default',
      boards: ['default'],
      dice: ['ivory'],
      pawns: ['classic'],
      avatars: [],

      addDiamonds: (by) => set(({ diamonds }) => ({ diamonds: diamonds + by })),
      addCoins: (by) => set(({ coins }) => ({ coins: coins + by })),
      spendDiamonds: (price) => {
        if (get().diamonds < price) return false
        get().addDiamonds(-price)
        return true
      },
      spendCoins: (price) => {
        if (get().coins < price) return false
        get().addCoins(-price)
        return true
      },
      exchange: (gems) => {
        if (gems <= 0 || !get().spendDiamonds(gems)) return false
        get().addCoins(gems * GEM_TO_COIN)
        return true
      },
      buyAvatar: (id, price, currency, onRefused) => buyThing('avatars', id, { price, currency }, onRefused),

      setGoldUntil: (goldUntil) => set({ gold: true, goldUntil }),
      extendGold: (days) => {
        if (days <= 0) return
        const { gold, goldUntil } = get()
        const from = Math.max(serverNow(), gold && goldUntil ? goldUntil : 0)
        set({ gold: true, goldUntil: from + days * DAY })
      },
      endGold: () => set(withoutGold),
      startBoost: (minutes) => {
        const from = Math.max(serverNow(), get().boostUntil ?? 0)
        get().setBoostUntil(from + minutes * MINUTE)
      },
      setBoostUntil: (boostUntil) => {
        const now = serverNow()
        const runs = (get().boostUntil ?? 0) > now
        set({ boostUntil, boostFrom: (runs && get().boostFrom) || now })
      },

      roll: () => {
        const change = rolled(get(), serverNow())
        if (Object.keys(change).length) set(change)
      },
      hydrateQuota: (told, { askedAt, usedBefore = get().used } = {}) => {
        const { used } = get()
        // Otherwise a quota that already belongs to the next window would keep this window's videos.
        get().roll()
        const added = waitingPurchases(askedAt).map(({ path, json }) => (path === EXTRA_CARDS ? cardsFrom(fieldsOf(json).source) : 0))
        const quota = addDeckExtra(told, withWaiting(told.extra, get().extra, added) - told.extra)
        set({
          quota,
          used: Math.max(quota.used, Math.min(used, quota.used + used - usedBefore)),
          extra: quota.extra,
          refillAt: quota.unlimited ? null : quota.resets_at,
        })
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
        if (cardsAreFree(wallet) || (most > 0 && wallet.videos >= most)) return false
        return takeExtraCards('video', 0, onRefused)
      },
      buyPack: () => !cardsAreFree(get()) && takeExtraCards('pack', getDeckLever('deck.pack_diamonds')),

      buyBoard: (id, price) => {
        const { board: before } = get()
        const bought = buyThing('boards', id, coins(price), () => {
          if (get().board === id) set({ board: before })
        })
        if (bought) set({ board: id })
        return bought
      },
      setBoard: (id) => set(({ boards }) => (boards.includes(id) ? { board: id } : {})),
      buyDice: (id, price) => buyThing('dice', id, coins(price)),
      buyPawns: (id, price) => buyThing('pawns', id, coins(price)),
      hydrateLudo: ({ dice, pawn, board }) =>
        set({
          ...(dice && { dice: withLudoDefaults('dice', dice) }),
          ...(pawn && { pawns: withLudoDefaults('pawns', pawn) }),
          ...(board && { boards: withLudoDefaults('boards', board) }),
        }),
    }),
    { name: 'kv.wallet', whose: 'firstAccount', version: 10, migrate, read: soundWallet, onRead: (wallet) => wallet.roll() },
  ),
)

/**
 * Every screen reads `gold`, so it must change at the end of the membership, not only at the next start. The server is asked first, because
 * the membership may have been extended on another phone.
 */
const setGoldEnd = atMoment(() => void knowBalances().finally(() => useWalletStore.getState().roll()))
const followGold = ({ gold, goldUntil }: Wallet) => setGoldEnd(gold ? goldUntil : null)
followGold(useWalletStore.getState())
useWalletStore.subscribe(followGold)

const coins = (price: number): Price => ({ price, currency: 'coin' })

interface Purchase extends Omit<Order, keyof Price>, Price {
  /** Adds the item. */
  take: () => void
  /** Every call is a separate purchase. Without it, a call during an equal waiting purchase counts as a second tap and is ignored. */
  each?: boolean
}

/**
 * Buys or claims something at once: deducts the price, adds the item, and settles it with the server in the background. Afterwards the
 * server's balances apply. Returns false and changes nothing if the balance is too low.
 */
export function spendAhead({ price, currency, take, each = false, ...asked }: Purchase): boolean {
  if (!each && isOrdered(asked)) return true
  const { spendDiamonds, spendCoins } = useWalletStore.getState()
  if (!(currency === 'gem' ? spendDiamonds(price) : spendCoins(price))) return false
  take()
  // Without a session the app shows samples, and nothing is sent. The error `owned` means that the item was bought on another phone: the
  // user keeps it and gets the price back.
  if (hasSession()) order({ ...asked, price, currency, undo: (error) => error.code === 'owned' || asked.undo(error) })
  return true
}

/** Buys an item and adds it to its list. Returns false if it is already owned or too expensive. */
function buyThing(list: LudoList | 'avatars', id: string, price: Price, onRefused: () => unknown = () => {}): boolean {
  const { getState: get, setState: set } = useWalletStore
  if (get()[list].includes(id)) return false
  const kind = list === 'avatars' ? 'avatar' : LUDO_KINDS[list]
  return spendAhead({
    ...price,
    path: '/games/cosmetics',
    json: { kind, ref: id },
    take: () => set({ [list]: [...get()[list], id] }),
    done: (reply) => {
      const owned = ownedIn(fieldsOf(reply).owned, kind)
      if (owned) set({ [list]: list === 'avatars' ? owned : withLudoDefaults(list, owned) })
    },
    undo: () => {
      set({ [list]: get()[list].filter((other) => other !== id) })
      onRefused()
    },
  })
}

const EXTRA_CARDS = '/around/extra'
const cardsFrom = (source: unknown) => getDeckLever(source === 'video' ? 'deck.video_cards' : 'deck.pack_cards')

/** Adds cards to the batch at once, for a watched video or for gems. */
function takeExtraCards(source: ExtraCardsSource, gems: number, onRefused?: () => unknown): boolean {
  const { getState: get, setState: set } = useWalletStore
  const { used: usedBefore, extra, quota } = get()
  const cards = cardsFrom(source)
  const watched = source === 'video' ? 1 : 0
  return spendAhead({
    price: gems,
    currency: 'gem',
    path: EXTRA_CARDS,
    json: { source },
    // Somebody who has used up the first pack wants a second one, even if the server hasn't answered yet.
    each: source === 'video' || usedBefore >= (quota?.limit ?? BATCH_CARDS) + extra,
    take: () => set((wallet) => ({ ...withCards(wallet, cards), videos: wallet.videos + watched })),
    done: (reply) => {
      const quota = quotaOf(reply)
      if (quota) get().hydrateQuota(quota, { usedBefore })
      set(({ grantSeq }) => ({ grantSeq: grantSeq + 1 }))
    },
    undo: (error) => {
      set((wallet) => ({ ...withCards(wallet, -cards), videos: Math.max(0, wallet.videos - watched) }))
      const quota = error instanceof ApiError && quotaOf(error.body)
      if (quota) get().hydrateQuota(quota, { usedBefore })
      onRefused?.()
    },
  })
}

const mine = perUserMemory(() => ({
  /** Whether the balances come from the server, now or before a restart, instead of from the defaults. */
  isHeard: useWalletStore.getState().coins > 0,
  /** When the end of the membership last changed, by `performance.now()`. */
  goldAt: 0,
}))
useWalletStore.subscribe(({ coins, goldUntil }, before) => {
  if (goldUntil && goldUntil !== before.goldUntil) mine().goldAt = performance.now()
  // A balance of 0 may also be the reset after another user has signed out.
  if (coins && coins !== before.coins) mine().isHeard = true
})

/** Without a response for this time, the last known balances count. */
const LONGEST_DOUBT_MS = 4 * SECOND

/**
 * Reloads the balances before the user is told that they are too low, because they may have grown on another phone. Returns false if they
 * are unknown. Screens call `canPay` or `useMissing`.
 */
export async function knowBalances(): Promise<boolean> {
  return !hasSession() || (await Promise.race([syncWallet(), pause(LONGEST_DOUBT_MS)])) || mine().isHeard
}

/**
 * Applies the balances of a response, and subtracts the prices of waiting purchases. `askedAt`: when it was requested, by
 * `performance.now()`. Returns false if the wallet has newer data. The balances are then reloaded automatically.
 */
export function applyWalletDelta(
  balances: { diamonds?: number | null; coins?: number | null } | null | undefined,
  askedAt: number,
): boolean {
  const held = useWalletStore.getState()
  const balance = (told: unknown, shown: number, currency: Price['currency']) =>
    Number.isFinite(told) ? afterPurchases(told as number, shown, currency) : shown
  const told = { diamonds: balance(balances?.diamonds, held.diamonds, 'gem'), coins: balance(balances?.coins, held.coins, 'coin') }
  if (isOutdated(askedAt)) {
    // If two responses overlapped, either may be the older one.
    const isSame = told.diamonds === held.diamonds && told.coins === held.coins
    if (!isSame) void syncWallet.afresh()
    return isSame
  }
  if (Number.isFinite(balances?.coins)) mine().isHeard = true
  if (balances) noteBalances()
  useWalletStore.setState(told)
  return true
}

/** An earlier request doesn't end or shorten a membership that has begun or was extended since. */
function applyGold(until: number | null | undefined, askedAt: number, canEnd: boolean): void {
  const { gold, goldUntil, setGoldUntil, endGold } = useWalletStore.getState()
  const isNewest = askedAt >= mine().goldAt
  if (until && until > serverNow()) {
    if (isNewest || until > (goldUntil ?? 0)) setGoldUntil(until)
  } else if (gold && canEnd && isNewest) endGold()
}

/** Experience never decreases, so the higher value is the newer one. */
function applyXp(xp: number | null | undefined, isLatest: boolean): void {
  const { xp: held, hydrate } = useProgressStore.getState()
  if (Number.isFinite(xp)) hydrate(isLatest ? (xp as number) : Math.max(held, xp as number))
}

/** The wallet data in responses about missions, the wheel, rewards and games. */
export interface WalletSnapshot {
  diamonds?: number | null
  coins?: number | null
  gold_until?: number | null
  xp?: number | null
}

/** Returns the same as `applyWalletDelta`. `isWhole`: without `gold_until` in the response, the Gold membership has ended. */
export function applyWalletSnapshot(snapshot: WalletSnapshot | null | undefined, askedAt: number, isWhole = false): boolean {
  if (!snapshot) return true
  const isLatest = applyWalletDelta(snapshot, askedAt)
  applyGold(snapshot.gold_until, askedAt, isWhole)
  applyXp(snapshot.xp, isLatest)
  return isLatest
}

/**
 * The current state of an account on the server. Null means that the server sent no value, except for `gold_until`, where it means that
 * gold membership has ended.
 */
export interface Holdings extends WalletSnapshot {
  boost_until?: number | null
}

export function applyHoldings({ boost_until, ...wallet }: Holdings, askedAt: number): void {
  const { boostUntil, setBoostUntil } = useWalletStore.getState()
  applyWalletSnapshot(wallet, askedAt, true)
  if (boost_until && boost_until > serverNow() && boost_until !== boostUntil) setBoostUntil(boost_until)
}

/** Reloads the balances. Resolves to false if there was no response. Calls during a request share its result. */
export const syncWallet = sharedRead(() => readWallet().catch(() => false))
provideBalances(syncWallet.afresh)

async function readWallet(): Promise<boolean> {
  const askedAt = performance.now()
  const wallet = fieldsOf(await apiRequest('/me/wallet')) as WalletSnapshot
  if (!Number.isFinite(wallet.coins)) return false
  applyHoldings(wallet, askedAt)
  return true
}
