import { recordCupGame } from '#/competitions/cups/cupActions'
import { recordGame } from '#/competitions/recordGame'
import { serverNow } from '#/core/clock/serverClock'
import { hasSession } from '#/core/session/tokens'
import type { MatchResult } from '#/games/platform/match/gameMatch'
import { xpBeforeMatch } from '#/games/platform/match/matchPrize'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { grantRewards } from '#/rewards/grantRewards'
import { useProgressStore } from '#/rewards/level/progressStore'
import { useLudoMatchStore } from '../bot/ludoMatchStore'
import type { LudoMatchPlayer } from '../online/ludoCalls'
import { ludoEndCoins, ludoEndXp } from '../rules/ludoSeats'
import type { LudoState } from '../rules/ludoState'
import { pawnsHome } from './ludoTable'
import type { LudoPlayer } from './useLudoPlayers'

/** The places, as in the keys of their texts: `ludo.end.p1`. */
export const LUDO_PLACES = ['p1', 'p2', 'p3', 'p4'] as const

/** A player's result. */
export interface LudoStanding {
  seat: number
  captures: number
  home: number
  /** Number of pawns per player. */
  pawns: number
}

export interface LudoEnd {
  /** From first to last place. */
  standings: readonly LudoStanding[]
  coins: number
  xpBefore: number | null
  xp: number
  /** The match doesn't count, so nobody has won. */
  void?: boolean
}

/** From first to last place. Players who haven't finished follow in seat order. */
export function ludoStandings(game: LudoState, kills: readonly number[], order: readonly number[] = game.ranking): LudoStanding[] {
  const seats = [...order, ...game.seats.filter((seat) => !order.includes(seat))]
  return seats.map((seat) => ({ seat, captures: kills[seat] ?? 0, home: pawnsHome(game, seat), pawns: game.cfg.pawns }))
}

/**
 * Players who have resigned come last, even if nobody had to finish after that, or if the built-in opponent has finished for them. Players
 * who left after finishing keep their place. They are recognised by their reward.
 */
export function placesIn({ ranking }: LudoState, players: readonly LudoMatchPlayer[], { players: paid }: MatchResult): number[] {
  const isPaid = (id: number | undefined) => paid.some(({ user_id, coins, xp }) => user_id === id && coins + xp > 0)
  const hasFinished = ({ seat, user }: LudoMatchPlayer) => ranking.includes(seat) && isPaid(user?.id)
  const gaveUp = players.filter((player) => player.state === 'forfeit' && !hasFinished(player)).map(({ seat }) => seat)
  const seats = [...new Set([...ranking, ...players.map(({ seat }) => seat)])]
  return [...seats.filter((seat) => !gaveUp.includes(seat)), ...seats.filter((seat) => gaveUp.includes(seat))]
}

interface Outcome {
  /** By seat number. */
  players: readonly LudoPlayer[]
  standings: readonly LudoStanding[]
  me: number
  coins: number
  xp: number
  /** Id of the match on the server. */
  match?: number
}

const gameOf = (seats: number) => (seats === 2 ? 'monch2' : 'monch')

/** Records a game and returns its result. The server has already paid users with an account. */
export function takeLudoPrize({ players, standings, me, coins, xp, match }: Outcome): LudoEnd {
  const place = standings.findIndex(({ seat }) => seat === me) + 1
  const xpBefore = match === undefined ? useProgressStore.getState().xp : xpBeforeMatch(match, xp)
  grantRewards([
    { kind: 'coin', amount: coins },
    { kind: 'xp', amount: xp },
  ])
  const opponent = standings.map(({ seat }) => seat).find((seat) => seat !== me) ?? me
  recordResult({ player: players[opponent]!, place, seats: standings.length, coins, xp, match })
  return { standings, coins, xpBefore, xp }
}

/** Adds the game to the history, with the best of the other players as the opponent. */
function recordResult({ player, place, seats, coins, xp, match }: RecordedGame): void {
  const { person, name, src = '', fallback = '' } = player
  const game = { game: gameOf(seats), at: serverNow(), outcome: place === 1 ? 'win' : 'lose', place, seats, coins, xp } as const
  recordGame({ ...game, opponent: person?.name ?? name, photo: src, fallback }, match)
}
interface RecordedGame extends Pick<Outcome, 'coins' | 'xp' | 'match'> {
  player: LudoPlayer
  place: number
  seats: number
}

interface BotGameEnd extends Pick<Outcome, 'players' | 'me' | 'match'> {
  game: LudoState
  kills: readonly number[]
  /** The user was in last place at some point. */
  wasLast: boolean
  cup: string | null
  /** The user has left the app during their turn. */
  away: boolean
}

/**
 * Ends a game against the built-in opponents. With an account it pays nothing, because the server manages the balances and doesn't know
 * these games.
 */
export function endBotGame({ game, kills, players, me, wasLast, cup, away }: BotGameEnd): LudoEnd {
  const standings = ludoStandings(game, kills)
  const seats = standings.length
  const place = standings.findIndex(({ seat }) => seat === me) + 1
  const won = place === 1
  useLudoMatchStore.getState().clear()
  const kind = `ludo${seats === 2 ? 2 : 4}`
  const metrics = ['ludo.play', `${kind}.play`]
  if (won) metrics.push('ludo.win', `${kind}.win`)
  if (won && wasLast) metrics.push('ludo.comeback', ...(seats === 4 ? ['ludo4.comeback'] : []))
  const pays = !hasSession()
  if (pays) for (const metric of metrics) useBadgeStore.getState().bump(metric)
  if (cup) recordCupGame(cup, { game: 'ludo', place, seats, pawnsHome: pawnsHome(game, me), away })
  return takeLudoPrize({ players, standings, me, coins: pays ? ludoEndCoins(seats, place) : 0, xp: pays ? ludoEndXp(place) : 0 })
}

/** A game that the user has resigned counts as a loss, in last place. */
export function surrenderLudo(
  { game, players, me, match }: Pick<BotGameEnd, 'game' | 'players' | 'me' | 'match'>,
  cup?: { id: string; away: boolean } | null,
): void {
  const seats = game.seats.length
  const opponent = game.seats.find((seat) => seat !== me) ?? me
  recordResult({ player: players[opponent]!, place: seats, seats, coins: 0, xp: 0, match })
  if (cup) recordCupGame(cup.id, { game: 'ludo', place: seats, seats, pawnsHome: 0, away: cup.away })
}
