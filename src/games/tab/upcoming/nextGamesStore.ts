import { create } from 'zustand'
import { ApiError, apiRequest, type Deed, newDeed } from '#/core/net/apiClient'
import { currentVisit } from '#/core/net/tokens'
import { amongSamples } from '#/core/net/withoutAccount'
import { forgetWithOwner } from '#/lib/keptStore'
import { type Fields, fieldsOf, listOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { applyWalletDelta, syncWallet } from '#/rewards/walletStore'
import type { Bilingual } from '#/ui/i18n/locale'

/** Whose idea a game was. */
export interface Proposer {
  id: number
  name: string | null
  username: string | null
  avatar: string | null
}

/** A game that is still to come, on which people vote and into which they put coins. */
export interface NextGame {
  id: number
  /** `next`: it is being built; `listed`: it may be voted for; `idea`: somebody has suggested it. */
  state: 'next' | 'listed' | 'idea' | 'done'
  title: Bilingual
  blurb: Bilingual
  body: Bilingual
  votes: number
  /** What everybody has put into it. */
  coins: number
  backers: number
  /** The fewest and the most who can play it. */
  players: readonly [number, number]
  /** Somebody's idea, and not the house's. */
  byPlayer: boolean
  /** The person's own idea. */
  own: boolean
  /** How far the review of an idea is. */
  review: 'pending' | 'rejected' | null
  /** Why an idea was turned down. */
  reason: string | null
  proposer: Proposer | null
  mine: { voted: boolean; coins: number }
  /** Its picture's name, and the sign and colour that stand in for one. */
  slug: string | null
  art: string | null
  tint: string | null
}

interface NextGamesMeta {
  canPropose: boolean
  pledgeMin: number
  /** The amounts that can be sent. */
  pledgeSteps: readonly number[]
}
export const USUAL_META: NextGamesMeta = { canPropose: true, pledgeMin: 20, pledgeSteps: [20, 50, 100, 250, 500] }

interface NextGames {
  rows: NextGame[]
  meta: NextGamesMeta | null
  /** The first answer has come, or failed to. */
  loaded: boolean
  failed: boolean
  /** What is on its way: the game of a vote or of coins, or an idea. One thing at a time. */
  busy: number | 'propose' | null
  sync: () => Promise<boolean>
  /** Gives the vote, or takes it back. */
  vote: (id: number) => Promise<boolean>
  /** `coins`: there aren't enough. */
  pledge: (id: number, coins: number, deed?: Deed) => Promise<'ok' | 'coins' | 'error'>
  /** `limit`: too many ideas wait for their review. */
  propose: (title: string, body: string) => Promise<'ok' | 'limit' | 'error'>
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
  const mine = fieldsOf(game.mine)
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
    mine: { voted: mine.voted === true, coins: numberOf(mine.coins) ?? 0 },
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
    pledgeMin: numberOf(pledge_min) ?? USUAL_META.pledgeMin,
    pledgeSteps: steps.length ? steps : USUAL_META.pledgeSteps,
  }
}

const withVoteTurned = ({ votes, mine, ...game }: NextGame): NextGame => ({
  ...game,
  votes: Math.max(0, votes + (mine.voted ? -1 : 1)),
  mine: { ...mine, voted: !mine.voted },
})

/** So many ideas of one person may wait for their review. */
const MOST_IDEAS = 3

/** Which sending came last. */
let sendings = 0

type Answer = { ok: true; reply: Fields } | { ok: false; code: string | null }

const isAnswer = (reply: unknown) => numberOf(fieldsOf(fieldsOf(reply).data).id) !== null

/** Sends one thing. Null: somebody else has come meanwhile, whom it doesn't concern. */
async function send(busy: number | 'propose', place: string, json: object, once: 'ever' | Deed = newDeed()): Promise<Answer | null> {
  const visit = currentVisit()
  const sending = ++sendings
  let answer: Answer
  useNextGamesStore.setState({ busy })
  try {
    answer = { ok: true, reply: fieldsOf(await apiRequest(`/games/next/${place}`, { method: 'POST', json, once, isAnswer })) }
  } catch (error) {
    answer = { ok: false, code: error instanceof ApiError ? error.code : null }
  }
  // Also for who has left and come back. Another person may be sending by now.
  if (sending === sendings) useNextGamesStore.setState({ busy: null })
  return visit === currentVisit() ? answer : null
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
    if (amongSamples()) return false
    const visit = currentVisit()
    const [before, { busy, rows: known }] = [sendings, get()]
    try {
      const { data, meta } = fieldsOf(await apiRequest('/games/next'))
      const rows = listOf<object>(data, 'object')
      if (!rows) throw new Error('the reply holds no list')
      if (visit !== currentVisit()) return false
      // What was sent meanwhile has brought its own row. On a slow line this list may not know of it.
      const isOld = busy !== null || before !== sendings
      if (isOld && known.length) set({ failed: false })
      else set({ rows: rows.map(readNextGame), meta: readMeta(meta), loaded: true, failed: false })
      return true
    } catch {
      if (visit === currentVisit()) set({ loaded: true, failed: true })
      return false
    }
  },

  vote: async (id) => {
    const before = get().rows.find((game) => game.id === id)
    if (amongSamples() || get().busy !== null || !before) return false
    replaceRow(withVoteTurned(before))
    const answer = await send(id, `${id}/vote`, {})
    if (answer?.ok) replaceRow(readNextGame(answer.reply.data))
    else if (answer) {
      replaceRow(before)
      // The vote may have counted, and only its answer be lost.
      await get().sync()
    }
    return !!answer?.ok
  },

  pledge: async (id, coins, deed = newDeed()) => {
    if (amongSamples() || get().busy !== null) return 'error'
    const askedAt = performance.now()
    const answer = await send(id, `${id}/pledge`, { coins }, deed)
    if (answer?.ok) {
      applyWalletDelta(fieldsOf(answer.reply.balances), askedAt)
      replaceRow(readNextGame(answer.reply.data))
      return 'ok'
    }
    // It may be paid, and only its answer be lost.
    if (answer) void syncWallet()
    if (answer && answer.code !== 'coins') void get().sync()
    return answer?.code === 'coins' ? 'coins' : 'error'
  },

  propose: async (title, body) => {
    if (amongSamples() || get().busy !== null) return 'error'
    const answer = await send('propose', 'ideas', { title, body }, 'ever')
    if (answer?.ok) {
      const idea = readNextGame(answer.reply.data)
      set(({ rows: all, meta }) => {
        const rows = [...all.filter((game) => game.id !== idea.id), idea]
        const waiting = rows.filter(({ own, review }) => own && review === 'pending')
        return { rows, meta: meta && { ...meta, canPropose: waiting.length < MOST_IDEAS } }
      })
      return 'ok'
    }
    if (answer?.code !== 'pending_limit') return 'error'
    set(({ meta }) => ({ meta: meta && { ...meta, canPropose: false } }))
    return 'limit'
  },
}))
forgetWithOwner(useNextGamesStore)

/** By what people want most. */
export const byDemand = (games: readonly NextGame[]): NextGame[] => [...games].sort((a, b) => b.coins - a.coins || b.votes - a.votes)

/** What the hub shows of them: what is being built, then what people want most. */
export const firstNextGames = (rows: readonly NextGame[]): NextGame[] =>
  [...rows.filter(({ state }) => state === 'next'), ...byDemand(rows.filter(({ state }) => state === 'listed'))].slice(0, 4)
