import type { DeckPages } from './aroundDeck'

interface DeckFacts extends Pick<DeckPages, 'people' | 'ready' | 'failed' | 'hasMore' | 'empty'> {
  /** The people come from the server. Without an account, samples are shown. */
  live: boolean
  /** Whether there is a next person, and whether a decision about them costs a card. */
  next: 'none' | 'free' | 'costs'
  /** The user has no cards left to spend. */
  out: boolean
}

interface DeckStatus {
  /**
   * What to show instead of the cards. `dealing`: people are loading, or the request has failed. `out`: nobody is left, or the user has no
   * card for the next person.
   */
  instead: 'dealing' | 'out' | null
  /** Why there are no cards: `quota`, or the server's reason. */
  reason: string
  /** The server may have more people than the dealt ones. */
  mayCome: boolean
}

export function deckStatus({ live, people, ready, failed, hasMore, empty, next, out }: DeckFacts): DeckStatus {
  const isEmpty = next === 'none'
  const isComing = failed || (hasMore && !empty && people.length > 0)
  const mayCome = live && (isComing || empty?.reason === 'quota')
  const lacksCards = out && (isEmpty ? mayCome : next === 'costs')
  const isDealing = live ? !ready || (isEmpty && isComing) : isEmpty
  return {
    instead: lacksCards && (ready || !live) ? 'out' : isDealing ? 'dealing' : isEmpty ? 'out' : null,
    reason: lacksCards ? 'quota' : (empty?.reason ?? 'none'),
    mayCome,
  }
}
