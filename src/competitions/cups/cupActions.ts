import { checkSanction } from '#/core/access/sanctionSheet'
import { serverNow } from '#/core/clock/serverClock'
import { nativePlugin } from '#/core/device/nativeShell'
import {
  type CupFlag,
  cupStatus,
  entryFlags,
  HOLD_AFTER_FLAGS,
  isFast,
  ludoMatchPoints,
  matchPoints,
  prizeFor,
  questionPoints,
  rankStandings,
} from '#/core/rules/cups'
import { QUESTION_MS } from '#/core/rules/quizTiming'
import { hasSession } from '#/core/session/tokens'
import { useLedgerStore } from '#/rewards/wallet/ledgerStore'
import { showShortage } from '#/rewards/wallet/storeSheet'
import { useWalletStore } from '#/rewards/walletStore'
import { createTicket, newTapKey } from '#/safety/support/ticketsApi'
import { appealCup, type EnterOutcome, enterCup } from '../competitionApi'
import type { Cup, CupEntry, CupMatch } from './cup'
import { cupBoard } from './cupBoard'
import { cupById } from './cupSchedule'
import { useCupStore } from './cupStore'

/** Enters a cup. The server charges the price; for signed-out users, the phone does. `note` describes it in the wallet's history. */
export async function joinCup(cup: Cup, note: string): Promise<EnterOutcome> {
  if (useCupStore.getState().entries[cup.id]) return { ok: true }
  if (cupStatus(cup, serverNow()) !== 'open') return { ok: false, why: 'closed' }
  // The sheet says why.
  if (checkSanction('game')) return { ok: false, why: 'left' }
  if (hasSession()) return enterCup(cup.id)
  if (!useWalletStore.getState().spendCoins(cup.entryCoins)) {
    showShortage({ price: cup.entryCoins, currency: 'coin' })
    return { ok: false, why: 'short' }
  }
  useLedgerStore.getState().add({ kind: 'game', amount: -cup.entryCoins, currency: 'coin', note })
  useCupStore.getState().put({ cupId: cup.id, joinedAt: serverNow(), matches: [], state: 'active' })
  return { ok: true }
}

/** The result of a match. Lists have one element per question. */
type CupGameResult =
  | { game: 'quiz'; correct: readonly boolean[]; ms: readonly number[]; away: readonly boolean[]; won: boolean }
  | { game: 'ludo'; place: number; seats: number; pawnsHome: number; away: boolean }

function scoreGame(result: CupGameResult): Omit<CupMatch, 'id' | 'at'> {
  const flags: CupFlag[] = useCupStore.getState().virtual ? ['device'] : []
  if (result.game === 'ludo') {
    const { place, seats, pawnsHome, away } = result
    if (away) flags.push('away')
    return { won: place === 1, points: ludoMatchPoints(place, seats, pawnsHome), flags, place, seats, pawnsHome }
  }
  const { correct, ms, away, won } = result
  if (away.includes(true)) flags.push('away')
  if (isFast(ms, correct)) flags.push('fast')
  const answers = correct.map((right, k) => questionPoints(right, ms[k] ?? QUESTION_MS, QUESTION_MS, away[k] ?? false))
  return { won, points: matchPoints(answers, won), flags, correct: correct.filter(Boolean).length }
}

let recorded = 0

/**
 * Counts a finished match for a cup that exists only on the phone. Null if it doesn't count; for signed-in users, the server counts the
 * matches.
 */
export function recordCupGame(cupId: string, result: CupGameResult): CupMatch | null {
  const entry = useCupStore.getState().entries[cupId]
  const cup = cupById(cupId)
  if (hasSession() || !cup || entry?.state !== 'active' || entry.matches.length >= cup.maxMatches) return null
  if ((cup.game === 'quiz') !== (result.game === 'quiz')) return null
  const at = serverNow()
  const match = { id: `${cupId}-${at.toString(36)}-${++recorded}`, at, ...scoreGame(result) }
  useCupStore.getState().put({ ...entry, matches: [...entry.matches, match] })
  return match
}

/** Updates an entry to the cup's current state. */
function settleEntry(entry: CupEntry, cup: Cup, now: number): CupEntry {
  const status = cupStatus(cup, now)
  if (entry.state === 'active' && status === 'judging') return { ...entry, state: 'judging' }
  if ((entry.state !== 'active' && entry.state !== 'judging') || status !== 'done') return entry
  const board = rankStandings(cupBoard(cup, cup.endsAt, entry))
  // Who hasn't played gets no prize, however few others there are.
  const rank = entry.matches.length ? board.findIndex(({ userId }) => userId === -1) + 1 : 0
  const prize = prizeFor(cup, rank)
  const { virtual } = useCupStore.getState()
  if (!prize) return { ...entry, state: 'closed', rank, prize }
  if (virtual || entryFlags(entry) >= HOLD_AFTER_FLAGS)
    return { ...entry, state: 'held', rank, prize, holdReason: virtual ? 'device' : 'fast' }
  return { ...entry, state: 'paid', rank, prize }
}

/** Finishes the cups that exist only on the phone, and pays their prizes. */
export function settleLocalCups(now: number): void {
  if (hasSession()) return
  const { entries } = useCupStore.getState()
  const changed = Object.values(entries).flatMap((entry) => {
    const cup = cupById(entry.cupId, now)
    const next = cup ? settleEntry(entry, cup, now) : entry
    return next === entry ? [] : [next]
  })
  if (!changed.length) return
  // Saved first, so that no prize is paid twice, whatever happens next.
  useCupStore.setState({ entries: { ...entries, ...Object.fromEntries(changed.map((entry) => [entry.cupId, entry])) } })
  for (const { state, prize = 0 } of changed) {
    if (state !== 'paid') continue
    useWalletStore.getState().addDiamonds(prize)
    useLedgerStore.getState().add({ kind: 'cup_prize', amount: prize, currency: 'gem' })
  }
}

/** Asks for a review of a held prize, once per cup. False: it didn't arrive and may be sent again. */
export async function appealCupPrize(cupId: string, subject: string, body: string): Promise<boolean> {
  if (useCupStore.getState().appealed[cupId]) return true
  const saveAppeal = (ticket: number | 'server') => useCupStore.setState(({ appealed }) => ({ appealed: { ...appealed, [cupId]: ticket } }))
  if (hasSession()) {
    const arrived = await appealCup(cupId, body)
    if (arrived) saveAppeal('server')
    return arrived
  }
  const filed = await createTicket({ category: 'other', subject, body }, newTapKey())
  // Without an account, the ticket waits for one.
  const isFiled = filed.ok || filed.why === 'waiting'
  if (isFiled) saveAppeal(filed.ok ? filed.ticket.id : 'server')
  return isFiled
}

/** Prizes won on an emulator are reviewed. */
export async function probeDevice(): Promise<void> {
  const device = nativePlugin<{ getInfo: () => Promise<{ isVirtual?: boolean }> }>('Device')
  const info = await device?.getInfo().catch(() => null)
  if (info?.isVirtual) useCupStore.setState({ virtual: true })
}
