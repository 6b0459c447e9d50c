import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { hasSession } from '#/core/net/tokens'
import { buyLudoCosmetic, withLudoDefaults } from '#/games/platform/ludoCosmetics'
import { useProgressStore } from '#/games/platform/progressStore'
import { kept } from '#/lib/keptStore'
import { GEM_TO_COIN } from '#/ui/rules/gemToCoin'
import { addDeckExtra, type CardQuota, type ExtraCardsSource, getDeckLever, postExtraCards, rollQuota } from './cardQuota'

/** Discovery cards of a fresh batch, while the server has not told its own quota. */
export const BATCH_CARDS = 10
const BATCH_WINDOW_MS = 30 * 60_000
const DAY_MS = 86_400_000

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
  buyAvatar: (id: string, price: number, currency: 'gem' | 'coin') => boolean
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
  buyBoard: (id: string, price: number) => boolean
  setBoard: (id: string) => void
  buyDice: (id: string, price: number) => boolean
  buyPawns: (id: string, price: number) => boolean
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
      buyAvatar: (id, price, currency) => {
        const { avatars, spendDiamonds, spendCoins } = get()
        if (avatars.includes(id) || !(currency === 'gem' ? spendDiamonds(price) : spendCoins(price))) return false
        set({ avatars: [...avatars, id] })
        return true
      },

      setGoldUntil: (goldUntil) => set({ gold: true, goldUntil }),
      extendGold: (days) => {
        if (days <= 0) return
        const { gold, goldUntil } = get()
        const from = Math.max(Date.now(), gold && goldUntil ? goldUntil : 0)
        set({ gold: true, goldUntil: from + days * DAY_MS })
      },
      endGold: () => set({ gold: false, goldUntil: null }),
      startBoost: (minutes) => {
        const from = Math.max(Date.now(), get().boostUntil ?? 0)
        get().setBoostUntil(from + minutes * 60_000)
      },
      setBoostUntil: (boostUntil) => {
        const now = Date.now()
        const runs = (get().boostUntil ?? 0) > now
        set({ boostUntil, boostFrom: (runs && get().boostFrom) || now })
      },

      roll: () => {
        const change = rolled(get(), Date.now())
        if (Object.keys(change).length) set(change)
      },
      hydrateQuota: (quota) => set({ quota, used: quota.used, extra: quota.extra, refillAt: quota.unlimited ? null : quota.resets_at }),
      spendCard: () => {
        const { unlimited, gold, quota, extra, refillAt } = get()
        if (unlimited || gold) return
        const used = get().used + 1
        set({ used, refillAt: !quota && used >= BATCH_CARDS + extra ? Date.now() + BATCH_WINDOW_MS : refillAt })
      },
      refundCard: () => set(({ used }) => ({ used: Math.max(0, used - 1) })),
      watchVideo: () => {
        const wallet = get()
        const most = getDeckLever('deck.videos_per_window')
        if (cardsAreFree(wallet) || (most > 0 && wallet.videos >= most)) return false
        const cards = getDeckLever('deck.video_cards')
        set({ ...withCards(wallet, cards), videos: wallet.videos + 1 })
        void confirmExtraCards('video', cards)
        return true
      },
      buyPack: () => {
        const wallet = get()
        const price = getDeckLever('deck.pack_diamonds')
        if (cardsAreFree(wallet) || wallet.diamonds < price) return false
        const cards = getDeckLever('deck.pack_cards')
        set({ ...withCards(wallet, cards), diamonds: wallet.diamonds - price })
        void confirmExtraCards('pack', cards, price)
        return true
      },

      buyBoard: (id, price) => {
        const { board: before } = get()
        const bought = buyLudoCosmetic('boards', id, price, get, set, () => get().board === id && set({ board: before }))
        if (bought) set({ board: id })
        return bought
      },
      setBoard: (id) => set(({ boards }) => (boards.includes(id) ? { board: id } : {})),
      buyDice: (id, price) => buyLudoCosmetic('dice', id, price, get, set),
      buyPawns: (id, price) => buyLudoCosmetic('pawns', id, price, get, set),
      hydrateLudo: ({ dice, pawn, board }) =>
        set({
          ...(dice && { dice: withLudoDefaults('dice', dice) }),
          ...(pawn && { pawns: withLudoDefaults('pawns', pawn) }),
          ...(board && { boards: withLudoDefaults('boards', board) }),
        }),
    }),
    { name: 'kv.wallet', version: 10, migrate, onRead: (wallet) => wallet.roll() },
  ),
)

/** Tells the server of cards granted here. Its answer settles the wallet; a refusal takes back cards and gives back gems. */
export async function confirmExtraCards(source: ExtraCardsSource, cards: number, gemsPaid = 0): Promise<void> {
  if (!hasSession()) return
  const reply = await postExtraCards(source)
  const { getState: get, setState: set } = useWalletStore
  if (!('error' in reply)) {
    get().hydrateQuota(reply.quota)
    applyWalletDelta(reply)
    set(({ grantSeq }) => ({ grantSeq: grantSeq + 1 }))
  } else if (reply.error === 'offline') {
    // The answer is lost, not the purchase: only the server knows whether it was done.
    await syncWallet()
  } else {
    set((wallet) => ({
      ...withCards(wallet, -cards),
      videos: Math.max(0, wallet.videos - (source === 'video' ? 1 : 0)),
      diamonds: wallet.diamonds + gemsPaid,
    }))
    if (reply.quota) get().hydrateQuota(reply.quota)
  }
}

const ifNumber = (value: unknown, usual: number) => (Number.isFinite(value) ? (value as number) : usual)

/** Takes over the balances that a reply carries. */
export function applyWalletDelta(balances: { diamonds?: number | null; coins?: number | null } | null | undefined): void {
  useWalletStore.setState(({ diamonds, coins }) => ({
    diamonds: ifNumber(balances?.diamonds, diamonds),
    coins: ifNumber(balances?.coins, coins),
  }))
}

/** What replies about missions, the wheel, rewards and games say of the wallet. */
export interface WalletSnapshot {
  diamonds?: number
  coins?: number
  gold_until?: number | null
  xp?: number
}

export function applyWalletSnapshot(snapshot: WalletSnapshot | null | undefined): void {
  if (!snapshot) return
  applyWalletDelta(snapshot)
  if (snapshot.gold_until && snapshot.gold_until > Date.now()) useWalletStore.getState().setGoldUntil(snapshot.gold_until)
  if (Number.isFinite(snapshot.xp)) useProgressStore.getState().hydrate(snapshot.xp as number)
}

let syncing: Promise<boolean> | null = null

/** Reads the balances again; false when there was no answer. Calls made meanwhile share the running one. */
export function syncWallet(): Promise<boolean> {
  syncing ??= readWallet().finally(() => {
    syncing = null
  })
  return syncing
}

async function readWallet(): Promise<boolean> {
  if (!hasSession()) return false
  try {
    const wallet = (await apiRequest('/me/wallet')) as WalletSnapshot
    applyWalletSnapshot(wallet)
    const { gold, endGold } = useWalletStore.getState()
    if (gold && !(wallet.gold_until && wallet.gold_until > Date.now())) endGold()
    return true
  } catch {
    return false
  }
}
