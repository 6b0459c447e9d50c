import { create } from 'zustand'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { resetPerUser } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf } from '#/lib/readFields'

/** The event that the win sheet celebrates. Times are epoch milliseconds. */
export type WinRecord =
  | { kind: 'gift-gold'; days: number; until: number }
  | { kind: 'gift-coins'; coins: number }
  /** Gems were exchanged for coins. */
  | { kind: 'coins'; amount: number }
  /** The promotion of a post has started. `art` is the post's picture. */
  | { kind: 'promote'; hours: number; until: number; postId: number; art: string | null }

interface WinState {
  win: WinRecord | null
  show: (win: WinRecord) => void
  hide: () => void
}

export const useWinStore = create<WinState>()((set) => ({
  win: null,
  show: (win) => set({ win }),
  hide: () => set({ win: null }),
}))
resetPerUser(useWinStore)

const greetings = queuedWrite<null>('welcome.seen', {
  changes: ['account'],
  dedupeKey: () => 'gift',
  call: () => ({ path: '/me/welcome/seen' }),
  onRefused: null,
})
/** Notifies the server that the user has seen the welcome gift. */
export const noteWelcomeSeen = (): void => void greetings.enqueue(null)

/** Shows the gift that `/me` contains for a new user, unless something else is being celebrated. */
export function showWelcomeGift(gift: unknown): void {
  const { kind, amount, until } = fieldsOf(gift)
  const n = numberOf(amount)
  const end = numberOf(until)
  const { win, show } = useWinStore.getState()
  if (win || !n || greetings.pending().length) return
  if (kind === 'gold' && end) show({ kind: 'gift-gold', days: n, until: end })
  if (kind === 'coins') show({ kind: 'gift-coins', coins: n })
}
