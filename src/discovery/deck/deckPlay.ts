import { createStore } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { playSfx } from '#/core/sound/sfx'
import { onBackground } from '#/lib/foreground'
import { logActivity } from '#/people/activityLog'
import { useBlocksStore } from '#/people/blocksStore'
import { likeWrites, onLikeRefused, useLikesStore } from '#/people/likesStore'
import { passWrites, recordPass, unpass, usePassesStore } from '#/people/passesStore'
import type { Person } from '#/people/person'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { cardsLeft } from '#/rewards/cardsLeft'
import { useWalletStore } from '#/rewards/walletStore'
import { usePendingActionStore } from '../pendingActionStore'
import type { Decision } from './cardGesture'
import type { DeckCard, PersonCard } from './dealDeck'
import { addDecision, decidedIds, FRESH_PILE, type Pile, removePeople, undoLastDecision } from './pile'
import { queueProfileView } from './profileViewBeacon'

/** How long the next card takes to come up, in ms. */
export const NEXT_MS = 220
const BACK_MS = 180
/**
 * Pause between a decision's side effects, in ms. They run one by one after the card has started to leave, so that they don't interrupt its
 * animation.
 */
const STEP_MS = 32

interface DeckPlay extends Pile {
  /** The decision that was undone for the top card. */
  back: Decision | null
  /** The user has no cards left to spend. Set once the last one has left. */
  out: boolean
  /** Changes when new cards were dealt while a card was flying, so that the pile is mounted anew. */
  round: number
  /** Ads and the user's own card that they have swiped away. They don't return in this run. */
  dismissed: readonly DeckCard['kind'][]
}

const isOutOfCards = () => cardsLeft(useWalletStore.getState()) <= 0

/** The user's earlier decision about a person. The server counts each person's card only once. */
export function earlierDecision(id: number): Decision | null {
  if (useLikesStore.getState().ids.includes(id)) return 'like'
  return usePassesStore.getState().people.some((pass) => pass.id === id) ? 'pass' : null
}

export interface DeckStage {
  /** The top card changes within this time in ms. */
  onSwap: (ms: number) => void
  /** The server has refused a like, whose card was refunded, or the undo of a pass. */
  onRefused: (what: 'like' | 'undo', person: Person) => void
}

type Step = () => unknown

function likeSteps({ id, name, photos }: Person): Step[] {
  let isNew = false
  return [
    () => {
      isNew = useLikesStore.getState().like(id, 'around')
    },
    () => isNew && useBadgeStore.getState().bump('like.sent'),
    () => isNew && logActivity({ kind: 'profile.like', subject: name, photo: photos[0], who: id, route: `/u/${id}` }),
  ]
}

const passSteps = ({ id, name, age, photos, fallback }: Person): Step[] => [
  () => recordPass({ id, name, age, photo: photos[0], fallback, at: serverNow() }),
  // The user may have liked this person before, for example in their profile.
  () => useLikesStore.getState().ids.includes(id) && useLikesStore.getState().unlike(id),
]

/** Manages the decisions on the cards, and undo. */
export function createDeckPlay({ onSwap, onRefused }: DeckStage) {
  const store = createStore<DeckPlay>(() => ({ ...FRESH_PILE, back: null, out: isOutOfCards(), round: 0, dismissed: [] }))
  /** The state after the current animation. */
  let pile = FRESH_PILE
  /** People whose like has spent a card, which is refunded if the server refuses the like. */
  const paid = new Map<number, Person>()
  /** Set while the cards change. Decisions are ignored then, so that two quick swipes spend one card. */
  let swap: ReturnType<typeof setTimeout> | undefined
  /** Side effects of the last decision that haven't run yet. */
  let due: Step[] = []
  let stepping: ReturnType<typeof setTimeout> | undefined

  function runNextEffect(): void {
    due.shift()?.()
    stepping = due.length ? setTimeout(runNextEffect, STEP_MS) : undefined
  }
  function runAllEffects(): void {
    clearTimeout(stepping)
    for (const run of due.splice(0)) run()
  }

  function swapPile(to: Pile, ms: number, back: Decision | null): void {
    pile = to
    onSwap(ms)
    swap = setTimeout(() => {
      runAllEffects()
      swap = undefined
      store.setState({ ...pile, back, out: isOutOfCards() })
    }, ms)
  }
  function removeHiddenPeople(): void {
    const { ids, muted } = useBlocksStore.getState()
    const left = removePeople(pile, [...ids, ...muted])
    if (left === pile) return
    pile = left
    if (swap === undefined) store.setState(pile)
  }

  /**
   * Removes the cards of people who were liked elsewhere, such as on their profile, also those that an undo could return. Swiping one away
   * would take the like back.
   */
  function removeLikedPeople(liked: readonly number[]): void {
    // Likes given or restored by the cards themselves are no news.
    const isKnown = (id: number) =>
      pile.decided.some(({ card, decision, earlier }) => card.person.id === id && (decision === 'like' || earlier === 'like'))
    const gone = liked.filter((id) => !isKnown(id))
    if (!gone.length) return
    const left = removePeople(pile, gone)
    pile = { ...left, gone: [...new Set([...left.gone, ...gone])] }
    if (swap === undefined) store.setState(pile)
  }

  /** Removes a card again after a refused undo, unless the user has decided on it since or new cards were dealt. */
  function removeReturnedCard(card: PersonCard): void {
    if (swap !== undefined) {
      setTimeout(() => removeReturnedCard(card), BACK_MS)
      return
    }
    if (!pile.returned.includes(card)) return
    swapPile(addDecision(pile, card, 'pass', null), NEXT_MS, null)
    useWalletStore.getState().spendCard()
    onRefused('undo', card.person)
  }

  /**
   * New cards were dealt. Cards that were taken back stay if the query was the same, or if the server still leaves these people out. `gone`:
   * people whose cards aren't shown.
   */
  function restartDeal({ isSameQuery = false, gone = [] }: { isSameQuery?: boolean; gone?: readonly number[] } = {}): void {
    runAllEffects()
    const flew = swap !== undefined
    clearTimeout(swap)
    swap = undefined
    const leftOut = [...passWrites.pending().filter(({ data }) => !data.passed), ...likeWrites.pending().filter(({ data }) => !data.liked)]
    pile = {
      ...FRESH_PILE,
      gone,
      returned: pile.returned.filter(({ person }) => isSameQuery || leftOut.some(({ data }) => data.id === person.id)),
    }
    store.setState(({ round }) => ({ ...pile, back: null, out: isOutOfCards(), round: flew ? round + 1 : round }))
  }

  return {
    store,
    isBusy: () => swap !== undefined,

    /** Spends a card, unless the user has decided about this person before. Returns false if another card is still leaving. */
    decide(card: PersonCard, decision: Decision): boolean {
      if (swap !== undefined) return false
      const { person } = card
      // The profile also counts as viewed if the user decides quickly.
      queueProfileView(person.id)
      const earlier = earlierDecision(person.id)
      swapPile(addDecision(pile, card, decision, earlier), NEXT_MS, null)
      const { action, takeAction } = usePendingActionStore.getState()
      if (action?.personId === person.id) takeAction()
      due = earlier ? [] : [() => useWalletStore.getState().spendCard()]
      if (decision !== 'gift') {
        if (decision === 'like' && !earlier) paid.set(person.id, person)
        const feel = decision === 'like' ? 'match' : 'swipe'
        haptic(feel)
        due = [() => playSfx(feel), ...due, ...(decision === 'like' ? likeSteps(person) : passSteps(person))]
      }
      stepping = setTimeout(runNextEffect, STEP_MS)
      return true
    },

    dismiss: (kind: DeckCard['kind']): void => store.setState(({ dismissed }) => ({ dismissed: [...dismissed, kind] })),

    decidedPeople: (): number[] => decidedIds(pile),

    /** Returns the last card, and takes back its like or pass. A gift stays given. */
    undo(): boolean {
      const last = pile.decided.at(-1)
      if (swap !== undefined || !last) return false
      const { card, decision, earlier } = last
      const { id } = card.person
      // Before the card returns, because it would leave again.
      if (decision === 'pass' && earlier === 'like') useLikesStore.getState().like(id)
      swapPile(undoLastDecision(pile), BACK_MS, decision)
      if (!earlier) useWalletStore.getState().refundCard()
      paid.delete(id)
      if (decision === 'like' && earlier === 'pass') for (const step of passSteps(card.person)) step()
      if (decision === 'like' && !earlier) useLikesStore.getState().unlike(id)
      if (decision === 'pass' && !earlier) void unpass(id).then((taken) => taken || removeReturnedCard(card))
      haptic('select')
      return true
    },

    restartDeal,
    /** Shows the cards of this deal from the start, without the people whom the user has liked. */
    replayDeal: () => restartDeal({ gone: decidedIds(pile).filter((id) => earlierDecision(id) === 'like') }),

    /** Listens to the wallet, the blocks and the likes, and refunds the card when the server refuses a like. Returns a function that stops this. */
    startListening(): () => void {
      const cleanups = [
        // Runs pending side effects at once when the user leaves the app.
        onBackground(runAllEffects),
        useWalletStore.subscribe(() => {
          if (swap === undefined && isOutOfCards() !== store.getState().out) store.setState({ out: isOutOfCards() })
        }),
        useBlocksStore.subscribe(removeHiddenPeople),
        // New likes are added at the end.
        useLikesStore.subscribe(({ ids }, before) => removeLikedPeople(ids.slice(before.ids.length))),
        onLikeRefused((id) => {
          const person = paid.get(id)
          if (!paid.delete(id) || !person) return false
          useWalletStore.getState().refundCard()
          onRefused('like', person)
          return true
        }),
      ]
      return () => {
        for (const end of cleanups) end()
      }
    },
  }
}

export type DeckGame = ReturnType<typeof createDeckPlay>
