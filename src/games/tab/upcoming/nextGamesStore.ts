import { create } from 'zustand'
import type { Bilingual } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { ApiError } from '#/core/net/request/apiErrors'
import { type Failure, failureOf } from '#/core/net/request/failure'
import { currentSessionId } from '#/core/session/tokens'
import { perUserMemory, resetPerUser } from '#/core/storage/persistedStore'
import { type Fields, fieldsOf, listOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { buy, type NotBought } from '#/rewards/buy'

/** The user who suggested a game. */
export interface Proposer {
  id: number
  name: string | null
  username: string | null
  avatar: string | null
}

/** An upcoming game that users can vote for and support with coins. */
export interface NextGame {
  id: number
  /** `next`: in development. `listed`: open for votes. `idea`: suggested by a user. */
  state: 'next' | 'listed' | 'idea' | 'done'
  title: Bilingual
  blurb: Bilingual
  body: Bilingual
  votes: number
  /** The coins from all users. */
  coins: number
  backers: number
  /** The lowest and highest number of players. */
  players: readonly [number, number]
  /** Suggested by a user, not by Kivora. */
  byPlayer: boolean
  /** Whether this is the user's own idea. */
  own: boolean
  /** The state of an idea's review. */
  review: 'pending' | 'rejected' | null
  /** Why an idea was rejected. */
  reason: string | null
  proposer: Proposer | null
  mine: { voted: boolean; coins: number }
  /** The name of its picture. `art` and `tint` are the icon and colour that replace a missing one. */
  slug: string | null
  art: string | null
  tint: string | null
}

interface NextGamesMeta {
  canPropose: boolean
  pledgeMin: number
  /** The amounts that users can send. */
  pledgeSteps: readonly number[]
}
export const DEFAULT_META: NextGamesMeta = { canPropose: true, pledgeMin: 20, pledgeSteps: [20, 50, 100, 250, 500] }

interface NextGames {
  rows: NextGame[]
  meta: NextGamesMeta | null
  /** The first request has finished, successfully or not. */
  loaded: boolean
  failed: boolean
  /** The running request: a vote or coins for the game with this id, or an idea. Only votes can run at the same time. */
  busy: number | 'propose' | null
  sync: () => Promise<boolean>
  /** Adds the user's vote, or withdraws it. Further taps on the same game are sent afterwards. */
  vote: (id: number) => Promise<'ok' | Failure>
  /** The reasons of `buy` are explained there. */
  pledge: (id: number, coins: number) => Promise<'ok' | NotBought['why']>
  /** `limit`: too many of the user's ideas are waiting for their review. */
  propose: (title: string, body: string) => Promise<'ok' | 'limit' | Failure>
}

const STATES = ['next', 'listed', 'done'] as const
const REVIEWS = ['pending', 'rejected'] as const

function readText(value: unknown): Bilingual {
  const text = fieldsOf(value)
  const fa = textOf(text.fa) ?? textOf(text.en) ?? ''
  return { fa, en: textOf(text.en) ?? fa }
}

function readProposer(value: unknown): Proposer | null {
  const { id, name, username, avatar } = fieldsOf(value)
  const known = numberOf(id)
  return known === null ? null : { id: known, name: textOf(name), username: textOf(username), avatar: textOf(avatar) }
}

function readNextGame(value: unknown): NextGame {
  const game = fieldsOf(value)
  const ownFields = fieldsOf(game.mine)
  const [fewest = 2, most = fewest] = optionalList<number>(game.players, 'number')
  return {
    id: numberOf(game.id) ?? 0,
    state: STATES.find((state) => state === game.state) ?? 'idea',
    title: readText(game.title),
    blurb: readText(game.blurb),
    body: readText(game.body),
    votes: numberOf(game.votes) ?? 0,
    coins: numberOf(game.coins) ?? 0,
    backers: numberOf(game.backers) ?? 0,
    players: [fewest, most],
    byPlayer: game.by_player === true,
    own: game.own === true,
    review: REVIEWS.find((review) => review === game.moderation_state) ?? null,
    reason: textOf(game.reject_reason),
    proposer: readProposer(game.proposer),
    mine: { voted: ownFields.voted === true, coins: numberOf(ownFields.coins) ?? 0 },
    slug: textOf(game.slug),
    art: textOf(game.art),
    tint: textOf(game.tint),
  }
}

function readMeta(value: unknown): NextGamesMeta {
  const { can_propose, pledge_min, pledge_steps } = fieldsOf(value)
  const steps = optionalList<number>(pledge_steps, 'number').filter((step) => step > 0)
  return {
    canPropose: can_propose !== false,
    pledgeMin: numberOf(pledge_min) ?? DEFAULT_META.pledgeMin,
    pledgeSteps: steps.length ? steps : DEFAULT_META.pledgeSteps,
  }
}

const withVoteTurned = ({ votes, mine, ...game }: NextGame): NextGame => ({
  ...game,
  votes: Math.max(0, votes + (mine.voted ? -1 : 1)),
  mine: { ...mine, voted: !mine.voted },
})

/** How many ideas of one user may wait for their review. */
const MAX_IDEAS = 3

/** The number of the latest request. */
let sendings = 0

/** The votes that are being sent, by game, with the user's latest choice. */
const votes = perUserMemory(() => new Map<NextGames['busy'], boolean>())

type Answer = { ok: true; reply: Fields } | { ok: false; code: string | null; why: Failure }
/** For a user who has signed out in the meantime, so that the response no longer matters. */
const SIGNED_OUT = { ok: false, code: null, why: 'account' } as const

const isValidResponse = (reply: unknown) => numberOf(fieldsOf(fieldsOf(reply).data).id) !== null

/** The name of coins that are being sent, for `useOperation`. */
export const pledgeOperation = (id: number, coins: number): string => `pledge ${id} ${coins}`

/** Shows that a request is running. */
async function whileBusy<Result>(busy: number | 'propose', send: () => Promise<Result>): Promise<Result> {
  const sending = ++sendings
  useNextGamesStore.setState({ busy })
  const result = await send()
  // Also for a user who has signed out and returned. By now, a newer request may be running.
  if (sending === sendings) useNextGamesStore.setState({ busy: null })
  return result
}

/** Sends one request. */
async function sendRequest(busy: number | 'propose', place: string, json: object, once?: true): Promise<Answer> {
  const sessionId = currentSessionId()
  const call = { method: 'POST', changes: ['games'], json, once, isValidResponse } as const
  const answer = await whileBusy(busy, () =>
    apiRequest(`/games/next/${place}`, call).then(
      (reply): Answer => ({ ok: true, reply: fieldsOf(reply) }),
      (error): Answer => ({ ok: false, code: error instanceof ApiError ? error.code : null, why: failureOf(error) }),
    ),
  )
  return sessionId === currentSessionId() ? answer : SIGNED_OUT
}

const replaceRow = (row: NextGame) =>
  useNextGamesStore.setState(({ rows }) => ({ rows: rows.map((game) => (game.id === row.id ? row : game)) }))

export const useNextGamesStore = create<NextGames>()((set, get) => ({
  rows: [],
  meta: null,
  loaded: false,
  failed: false,
  busy: null,

  sync: async () => {
    const sessionId = currentSessionId()
    const [before, { busy, rows: known }] = [sendings, get()]
    try {
      const { data, meta } = fieldsOf(await apiRequest('/games/next', { reads: ['games'] }))
      const rows = listOf<object>(data, 'object')
      if (!rows) throw new Error('the reply holds no list')
      if (sessionId !== currentSessionId()) return false
      // Requests sent in the meantime have already updated their own rows. On a slow connection, this list may be older.
      const isOld = busy !== null || votes().size > 0 || before !== sendings
      if (isOld && known.length) set({ failed: false })
      else set({ rows: rows.map(readNextGame), meta: readMeta(meta), loaded: true, failed: false })
      return true
    } catch (error) {
      rethrowBug(error)
      if (sessionId === currentSessionId()) set({ loaded: true, failed: true })
      return false
    }
  },

  vote: async (id) => {
    let known = get().rows.find((game) => game.id === id)
    const sent = votes()
    const isSending = sent.has(id)
    const { busy } = get()
    // Coins or an idea are being sent.
    if (!known || (busy !== null && !sent.has(busy))) return 'busy'
    replaceRow(withVoteTurned(known))
    sent.set(id, !known.mine.voted)
    if (isSending) return 'ok'
    for (let choice: boolean | undefined; choice !== sent.get(id); ) {
      choice = sent.get(id)
      const answer = await sendRequest(id, `${id}/vote`, {})
      if (!answer.ok) {
        const wanted = sent.get(id)
        sent.delete(id)
        if (answer === SIGNED_OUT) return answer.why
        replaceRow(known)
        // The vote may have counted although its response was lost.
        await get().sync()
        return get().rows.some((game) => game.id === id && game.mine.voted === wanted) ? 'ok' : answer.why
      }
      known = readNextGame(answer.reply.data)
    }
    sent.delete(id)
    replaceRow(known)
    return 'ok'
  },

  pledge: async (id, coins) => {
    if (get().busy !== null) return 'busy'
    const price = { price: coins, currency: 'coin' } as const
    const path = `/games/next/${id}/pledge`
    const bought = await whileBusy(id, () =>
      buy({ ...price, path, changes: ['games'], json: { coins }, isValidResponse, once: pledgeOperation(id, coins) }),
    )
    if (bought.ok) {
      replaceRow(readNextGame(bought.response.data))
      return 'ok'
    }
    // The coins may have been paid although there was no response.
    if (bought.why !== 'short' && bought.why !== 'left') void get().sync()
    return bought.why
  },

  propose: async (title, body) => {
    if (get().busy !== null) return 'busy'
    const answer = await sendRequest('propose', 'ideas', { title, body }, true)
    if (answer.ok) {
      const idea = readNextGame(answer.reply.data)
      set(({ rows: all, meta }) => {
        const rows = [...all.filter((game) => game.id !== idea.id), idea]
        const waiting = rows.filter(({ own, review }) => own && review === 'pending')
        return { rows, meta: meta && { ...meta, canPropose: waiting.length < MAX_IDEAS } }
      })
      return 'ok'
    }
    if (answer.code !== 'pending_limit') return answer.why
    set(({ meta }) => ({ meta: meta && { ...meta, canPropose: false } }))
    return 'limit'
  },
}))
resetPerUser(useNextGamesStore)

/** Sorted by how much users want the games. */
export const sortByDemand = (games: readonly NextGame[]): NextGame[] => [...games].sort((a, b) => b.coins - a.coins || b.votes - a.votes)

/** The games for the hub: those in development, then the most wanted ones. */
export const firstNextGames = (rows: readonly NextGame[]): NextGame[] =>
  [...rows.filter(({ state }) => state === 'next'), ...sortByDemand(rows.filter(({ state }) => state === 'listed'))].slice(0, 4)
