import { create } from 'zustand'
import { ApiError, apiRequest } from '#/core/net/apiClient'
import { serverNow } from '#/core/net/serverClock'
import { sharedRead } from '#/core/net/sharedRead'
import { countsHere, fromServer } from '#/core/net/withoutAccount'
import { kept, ownMemory } from '#/lib/keptStore'
import { fieldsOf, listOf } from '#/lib/readFields'
import { flag, listed, number, orNull, record, shaped, text } from '#/lib/shapes'
import { DAY, MINUTE } from '#/lib/time'
import { GEM_TO_COIN } from '#/ui/rules/gemToCoin'
import { addDeckExtra, type CardQuota, type ExtraCardsSource, getDeckLever, quotaOf, rollQuota } from './cardQuota'
import { useProgressStore } from './level/progressStore'
import { LUDO_KINDS, type LudoList, withLudoDefaults } from './ludoCosmetics'
import { isOrdered, isOutdated, isSettling, noteBalances, type Order, order, provideBalances } from './purchases'

/** Discovery cards of a fresh batch, while the server has not told its own quota. */
export const BATCH_CARDS = 10
const BATCH_WINDOW_MS = 30 * MINUTE

interface Wallet {
  /** The gem balance. */
  diamonds: number
  coins: number
  /** Cards of the current batch: used, and added by videos and packs. */
  used: number
  extra: number
  /** Card videos watched in the current window. */
  videos: number
  /** Grants of extra cards that the server has confirmed: a screen that shows cards reloads when it grows. */
  grantSeq: number
  refillAt: number | null
  quota: CardQuota | null
  unlimited: boolean
  gold: boolean
  goldUntil: number | null
  boostUntil: number | null
  boostFrom: number | null
  /** The chosen ludo board, and what is owned. */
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
  /** Starts a new card window and ends gold where their time has come. */
  roll: () => void
  hydrateQuota: (quota: CardQuota) => void
  spendCard: () => void
  refundCard: () => void
  watchVideo: () => boolean
  buyPack: () => boolean
  /** What is bought here is there at once; `onRefused` when the server then says no. */
  buyAvatar: (id: string, price: number, currency: 'gem' | 'coin', onRefused?: () => unknown) => boolean
  buyBoard: (id: string, price: number, onRefused?: () => unknown) => boolean
  setBoard: (id: string) => void
  buyDice: (id: string, price: number, onRefused?: () => unknown) => boolean
  buyPawns: (id: string, price: number, onRefused?: () => unknown) => boolean
  hydrateLudo: (owned: { dice?: string[]; pawn?: string[]; board?: string[] }) => void
}

function rolled(wallet: Wallet, now: number): Partial<Wallet> {
  const change: Partial<Wallet> = {}
  const quota = wallet.quota && rollQuota(wallet.quota, now)
  if (quota && quota !== wallet.quota) Object.assign(change, { quota, used: 0, extra: 0, videos: 0, refillAt: quota.resets_at })
  else if (!quota && wallet.refillAt && now >= wallet.refillAt) Object.assign(change, { used: 0, extra: 0, videos: 0, refillAt: null })
  if (wallet.gold && wallet.goldUntil && now >= wallet.goldUntil) Object.assign(change, { gold: false, goldUntil: null })
  return change
}

/** So many more cards in this batch, or fewer when the server refused them. */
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

/** What the person holds. The server is the authority: whatever balance it sends replaces the local one. */
export const useWalletStore = create<WalletState>()(
  kept(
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
      endGold: () => set({ gold: false, goldUntil: null }),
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
      hydrateQuota: (quota) => set({ quota, used: quota.used, extra: quota.extra, refillAt: quota.unlimited ? null : quota.resets_at }),
      spendCard: () => {
        const { unlimited, gold, quota, extra, refillAt } = get()
        if (unlimited || gold) return
        const used = get().used + 1
        set({ used, refillAt: !quota && used >= BATCH_CARDS + extra ? serverNow() + BATCH_WINDOW_MS : refillAt })
      },
      refundCard: () => set(({ used }) => ({ used: Math.max(0, used - 1) })),
      watchVideo: () => {
        const wallet = get()
        const most = getDeckLever('deck.videos_per_window')
        if (cardsAreFree(wallet) || (most > 0 && wallet.videos >= most)) return false
        return takeExtraCards('video', getDeckLever('deck.video_cards'))
      },
      buyPack: () => {
        return !cardsAreFree(get()) && takeExtraCards('pack', getDeckLever('deck.pack_cards'), getDeckLever('deck.pack_diamonds'))
      },

      buyBoard: (id, price, onRefused) => {
        const { board: before } = get()
        const bought = buyThing('boards', id, coins(price), () => {
          if (get().board === id) set({ board: before })
          onRefused?.()
        })
        if (bought) set({ board: id })
        return bought
      },
      setBoard: (id) => set(({ boards }) => (boards.includes(id) ? { board: id } : {})),
      buyDice: (id, price, onRefused) => buyThing('dice', id, coins(price), onRefused),
      buyPawns: (id, price, onRefused) => buyThing('pawns', id, coins(price), onRefused),
      hydrateLudo: ({ dice, pawn, board }) =>
        set({
          ...(dice && { dice: withLudoDefaults('dice', dice) }),
          ...(pawn && { pawns: withLudoDefaults('pawns', pawn) }),
          ...(board && { boards: withLudoDefaults('boards', board) }),
        }),
    }),
    { name: 'kv.wallet', version: 10, migrate, read: soundWallet, onRead: (wallet) => wallet.roll() },
  ),
)

interface Price {
  /** 0 for what is only claimed. */
  price: number
  currency: 'gem' | 'coin'
}
const coins = (price: number): Price => ({ price, currency: 'coin' })

interface Purchase extends Order, Price {
  /** Puts the thing into the person's hands. */
  take: () => void
  /** Each one counts, also while an equal one waits: without it, that is a second tap and no second purchase. */
  each?: boolean
}

/**
 * Buys or claims at once: takes the price, hands the thing over, and settles it with the server in the background, as soon as it can be
 * reached. After that the balances are the server's. False, and nothing changed, when they are short.
 */
export function spendAhead({ price, currency, take, each = false, ...asked }: Purchase): boolean {
  if (!each && isOrdered(asked)) return true
  const { spendDiamonds, spendCoins } = useWalletStore.getState()
  if (!(currency === 'gem' ? spendDiamonds(price) : spendCoins(price))) return false
  take()
  // Without a session the app shows samples, and nobody is asked.
  // What is owned already was bought on another phone: the person keeps it, and gets the price back.
  if (!countsHere()) order({ ...asked, undo: (error) => error.code === 'owned' || asked.undo(error) })
  return true
}

/** Takes a thing into its list. False when it is there already, or too dear. */
function buyThing(list: LudoList | 'avatars', id: string, price: Price, onRefused: () => unknown = () => {}): boolean {
  const { getState: get, setState: set } = useWalletStore
  if (get()[list].includes(id)) return false
  return spendAhead({
    ...price,
    path: '/games/cosmetics',
    json: { kind: list === 'avatars' ? 'avatar' : LUDO_KINDS[list], ref: id },
    take: () => set({ [list]: [...get()[list], id] }),
    done: (reply) => {
      const owned = listOf<string>(fieldsOf(reply).owned, 'string')
      if (owned) set({ [list]: list === 'avatars' ? owned : withLudoDefaults(list, owned) })
    },
    undo: () => {
      set({ [list]: get()[list].filter((other) => other !== id) })
      onRefused()
    },
  })
}

/** Adds cards to the batch at once, for a watched video or for gems. */
function takeExtraCards(source: ExtraCardsSource, cards: number, gems = 0): boolean {
  const { getState: get, setState: set } = useWalletStore
  const watched = source === 'video' ? 1 : 0
  return spendAhead({
    price: gems,
    currency: 'gem',
    path: '/around/extra',
    json: { source },
    each: source === 'video',
    take: () => set((wallet) => ({ ...withCards(wallet, cards), videos: wallet.videos + watched })),
    done: (reply) => {
      const quota = quotaOf(reply)
      if (quota) get().hydrateQuota(quota)
      set(({ grantSeq }) => ({ grantSeq: grantSeq + 1 }))
    },
    undo: (error) => {
      set((wallet) => ({ ...withCards(wallet, -cards), videos: Math.max(0, wallet.videos - watched) }))
      const quota = error instanceof ApiError && quotaOf(error.body)
      if (quota) get().hydrateQuota(quota)
    },
  })
}

const mine = ownMemory(() => ({
  /** The balances are the account's, and not what this phone remembers of them, or nothing at all. */
  isHeard: false,
}))
useWalletStore.subscribe(({ coins }, before) => {
  // None at all is also what is left here of who has gone.
  if (coins && coins !== before.coins) mine().isHeard = true
})

/** Before somebody is told that they have too little. False: nobody knows what they have, and the server has to judge. */
export const knowBalances = async (): Promise<boolean> => countsHere() || mine().isHeard || syncWallet()

const ifNumber = (value: unknown, usual: number) => (Number.isFinite(value) ? (value as number) : usual)

/**
 * Takes over the balances that a reply carries. False: the wallet knows of something newer, or of a purchase on its way. Then they are read
 * afresh by themselves, and nobody needs to.
 */
export function applyWalletDelta(
  balances: { diamonds?: number | null; coins?: number | null } | null | undefined,
  askedAt = performance.now(),
): boolean {
  const held = useWalletStore.getState()
  const told = { diamonds: ifNumber(balances?.diamonds, held.diamonds), coins: ifNumber(balances?.coins, held.coins) }
  if (isSettling()) return false
  if (isOutdated(askedAt)) {
    // Of two replies that crossed, either may be the older one.
    const isSame = told.diamonds === held.diamonds && told.coins === held.coins
    if (!isSame) void syncWallet.afresh()
    return isSame
  }
  if (Number.isFinite(balances?.coins)) mine().isHeard = true
  if (balances) noteBalances()
  useWalletStore.setState(told)
  return true
}

/** The level never falls: an older figure is a smaller one. */
function applyXp(xp: number | null | undefined, isLatest: boolean): void {
  const { xp: held, hydrate } = useProgressStore.getState()
  if (Number.isFinite(xp)) hydrate(isLatest ? (xp as number) : Math.max(held, xp as number))
}

/** What replies about missions, the wheel, rewards and games say of the wallet. */
export interface WalletSnapshot {
  diamonds?: number
  coins?: number
  gold_until?: number | null
  xp?: number
}

/** False as in `applyWalletDelta`. */
export function applyWalletSnapshot(snapshot: WalletSnapshot | null | undefined, askedAt?: number): boolean {
  if (!snapshot) return true
  const isLatest = applyWalletDelta(snapshot, askedAt)
  if (snapshot.gold_until && snapshot.gold_until > serverNow()) useWalletStore.getState().setGoldUntil(snapshot.gold_until)
  applyXp(snapshot.xp, isLatest)
  return isLatest
}

/** All that an account holds, as the server has it now. Null: it says nothing of that, except for Gold, which has ended then. */
export interface Holdings extends Record<'coins' | 'diamonds' | 'gold_until' | 'boost_until' | 'xp', number | null> {}

export function applyHoldings({ coins, diamonds, gold_until, boost_until, xp }: Holdings, askedAt?: number): void {
  const { gold, boostUntil, setGoldUntil, endGold, setBoostUntil } = useWalletStore.getState()
  const isLatest = applyWalletDelta({ coins, diamonds }, askedAt)
  if (gold_until && gold_until > serverNow()) setGoldUntil(gold_until)
  else if (gold) endGold()
  if (boost_until && boost_until > serverNow() && boost_until !== boostUntil) setBoostUntil(boost_until)
  applyXp(xp, isLatest)
}

/** Reads the balances again; false when there was no answer. Calls made meanwhile share the running one. */
export const syncWallet = sharedRead(() => fromServer(false, readWallet))
provideBalances(syncWallet.afresh)

async function readWallet(): Promise<boolean> {
  const askedAt = performance.now()
  const wallet = fieldsOf(await apiRequest('/me/wallet')) as WalletSnapshot
  if (!Number.isFinite(wallet.coins)) return false
  applyWalletSnapshot(wallet, askedAt)
  const { gold, endGold } = useWalletStore.getState()
  if (gold && !(wallet.gold_until && wallet.gold_until > serverNow())) endGold()
  return true
}
