import { createStore } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { serverNow } from '#/core/net/serverClock'
import type { Person } from '#/people/person'
import { logActivity } from '#/posts/activityLog'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { cardsLeft } from '#/rewards/cardsLeft'
import { useWalletStore } from '#/rewards/walletStore'
import { getLocale } from '#/ui/i18n/locale'
import { pick } from '#/ui/i18n/translate'
import { playSfx } from '#/ui/sound/sfx'
import { onLikeRefused, useLikesStore } from '../likesStore'
import { recordPass, unpass } from '../passesStore'
import { usePendingActionStore } from '../pendingActionStore'
import type { Decision } from './cardGesture'

/** How long the next card takes to come up, in ms. */
export const NEXT_MS = 220
export const BACK_MS = 180
/** What a decision brings with it is done once the card is on its way, one thing a frame: it holds up none of its flight. */
const STEP_MS = 32

interface Spent {
  person: Person
  decision: Decision
}

interface DeckPlay {
  /** Which card of the deal is on top. */
  cursor: number
  /** How the card on top was decided before it was taken back. */
  back: Decision | null
  /** No card may be decided. It shows when the last one has left. */
  out: boolean
  /** Another one begins with fresh cards: the old one was left while a card flew. */
  round: number
}

const isOut = () => cardsLeft(useWalletStore.getState()) <= 0

export interface DeckStage {
  /** The cards change, in so many ms. */
  onSwap: (ms: number) => void
  /** The server didn't take a like, whose card was given back, or wouldn't give a pass back. */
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
    () => isNew && logActivity({ kind: 'profile.like', subject: pick(name, getLocale()), photo: photos[0], route: `/u/${id}` }),
    () => unpass(id),
  ]
}

const passSteps = ({ id, name, age, photos, fallback }: Person): Step[] => [
  () => recordPass({ id, name, age, photo: photos[0], fallback, at: serverNow() }),
]

/** Which card is on top, what is decided about it, and the way back. */
export function createDeckPlay({ onSwap, onRefused }: DeckStage) {
  const store = createStore<DeckPlay>(() => ({ cursor: 0, back: null, out: isOut(), round: 0 }))
  /** One for each card before the cursor. */
  let spent: Spent[] = []
  /** Decisions whose card is still paid for, until the server has refused them. */
  const paid = new Map<number, Person>()
  /** While cards change, nothing else is decided: two quick strokes spend one card. */
  let swap: ReturnType<typeof setTimeout> | undefined
  /** What is still to be done about the last decision. */
  let due: Step[] = []
  let stepping: ReturnType<typeof setTimeout> | undefined

  function step(): void {
    due.shift()?.()
    stepping = due.length ? setTimeout(step, STEP_MS) : undefined
  }
  function finish(): void {
    clearTimeout(stepping)
    for (const run of due.splice(0)) run()
  }

  function move(by: 1 | -1, ms: number, back: Decision | null): void {
    onSwap(ms)
    swap = setTimeout(() => {
      finish()
      swap = undefined
      store.setState(({ cursor }) => ({ cursor: Math.max(0, cursor + by), back, out: isOut() }))
    }, ms)
  }

  /** The card that came back leaves again, unless the person has decided anew or other cards were dealt. */
  function putBack(undone: Spent, pile: Spent[], before: number): void {
    if (swap !== undefined) {
      setTimeout(() => putBack(undone, pile, before), BACK_MS)
      return
    }
    if (spent !== pile || spent.length !== before) return
    move(1, NEXT_MS, null)
    useWalletStore.getState().spendCard()
    spent.push(undone)
    onRefused('undo', undone.person)
  }

  return {
    store,
    isBusy: () => swap !== undefined,

    /** Spends the card on top. False: another one is still leaving. */
    decide(person: Person, decision: Decision): boolean {
      if (swap !== undefined) return false
      move(1, NEXT_MS, null)
      const { action, takeAction } = usePendingActionStore.getState()
      if (action?.personId === person.id) takeAction()
      spent.push({ person, decision })
      due = [() => useWalletStore.getState().spendCard()]
      if (decision !== 'gift') {
        if (decision === 'like') paid.set(person.id, person)
        const feel = decision === 'like' ? 'match' : 'swipe'
        haptic(feel)
        due = [() => playSfx(feel), ...due, ...(decision === 'like' ? likeSteps(person) : passSteps(person))]
      }
      stepping = setTimeout(step, STEP_MS)
      return true
    },

    /** Who was decided on, in order. */
    spent: (): number[] => spent.map(({ person }) => person.id),

    /** Takes the last card back. A like stays sent, and a gift given. */
    undo(): boolean {
      if (swap !== undefined) return false
      const last = spent.pop()
      if (!last) return false
      move(-1, BACK_MS, last.decision)
      useWalletStore.getState().refundCard()
      paid.delete(last.person.id)
      const pile = spent
      const left = pile.length
      if (last.decision === 'pass') void unpass(last.person.id).then((taken) => taken || putBack(last, pile, left))
      haptic('select')
      return true
    },

    restart(): void {
      finish()
      const flew = swap !== undefined
      clearTimeout(swap)
      swap = undefined
      spent = []
      store.setState(({ round }) => ({ cursor: 0, back: null, out: isOut(), round: flew ? round + 1 : round }))
    },

    /** Follows the wallet, and gives the card back for a like that the server refuses. Gives what ends it. */
    watch(): () => void {
      // Whoever leaves the app at once has decided all the same.
      const leave = () => document.hidden && finish()
      if (typeof document !== 'undefined') document.addEventListener('visibilitychange', leave)
      const ends = [
        () => typeof document !== 'undefined' && document.removeEventListener('visibilitychange', leave),
        useWalletStore.subscribe(() => {
          if (swap === undefined && isOut() !== store.getState().out) store.setState({ out: isOut() })
        }),
        onLikeRefused((id) => {
          const person = paid.get(id)
          if (!paid.delete(id) || !person) return
          useWalletStore.getState().refundCard()
          onRefused('like', person)
        }),
      ]
      return () => {
        for (const end of ends) end()
      }
    },
  }
}

export type DeckGame = ReturnType<typeof createDeckPlay>
