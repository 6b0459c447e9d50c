import type { Bilingual } from '#/core/i18n/locale'
import { PUBLISH_KINDS } from '#/games/tab/upcoming/publishRequests'
import { type Call, Failure, invalidField, route } from '../route'
import { scheduleEvent } from '../town/life'
import type { User, World } from '../world'
import { holdingsOf } from './session'

/** A planned game. Its numbers include the contributions of residents. */
export interface PlannedGame {
  id: number
  state: 'next' | 'listed' | 'idea' | 'done'
  title: Bilingual
  blurb: Bilingual
  body: Bilingual
  players: [fewest: number, most: number]
  slug?: string
  art?: string
  tint?: string
  votes: number
  coins: number
  backers: number
  voters: Set<number>
  pledges: Map<number, number>
  /** The user who suggested it. */
  by: number | null
  review: 'pending' | 'rejected' | null
  reason: string | null
}

type Draft = Pick<PlannedGame, 'state' | 'title' | 'blurb' | 'body' | 'players'> & Partial<PlannedGame>

export const planGame = (world: World, draft: Draft): PlannedGame => {
  const usual = { votes: 0, coins: 0, backers: 0, by: null, review: null, reason: null }
  const game = { ...usual, id: world.nextId(), voters: new Set<number>(), pledges: new Map<number, number>(), ...draft }
  plannedGames(world).push(game)
  return game
}

const HOUSE: Draft[] = [
  {
    state: 'next',
    slug: 'hokm',
    title: { fa: 'حکم', en: 'Hokm' },
    blurb: { fa: 'چهار نفر، دو تیم و یک حاکم', en: 'Four players, two teams, one trump' },
    body: {
      fa: 'همان حکم شب‌های مهمانی: دو تیم روبه‌روی هم، هفت دست تا برد، و حاکمی که خال را انتخاب می‌کند.\nمیز دوستانه، میز سکه‌ای و جام هفتگی خواهد داشت.',
      en: 'The card game of every family evening: two teams face each other, the first to seven tricks wins, and the ruler names the trump.\nThere will be tables for friends, tables with coins and a weekly cup.',
    },
    players: [4, 4],
    votes: 412,
    coins: 5200,
    backers: 96,
  },
  {
    state: 'listed',
    slug: 'tictactoe',
    title: { fa: 'دوز', en: 'Tic-tac-toe' },
    blurb: { fa: 'سه‌تایی را شما بچینید', en: 'Be the first with three in a row' },
    body: {
      fa: 'دوز سریع دونفره، با صفحهٔ سه‌درسه برای شروع و صفحهٔ بزرگ برای حرفه‌ای‌ها. هر دست کمتر از یک دقیقه طول می‌کشد.',
      en: 'Quick rounds for two, on three by three squares to begin with and on a large board for experts. A round takes less than a minute.',
    },
    players: [2, 2],
    votes: 268,
    coins: 2140,
    backers: 51,
  },
  {
    state: 'listed',
    slug: 'mafia',
    art: 'mask',
    tint: 'love',
    title: { fa: 'مافیا', en: 'Mafia' },
    blurb: { fa: 'شهر می‌خوابد، مافیا بیدار می‌شود', en: 'The town sleeps, the mafia wakes' },
    body: {
      fa: 'نقش‌ها پنهان‌اند و شهر باید با حرف زدن مافیا را پیدا کند. گرداننده خود برنامه است و صدای همه را می‌شنوید.',
      en: 'Roles are secret, and the town has to talk its way to the mafia. The app is the narrator, and you hear everybody’s voice.',
    },
    players: [7, 12],
    votes: 196,
    coins: 1640,
    backers: 38,
  },
  {
    state: 'done',
    slug: 'backgammon',
    title: { fa: 'تخته‌نرد', en: 'Backgammon' },
    blurb: { fa: 'تاس، مهره و کمی شانس', en: 'Dice, checkers and some luck' },
    body: { fa: 'ساخته شد و می‌توانید بازی کنید.', en: 'It’s built, and you can play it.' },
    players: [2, 2],
    votes: 634,
    coins: 7450,
    backers: 142,
  },
]

export function plannedGames(world: World): PlannedGame[] {
  const games = world.dataOf('next.games', () => [] as PlannedGame[])
  // Set before the first games are added, so that this runs once.
  if (!world.dataOf('next.begun', () => ({ is: false })).is) {
    world.dataOf('next.begun', () => ({ is: true })).is = true
    for (const draft of HOUSE) planGame(world, draft)
  }
  return games
}
export const plannedGame = (world: World, id: unknown) => plannedGames(world).find((game) => game.id === Number(id))

function proposerOf(world: World, by: number | null) {
  const user = by === null ? undefined : world.users.get(by)
  if (!user) return null
  const photos = (user.me.photos as { url: string }[] | undefined) ?? []
  return { id: user.id, name: user.name, username: user.username, avatar: photos[0]?.url ?? null }
}

function gameCard(world: World, game: PlannedGame, viewer: User) {
  const { voters, pledges, by, review, reason, votes, coins, backers, ...rest } = game
  return {
    ...rest,
    votes: votes + voters.size,
    coins: [...pledges.values()].reduce((sum, pledge) => sum + pledge, coins),
    backers: backers + pledges.size,
    by_player: by !== null,
    own: by === viewer.id,
    moderation_state: review,
    reject_reason: reason,
    proposer: proposerOf(world, by),
    mine: { voted: voters.has(viewer.id), coins: pledges.get(viewer.id) ?? 0 },
  }
}

const STEPS = [20, 50, 100, 250, 500]
const MAX_IDEAS = 3
const MAX_REQUESTS = 2

const mayPropose = (world: World, { id }: User) =>
  plannedGames(world).filter(({ by, review }) => by === id && review === 'pending').length < MAX_IDEAS

/** A listed game, which accepts votes and coins. */
function listedIn({ world, params }: Pick<Call, 'world' | 'params'>): PlannedGame {
  const game = plannedGame(world, params.id)
  if (!game) throw new Failure(404, 'not_found')
  if (game.state !== 'listed') throw new Failure(409, 'closed')
  return game
}

function readText<Name extends string>({ body }: Call<Record<Name, string>>, field: Name, least: number, most: number): string {
  const text = body[field]
  if (text.length < least || text.length > most) throw invalidField(field, 'length')
  return text
}

export interface PublishWish {
  id: number
  by: number
  title: string
  state: 'pending' | 'accepted' | 'rejected'
  reason: string | null
}
export const publishWishes = (world: World) => world.dataOf('publish', () => [] as PublishWish[])

const wishCard = ({ by: _, ...wish }: PublishWish) => wish

export const nextGames = [
  route('GET /games/next', ({ world, user }) => ({
    data: plannedGames(world)
      .filter(({ state, by }) => state !== 'idea' || by === user.id)
      .map((game) => gameCard(world, game, user)),
    meta: { can_propose: mayPropose(world, user), pledge_min: STEPS[0], pledge_steps: STEPS },
  })),
  route('POST /games/next/:id/vote', (call) => {
    const game = listedIn(call)
    if (!game.voters.delete(call.user.id)) game.voters.add(call.user.id)
    return { data: gameCard(call.world, game, call.user) }
  }),
  route('POST /games/next/:id/pledge', { coins: 'number' }, (call) => {
    const game = listedIn(call)
    const { world, user } = call
    const { coins } = call.body
    if (!STEPS.includes(coins)) throw invalidField('coins', 'step')
    const holdings = holdingsOf(user)
    if (holdings.coins < coins) throw new Failure(409, 'coins')
    holdings.coins -= coins
    game.pledges.set(user.id, (game.pledges.get(user.id) ?? 0) + coins)
    return { data: gameCard(world, game, user), balances: { coins: holdings.coins, diamonds: holdings.diamonds } }
  }),
  route('POST /games/next/ideas', { title: 'text', body: 'text' }, (call) => {
    const { world, user } = call
    const [title, body] = [readText(call, 'title', 2, 60), readText(call, 'body', 10, 600)]
    if (!mayPropose(world, user)) throw new Failure(409, 'pending_limit')
    const texts = { title: { fa: title, en: title }, blurb: { fa: body, en: body }, body: { fa: body, en: body } }
    const idea = planGame(world, {
      state: 'idea',
      ...texts,
      players: [2, 4],
      art: 'lightbulb',
      tint: 'gold',
      by: user.id,
      review: 'pending',
    })
    scheduleEvent(world, 'next.review', 90, { id: idea.id })
    return { data: gameCard(world, idea, user) }
  }),

  route('GET /games/publish-requests', ({ world, user }) => ({
    data: publishWishes(world)
      .filter(({ by }) => by === user.id)
      .map(wishCard)
      .reverse(),
  })),
  route('POST /games/publish-requests', { title: 'text', maker: 'text', kind: 'text', url: 'text|null', about: 'text' }, (call) => {
    const { world, user, body } = call
    const title = readText(call, 'title', 2, 60)
    readText(call, 'maker', 2, 60)
    readText(call, 'about', 20, 1000)
    if (!PUBLISH_KINDS.some((kind) => kind === body.kind)) throw invalidField('kind', 'unknown')
    if (body.url !== null && !body.url.startsWith('https://')) throw invalidField('url', 'https')
    const wishes = publishWishes(world)
    if (wishes.filter(({ by, state }) => by === user.id && state === 'pending').length >= MAX_REQUESTS)
      throw new Failure(409, 'pending_limit')
    const wish: PublishWish = { id: world.nextId(), by: user.id, title, state: 'pending', reason: null }
    wishes.push(wish)
    scheduleEvent(world, 'publish.review', 90, { id: wish.id })
    return { data: wishCard(wish) }
  }),
]
