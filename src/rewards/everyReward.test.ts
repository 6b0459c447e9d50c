import { beforeEach, describe, expect, test, vi } from 'vitest'
import { changeUsername } from '#/account/usernameApi'
import { claimChallengeStep, enterCup } from '#/competitions/competitionApi'
import { CHALLENGE_PATHS } from '#/competitions/paths/challengePaths'
import { serverIsoDay } from '#/core/clock/serverDay'
import { apiRequest } from '#/core/net/request/apiClient'
import { sendQueuedWrites } from '#/core/net/writing/writeQueue'
import { rollLudo } from '#/games/ludo/rules/ludoRules'
import type { LudoState } from '#/games/ludo/rules/ludoState'
import { QUESTIONS } from '#/games/quiz/rules/quizRules'
import { DAY, MINUTE } from '#/lib/time'
import { useLikesStore } from '#/people/likesStore'
import { recordPass } from '#/people/passesStore'
import { flushPostViews, queuePostView } from '#/posts/postViewBeacon'
import { type Match, openMatch, performAction } from '../../dev/server/matches/matches'
import type { QuizBoard } from '../../dev/server/matches/quiz'
import { setCount } from '../../dev/server/routes/badges'
import { chatBetween, sendMessage } from '../../dev/server/routes/chats'
import { leagueOf, openCup } from '../../dev/server/routes/competitions'
import { giveGift } from '../../dev/server/routes/gifts'
import { approveMission, missionsOf } from '../../dev/server/routes/missions'
import { publishPost } from '../../dev/server/routes/posts'
import { holdingsOf } from '../../dev/server/routes/session'
import { standInForTests } from '../../dev/server/standInForTests'
import { likesOf, visit } from '../../dev/server/town/bonds'
import type { User } from '../../dev/server/world'
import { useBadgeStore } from './badges/badgeStore'
import { syncBadges } from './badges/badgeSync'
import { BADGES } from './badges/badges'
import { loadUserGifts, sendGift } from './gifts/giftCalls'
import { GIFTS } from './gifts/gifts'
import { redeemCode } from './invites/referralStore'
import { COOLDOWN_MISSIONS, DAILY_MISSIONS, type Mission, ONCE_MISSIONS } from './missions/missions'
import { claimMission, mailMission, sendMissionEvent, submitMission, syncMissions } from './missions/missionsApi'
import { useMissionsStore } from './missions/missionsStore'
import { syncWallet, useWalletStore } from './walletStore'
import { spinWheel } from './wheel/wheelSpins'

const server = standInForTests()
let me: User
/** Creates this many other users. */
const others = (count: number): User[] => Array.from({ length: count }, (_, k) => server.standIn.world.addUser({ name: `Neighbour ${k}` }))
const anotherUser = () => others(1)[0]!
const times = async (count: number, run: (k: number) => unknown) => {
  for (let k = 0; k < count; k++) await run(k)
}

beforeEach(async () => {
  me = server.standIn.world.addUser({
    username: `sara${server.standIn.world.nextId()}`,
    email: 'sara@example.com',
    me: { coins: 1e6, diamonds: 1e6 },
  })
  await server.signIn(me)
  await syncWallet()
})

/** A match in which the opponents resign. `begun` prepares the match before that. */
function win(game: string, begun?: (match: Match, seat: number) => void): void {
  const { standIn } = server
  const rivals = others(game === 'monch' ? 3 : 1)
  const match = openMatch(standIn, game, [me, ...rivals])
  begun?.(match, match.seats.find(({ user }) => user === me.id)!.seat)
  for (const rival of rivals) performAction(standIn, rival, match.id, 'leave', {})
}
const winQuiz = (right = 1) =>
  win('quiz', ({ board }, seat) => {
    const answer = { c: 0, ms: 900, ok: true, assisted: false, away: false }
    ;(board as QuizBoard).seats[seat]!.answers = Array.from({ length: right }, () => answer)
  })
/** Rolls the third six of a turn. */
const rollSixes = (match: Match, seat: number) => {
  const board = match.board as LudoState
  const begun = { ...board, turn: board.seats.indexOf(seat), dice: null, sixStreak: 2 }
  const rng = Array.from({ length: 99 }, (_, k) => k).find((k) => rollLudo({ ...begun, rng: k }).events.some(({ t }) => t === 'burn'))!
  match.board = { ...begun, rng }
  performAction(server.standIn, me, match.id, 'roll', { version: match.version })
}
const post = (path: string, json?: object) => apiRequest(path, { method: 'POST', json, fireAndForget: true })

async function completeProfile(): Promise<void> {
  await apiRequest('/me/profile', {
    method: 'PATCH',
    fireAndForget: true,
    json: { name: 'Sara', gender: 'w', birth_date: '1996-04-02', interests: ['music', 'film', 'tea'] },
  })
  const form = new FormData()
  form.set('file', new Blob(['a face'], { type: 'image/webp' }), 'face.webp')
  await apiRequest('/me/photos', { method: 'POST', body: form, fireAndForget: true })
  await apiRequest('/me/place', { method: 'PUT', json: { mode: 'device' }, fireAndForget: true })
}

/** Another user joins with the user's code and meets the conditions. */
async function invite(): Promise<void> {
  const friend = server.standIn.world.addUser({ name: 'Reza', me: { birth_date: '1999-01-01', photos: [{}], xp: 5000 } })
  await server.signIn(friend)
  await redeemCode(me.username.toUpperCase(), 'manual')
  await server.signIn(me)
}

const code = (id: string) => () => submitMission(id, '12345')
const read = (id: string) => async () => {
  await submitMission(id, 'Sara')
  approveMission(server.standIn, me, id)
}

/** How to complete each mission, with the same calls as the screen to which its button leads. */
const WAYS: Record<string, () => unknown> = {
  'swipe.10': async () => {
    await times(6, () => useLikesStore.getState().like(anotherUser().id))
    await times(4, () => recordPass({ id: anotherUser().id, name: '', age: 30, fallback: '', at: 1 }))
    await sendQueuedWrites()
  },
  'profile.open': () => times(3, () => loadUserGifts(anotherUser().id)),
  'explore.browse': async () => {
    const author = anotherUser()
    await times(5, () => queuePostView(publishPost(server.standIn.world, author, { media: [], caption: '' }).id))
    flushPostViews()
    await vi.waitFor(() => expect(server.standIn.calls.some(({ path }) => path === '/posts/views')).toBe(true))
  },
  'quiz.play': () => times(2, () => winQuiz()),
  'ludo.finish': () => win('monch'),
  'radar.open': () => sendMissionEvent('radar.open'),
  'wheel.spin': () => spinWheel(0),
  'post.create': () => post('/posts', { kind: 'text', caption: 'Good morning' }),
  'board.buy': () => post('/games/cosmetics', { kind: 'board', ref: 'quarry' }),
  'reply.thread': async () => {
    const other = anotherUser()
    const chat = chatBetween(server.standIn.world, other, me)
    sendMessage(server.standIn, chat, other, { text: 'Are you there?' })
    await post(`/conversations/${chat.id}/messages`, { kind: 'text', text: 'Yes' })
  },
  'ad.watch': () => sendMissionEvent('ad.watch'),
  'profile.complete': completeProfile,
  'notif.enable': () =>
    post('/auth/device', {
      device_id: `d${me.id}`,
      push_token: 't',
      platform: 'android',
      app_version: '1',
      bundle: '1',
      channel: 'direct',
    }),
  'invite.3': () => times(3, invite),
  'yt.clip': code('yt.clip'),
  'ig.follow': code('ig.follow'),
  'yt.subscribe': code('yt.subscribe'),
  'tg.join': () => {
    me.me.telegram = { id: 7 }
    return submitMission('tg.join', '')
  },
  'partner.code': () => submitMission('partner.code', 'FRIEND'),
  'mail.inbox': async () => {
    expect(await mailMission('mail.inbox')).toEqual({ ok: true })
    await submitMission('mail.inbox', '12345')
  },
  'partner.give': read('partner.give'),
  'fendra.site': read('fendra.site'),
  'bazaar.review': read('bazaar.review'),
  'myket.review': read('myket.review'),
}

const purse = () => ({ coins: holdingsOf(me).coins, diamonds: holdingsOf(me).diamonds })
const shown = () => ({ coins: useWalletStore.getState().coins, diamonds: useWalletStore.getState().diamonds })
const paysOf = ({ reward }: Mission, kind: string) =>
  reward.reduce((sum, { kind: paid, amount = 0 }) => sum + (paid === kind ? amount : 0), 0)

describe('every mission can be completed, is counted, and pays once', () => {
  test.each([...DAILY_MISSIONS, ...COOLDOWN_MISSIONS, ...ONCE_MISSIONS])('$id', async (mission) => {
    const { id, target, verification } = mission
    if (mission.group === 'today') missionsOf(server.standIn.world, me).today[0] = id
    await syncMissions()
    expect(useMissionsStore.getState().progress[id]).toBe(0)
    const start = purse()
    await WAYS[id]!()
    const done = purse()
    await syncMissions()
    expect(useMissionsStore.getState().progress[id]).toBe(target)

    // Rewards of automatically counted missions must be claimed. All others were paid when the server accepted the proof.
    const waits = verification === 'auto' && id !== 'ad.watch'
    expect(useMissionsStore.getState().claim.includes(id)).toBe(waits)
    const before = waits ? done : start
    if (waits) expect([await claimMission(id), await claimMission(id)]).toEqual(['paid', 'gone'])
    expect(purse()).toEqual({ coins: before.coins + paysOf(mission, 'coin'), diamonds: before.diamonds + paysOf(mission, 'gem') })
    await syncWallet()
    expect(shown()).toEqual(purse())
  })
})

/** How to earn the badges of each metric, repeated often enough for the largest target. */
const FEATS: Record<string, () => unknown> = {
  'profile.done': completeProfile,
  'profile.full': completeProfile,
  photo: completeProfile,
  location: completeProfile,
  username: () => changeUsername(`name${me.id}`),
  async verified() {
    await completeProfile()
    const form = new FormData()
    for (let k = 0; k < 3; k++) form.append('shots[]', new Blob(['me']), `${k}.webp`)
    await apiRequest('/me/verification', { method: 'POST', body: form, fireAndForget: true })
    // The photos have been reviewed since.
    server.standIn.world.dataOf('verifications', () => new Map<number, number>()).set(me.id, Date.now() - MINUTE)
  },
  'explore.open': () => useBadgeStore.getState().setAt('explore.open', 1),
  night: () => useBadgeStore.getState().setAt('night', 1),
  'quiz.play': () => winQuiz(),
  'quiz.win': () => times(25, () => winQuiz()),
  'quiz.streak': () => times(5, () => winQuiz()),
  'quiz.perfect': () => winQuiz(QUESTIONS),
  'ludo.win': () => times(25, () => win('monch2')),
  'ludo.comeback': () => win('monch', ({ board }, seat) => Object.assign(board as object, { trailed: [seat] })),
  'dice.six': () => win('monch2', rollSixes),
  'chat.start': () => writeMessages(1, () => anotherUser()),
  'msg.sent': () => writeMessages(100, () => friend()),
  'reply.fast': async () => {
    const other = anotherUser()
    const chat = chatBetween(server.standIn.world, other, me)
    await times(10, async () => {
      sendMessage(server.standIn, chat, other, { text: 'And?' })
      await post(`/conversations/${chat.id}/messages`, { kind: 'text', text: 'Here' })
    })
  },
  'gift.sent': () => times(50, () => sendGift(friend().id, 'tea')),
  'gift.people': () => times(10, () => sendGift(anotherUser().id, 'tea')),
  'gift.tier5': () => sendGift(anotherUser().id, 'crown'),
  'gift.got': () => times(100, () => giveGift(server.standIn, friend(), me, 'tea')),
  'gift.kinds': () => times(25, (k) => giveGift(server.standIn, friend(), me, GIFTS[k]!.id)),
  'gems.spent': () => times(40, () => post('/around/extra', { source: 'pack' })),
  'like.sent': async () => {
    for (const { id } of others(100)) useLikesStore.getState().like(id)
    await sendQueuedWrites()
  },
  'like.got': () => times(500, () => likesOf(server.standIn.world, anotherUser()).add(me.id)),
  match: async () => {
    for (const other of others(25)) {
      likesOf(server.standIn.world, other).add(me.id)
      useLikesStore.getState().like(other.id)
    }
    await sendQueuedWrites()
  },
  views: () => times(1000, () => visit(server.standIn.world, friend(), me)),
  async tournament() {
    const now = Date.now()
    const cup = openCup(server.standIn.world, { startsAt: now - MINUTE, endsAt: now + DAY })
    expect(await enterCup(cup.id)).toMatchObject({ ok: true })
  },
  'season.done': () => endSeason(5),
  'season.rank1': () => endSeason(1),
  'path.ludo': () => finishPath('ludo'),
  'path.ludo2': () => finishPath('ludo2'),
  'path.quiz': () => finishPath('quiz'),
  boost: () => post('/me/boost/mirror'),
  streak: () => cameSince(100),
  days: () => cameSince(366),
  founder: () => apiRequest('/me'),
  'wheel.spin': () => times(10, () => spinWheel(1)),
  'wheel.jackpot': () => {
    server.standIn.world.dataOf('wheel.next', () => [] as number[]).push(5)
    return spinWheel(1)
  },
  invite: () => times(50, invite),
}

let known: User | undefined
const friend = () => {
  known ??= anotherUser()
  return known
}
async function writeMessages(count: number, whom: () => User): Promise<void> {
  const chat = chatBetween(server.standIn.world, me, whom())
  await times(count, (k) => post(`/conversations/${chat.id}/messages`, { kind: 'text', text: `${k}` }))
}
function endSeason(rank: number): void {
  const season = { id: 1, season: 'before', rank, from: 'bronze', to: 'silver', gems: 0, gold_days: 0, at: 1, seen: true } as const
  leagueOf(server.standIn.world, me, 'quiz').settlements.push(season)
}
async function finishPath(id: string): Promise<void> {
  const last = CHALLENGE_PATHS.find((path) => path.id === id)!.steps.at(-1)!
  setCount(server.standIn.world, me, last.metric, last.target)
  expect(await claimChallengeStep(last.id)).toEqual({ ok: true })
}
const cameSince = (days: number) =>
  server.standIn.world
    .dataOf(`days.${me.id}`, () => [] as string[])
    .push(...Array.from({ length: days }, (_, k) => serverIsoDay(Date.now() - (days - k) * DAY)))

describe('every badge can be earned', () => {
  // Between 2 and 5 o'clock, the app would count a night by itself.
  beforeEach(() => {
    const hours = vi.spyOn(Date.prototype, 'getHours').mockReturnValue(12)
    return () => hours.mockRestore()
  })

  test.each([...new Set(BADGES.map(({ metric }) => metric))])('%s', async (metric) => {
    await syncBadges()
    const ids = BADGES.filter((badge) => badge.metric === metric).map(({ id }) => id)
    const earned = () => ids.filter((id) => id in useBadgeStore.getState().earned)
    if (metric !== 'founder') expect(earned()).toEqual([])
    await FEATS[metric]!()
    await syncBadges()
    expect(earned()).toEqual(ids)
    expect(useBadgeStore.getState().fresh).toEqual(expect.arrayContaining(ids))
    await syncWallet()
    expect(shown()).toEqual(purse())
  })
})
