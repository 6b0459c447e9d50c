import { create } from 'zustand'
import { useT } from '#/core/i18n/hooks'
import { persisted } from '#/core/storage/persistedStore'
import { array, fields, oneOf } from '#/lib/schema'
import { gameItemPurchase } from '#/rewards/purchases'
import { useWalletStore } from '#/rewards/walletStore'

/** The reactions that players can send, in display order, each with the emoji that replaces a missing picture. */
export const REACTION_EMOJI = {
  grin: '😅',
  good: '👍',
  angry: '😡',
  dizzy: '😵',
  tired: '😩',
  love: '😍',
  cry: '😢',
  wink: '😉',
  sleep: '😴',
  happy: '😃',
  rage: '🤬',
  hand: '👊',
  dog: '🐶',
  cat: '🐱',
  monkey: '🐵',
  laugh: '🤣',
  kiss: '😘',
  eyes: '😏',
  hearts: '💕',
  cool: '😎',
} as const
export type ReactionId = keyof typeof REACTION_EMOJI

export const REACTIONS = Object.keys(REACTION_EMOJI) as ReactionId[]
export const facePicture = (id: ReactionId): string => `/game/faces/${id}.webp`
export const faceAnimation = (id: ReactionId): string => `/game/faces/${id}.json`
export const isReaction = (id: string): id is ReactionId => Object.hasOwn(REACTION_EMOJI, id)

/** Everyone has these. They are never stored as bought. */
export const FREE_REACTIONS: readonly ReactionId[] = ['grin', 'good', 'angry']
/** The price of each other reaction, in coins. */
export const REACTION_PRICE = 60

interface ReactionsState {
  /** The reactions that were bought. */
  owned: ReactionId[]
  has: (id: ReactionId) => boolean
  /** Buys at once. Returns false without a change if there aren't enough coins. */
  buy: (id: ReactionId) => boolean
  /** The server's list replaces the local one. */
  hydrate: (owned: readonly string[]) => void
}

export const useReactionsStore = create<ReactionsState>()(
  persisted(
    (set, get) => ({
      owned: [],
      has: (id) => FREE_REACTIONS.includes(id) || get().owned.includes(id),
      buy: (id) => {
        if (get().has(id)) return true
        if (!isReaction(id)) return false
        const purchase = gameItemPurchase('reaction', id, (change) => get().hydrate(change(get().owned)))
        return useWalletStore.getState().buyAtOnce({ price: REACTION_PRICE, currency: 'coin', ...purchase })
      },
      hydrate: (owned) => set({ owned: owned.filter(isReaction) }),
    }),
    { name: 'kv.reactions', scope: 'user', version: 1, read: fields({ owned: array(oneOf(REACTIONS)) }) },
  ),
)

/** The reactions that the user can send, in the order of the catalogue. */
export function useOwnedReactions(): ReactionId[] {
  const owned = useReactionsStore((state) => state.owned)
  return REACTIONS.filter((id) => FREE_REACTIONS.includes(id) || owned.includes(id))
}

/** The label of a reaction for screen readers. */
export function useReactionLabel(id: ReactionId): string {
  const t = useT()
  return t('quiz.react', { name: t(`quiz.react.${id}`) })
}
