import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import type { Bilingual } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { ApiError } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { type Failure, failureOf, mayHaveSucceeded } from '#/core/net/request/failure'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { hasSession, useTokenStore } from '#/core/session/tokens'
import { perUserMemory, resetPerUser } from '#/core/storage/persistedStore'
import { type Fields, fieldsOf, mapOf, numberOf, readList, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { MINUTE } from '#/lib/time'
import { startOverlayActivity, whenFree } from '#/ui/navigation/interruptions/whenFree'
import { requestPayment } from '../walletStore'

const STATES = ['new', 'running', 'landed', 'used', 'expired'] as const
const SEGMENTS = ['ending', 'active', 'new', 'manual'] as const
const KINDS = ['code', 'coin', 'gem', 'goldDays'] as const

export interface RewardPrize {
  kind: (typeof KINDS)[number]
  /** Coins, gems or days. For a code: the maximum discount, in toman. */
  amount: number
  note: Bilingual | null
}

/** A number or a text, depending on the server. */
type CardId = number | string

/** A prize below a foil that the user scratches off. */
export interface RewardCard {
  id: CardId
  /** `running`: its code can be used; `landed`: its prize is in the wallet. */
  state: (typeof STATES)[number]
  seen: boolean
  expiresAt: number
  /** When the active code expires. */
  endsAt: number | null
  /** Why the user got the card. */
  segment: (typeof SEGMENTS)[number]
  /** How many minutes a code is valid after the card was opened. */
  minutes: number
  code: string | null
  prize: RewardPrize
}

function readPrize(value: unknown): RewardPrize | null {
  const prize = fieldsOf(value)
  const kind = KINDS.find((known) => known === prize.kind)
  if (!kind) return null
  const [fa, en] = [textOf(fieldsOf(prize.note).fa), textOf(fieldsOf(prize.note).en)]
  const off = Object.values(mapOf(prize.off, numberOf))
  return {
    kind,
    amount: kind === 'code' ? Math.max(0, ...off) : (numberOf(prize.amount) ?? 0),
    note: fa || en ? { fa: fa ?? en!, en: en ?? fa! } : null,
  }
}

/** Returns null if this version of the app can't show the card. */
export function parseRewardCard(value: unknown): RewardCard | null {
  const card: Fields = fieldsOf(value)
  const id = numberOf(card.id) ?? textOf(card.id)
  const state = STATES.find((known) => known === card.state)
  const prize = readPrize(card.prize)
  if (id === null || !state || !prize) return null
  return {
    id,
    state,
    prize,
    seen: card.seen === true,
    expiresAt: numberOf(card.expires_at) ?? Number.POSITIVE_INFINITY,
    endsAt: numberOf(card.ends_at),
    segment: SEGMENTS.find((known) => known === card.segment) ?? 'manual',
    minutes: numberOf(card.minutes) ?? 0,
    code: textOf(card.code),
  }
}

interface RewardCardsState {
  /** In the server's order. */
  cards: RewardCard[]
  /** The card that is shown. */
  open: CardId | null
  show: (id: CardId) => void
  hide: () => void
}

export const useRewardCardsStore = create<RewardCardsState>()((set) => ({
  cards: [],
  open: null,
  show: (open) => set({ open }),
  hide: () => set({ open: null }),
}))
resetPerUser(useRewardCardsStore)

const { getState: get, setState: set } = useRewardCardsStore

const FRESH_MS = MINUTE
const memory = perUserMemory(() => ({ loadedAt: 0 }))
/** The user has requested their cards and hasn't closed the best one yet. */
let isRequested = false
/** Ends the pause of other interruptions, which lasts as long. */
let resumeInterruptions: (() => void) | null = null
function endCardRequest(): void {
  isRequested = false
  resumeInterruptions?.()
  resumeInterruptions = null
}
useRewardCardsStore.subscribe(({ open }, before) => {
  if (open === null && before.open !== null) endCardRequest()
})
useTokenStore.subscribe(({ has }, before) => {
  if (before.has && !has) endCardRequest()
})

/** Marks a card as seen, so that it doesn't open by itself again, even if the server learns that late. */
const seen = queuedWrite<{ id: CardId }>('reward.seen', {
  changes: ['wallet'],
  dedupeKey: ({ id }) => id,
  call: ({ id }) => ({ path: `/me/rewards/${id}/seen` }),
  onRefused: null,
})

function showBest(): void {
  const best = isRequested && bestRewardCard(get().cards)
  if (best) get().show(best.id)
}

async function load(): Promise<boolean> {
  if (!hasSession()) return true
  let isRead = true
  try {
    const response = await apiRequest('/me/rewards', { reads: ['wallet'] })
    const cards = readList(fieldsOf(response).data, parseRewardCard)
    const seenIds = seen.pending().map(({ data }) => data.id)
    set(({ open }) => ({
      cards: cards.map((card) => (seenIds.includes(card.id) ? { ...card, seen: true } : card)),
      open: cards.some(({ id }) => id === open) ? open : null,
    }))
    memory().loadedAt = serverNow()
  } catch (error) {
    rethrowBug(error)
    // The known cards stay.
    isRead = false
  }
  if (!isRequested || get().open !== null) return isRead
  // The user may be playing or writing by now.
  if (bestRewardCard(get().cards)) whenFree('opened', showBest)
  else endCardRequest()
  return isRead
}

/** Loads the cards, at most once a minute unless forced. Returns false if there was no response. */
export const loadRewardCards = async (force = false): Promise<boolean> => (!force && elapsedSince(memory().loadedAt) < FRESH_MS) || read()
const read = dedupe(load)

/** Updates a card in its place, or adds a new one at the top. */
export const putRewardCard = (card: RewardCard): void =>
  set(({ cards }) => ({
    cards: cards.some(({ id }) => id === card.id) ? cards.map((other) => (other.id === card.id ? card : other)) : [card, ...cards],
  }))

export function markRewardCardSeen(id: CardId): void {
  const card = get().cards.find((known) => known.id === id)
  if (!card || card.seen) return
  putRewardCard({ ...card, seen: true })
  void seen.enqueue({ id })
}

const REFUSALS = ['card_expired', 'card_not_found'] as const
/** `unsure`: there was no response, so the card may be open. */
type ScratchOutcome = { ok: true; card: RewardCard } | { ok: false; why: (typeof REFUSALS)[number] | 'unsure' | Failure }

/**
 * Opens a card: the prize goes to the wallet, or the code becomes active. The server does this only once, even if the request is repeated.
 */
export async function scratchRewardCard(id: CardId): Promise<ScratchOutcome> {
  try {
    const parseCard = (response: unknown) => parseRewardCard(fieldsOf(response).data)
    const call = {
      method: 'POST',
      changes: ['wallet'],
      idempotencyKey: `reward-scratch-${id}`,
      once: true,
      isValidResponse: (response: unknown) => !!parseCard(response),
    } as const
    const card = parseCard(await requestPayment(`/me/rewards/${id}/scratch`, call))!
    putRewardCard(card)
    return { ok: true, card }
  } catch (error) {
    rethrowBug(error)
    const refusal = REFUSALS.find((code) => error instanceof ApiError && error.code === code)
    return { ok: false, why: refusal ?? (mayHaveSucceeded(error) ? 'unsure' : failureOf(error)) }
  }
}

const canOpen = ({ state, expiresAt }: RewardCard, now: number) => state === 'new' && expiresAt > now

/** Whether the card can still be opened, or its code still be used. */
export const isCardUseful = (card: RewardCard, now: number): boolean =>
  canOpen(card, now) || (card.state === 'running' && (card.endsAt ?? card.expiresAt) > now)

/** The card that opens by itself. */
export const firstNewRewardCard = (cards: readonly RewardCard[], now = serverNow()): RewardCard | null =>
  cards.find((card) => canOpen(card, now) && !card.seen) ?? null

/** The card to show if the user asks for their cards. */
export const bestRewardCard = (cards: readonly RewardCard[], now = serverNow()): RewardCard | null =>
  cards.find((card) => canOpen(card, now) || card.state === 'running' || card.state === 'landed') ?? cards[0] ?? null

/** Opens the best card once the cards have loaded. A user who follows a link may not be signed in yet. */
export function openRewardCards(): void {
  isRequested = true
  if (hasSession()) resumeInterruptions ??= startOverlayActivity('wait')
  void loadRewardCards(true)
}
