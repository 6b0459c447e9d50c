import { serverDayKey, serverDayStart } from '#/core/clock/serverDay'
import { XP_AWARDS } from '#/rewards/level/progressStore'
import { isLinkedMission } from '#/rewards/missions/missionLinks'
import {
  COOLDOWN_MISSIONS,
  dailyChestRewards,
  type Mission,
  missionById,
  ONCE_MISSIONS,
  pickDailyMissions,
} from '#/rewards/missions/missions'
import type { MailedRecord, SentAnswer } from '#/rewards/missions/parseMissions'
import { matchesWith } from '../matches/matches'
import { type Call, Failure, type Here, invalidField, type Route, route } from '../route'
import { scheduleEvent } from '../town/life'
import { privacyOf } from '../town/privacy'
import type { User, World } from '../world'
import { lacksVideo } from './ads'
import { hasDecided } from './around'
import { isGold } from './cards'
import { chatById, isAwaited } from './chats'
import { qualifiedOf } from './friends'
import { notifyUser } from './notifications'
import { peopleFor } from './people'
import { holdingsOf } from './session'
import { payRewards } from './wallet'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
/** The code in every video, pinned post and email. */
const CODE = '12345'
const TRIES = 5
const REVIEW_SECONDS = 20
const MAILS_A_DAY = 5

interface Standing {
  day: string
  /** Today's missions, which don't change once they were picked. */
  today: string[]
  chestOpen: boolean
  mails: number
  /** Progress by mission. Each user and each post counts once. */
  deeds: Map<string, Set<string>>
  /** Missions paid today, and missions paid for good. */
  taken: Set<string>
  finished: Set<string>
  ready: Map<string, number>
  sent: Map<string, SentAnswer>
  mailed: Map<string, MailedRecord>
  tries: Map<string, { left: number; until: number }>
}

/** `ahead`: milliseconds by which the missions' clock is fast, to preview the next day. */
const nowIn = (world: World) => Date.now() + world.dataOf('missions.clock', () => ({ ahead: 0 })).ahead

export function missionsOf(world: World, user: User): Standing {
  const all = world.dataOf('missions', () => new Map<number, Standing>())
  const day = serverDayKey(nowIn(world))
  const known = all.get(user.id)
  if (known?.day === day) return known
  const newPeople = peopleFor(world, user).filter((person) => !privacyOf(person).hidden && !hasDecided(world, user, person))
  const withVideo = !isGold(user) && !lacksVideo(world, user)
  const today = pickDailyMissions(day, withVideo, isAwaited(world, user), newPeople.length >= 10).map(({ id }) => id)
  const begun = { day, today, chestOpen: false, mails: 0, deeds: new Map(), taken: new Set<string>() }
  const lasting = { finished: new Set<string>(), ready: new Map(), sent: new Map(), mailed: new Map(), tries: new Map() }
  const standing: Standing = { ...lasting, ...known, ...begun }
  all.set(user.id, standing)
  return standing
}

/** The stand-in offers all missions, so that every kind of proof can be tried. */
const offeredMissions = ({ user, headers }: Pick<Call, 'user' | 'headers'>): Mission[] =>
  ONCE_MISSIONS.filter(
    ({ channels, needsEmail }) => (!channels || channels.includes(headers['x-channel'] ?? 'direct')) && (!needsEmail || user.email),
  )

const LUDO = ['monch', 'monch2']

function progressOf(call: Here & Pick<Call, 'user'>, mission: Mission): number {
  const { world, user } = call
  const { deeds, ready, sent, finished } = missionsOf(world, user)
  const { id, target } = mission
  const midnight = serverDayStart(nowIn(world))
  const played = (games: readonly string[]) =>
    matchesWith(call, user).filter(({ state, game, endedAt }) => state === 'done' && games.includes(game) && endedAt! >= midnight).length
  if (finished.has(id) || sent.get(id)?.status === 'done' || (ready.get(id) ?? 0) > nowIn(world)) return target
  // A watched video counts for the whole day, even when the next one is available.
  if (mission.cooldownMs && (ready.get(id) ?? 0) - mission.cooldownMs >= midnight) return target
  if (id === 'ludo.finish') return Math.min(target, played(LUDO))
  if (id === 'quiz.play') return Math.min(target, played(['quiz']))
  if (id === 'invite.3') return Math.min(target, qualifiedOf(world, user))
  if (id === 'profile.complete') return (user.me.flags as Record<string, boolean> | undefined)?.profile_completed ? 1 : 0
  if (id === 'notif.enable')
    return [...world.dataOf('pushDevices', () => new Map<string, { user: number }>()).values()].some((device) => device.user === user.id)
      ? 1
      : 0
  return Math.min(target, deeds.get(id)?.size ?? 0)
}

const dailyOf = ({ today }: Standing): Mission[] => today.flatMap((id) => missionById(id) ?? [])

const isDone = (call: Here & Pick<Call, 'user'>, mission: Mission) => progressOf(call, mission) >= mission.target

/** Missions whose completion the app can verify, and that are paid when the user claims them. Videos are paid at once. */
function claimableMissions(call: Here & Pick<Call, 'user' | 'headers'>): Mission[] {
  const standing = missionsOf(call.world, call.user)
  return [...dailyOf(standing), ...offeredMissions(call)].filter(
    (mission) =>
      mission.verification === 'auto' &&
      mission.id !== 'ad.watch' &&
      isDone(call, mission) &&
      !standing.taken.has(mission.id) &&
      !standing.finished.has(mission.id),
  )
}

/** A mission also earns level points. */
const payMission = (world: World, user: User, { reward }: Mission) =>
  payRewards(world, user, 'mission', [...reward, { kind: 'xp', amount: XP_AWARDS.mission }])

function balances(user: User) {
  const { coins, diamonds, gold_until } = holdingsOf(user)
  return { coins, diamonds, gold_until, xp: Number(user.me.xp ?? 0) }
}

/** A submitted proof was approved, or a partner has seen the user's code. */
export function approveMission(here: Here, user: User, id: string): void {
  const mission = ONCE_MISSIONS.find((entry) => entry.id === id)
  const answer = missionsOf(here.world, user).sent.get(id)
  if (!mission || answer?.status !== 'pending') return
  answer.status = 'done'
  payMission(here.world, user, mission)
  const gems = mission.reward.find(({ kind }) => kind === 'gem')
  notifyUser(here, user, 'mission.approved', { missionId: id, reward: { kind: 'diamond', amount: gems?.amount ?? 0 } })
}

function noteDeeds(world: World, user: User, mission: string, whats: readonly unknown[]): void {
  const { deeds } = missionsOf(world, user)
  const done = deeds.get(mission) ?? new Set()
  for (const what of whats) done.add(String(what))
  deeds.set(mission, done)
}

function readProfile({ user, params }: Call): string[] {
  return params.id === String(user.id) ? [] : [params.id!]
}

/** Requests that count for a mission, with their targets. Each target counts once. */
const DEEDS: Record<string, [mission: string, whats: (call: Call) => readonly unknown[]]> = {
  'POST /users/:id/like': ['swipe.10', ({ params }) => [params.id]],
  'POST /users/:id/pass': ['swipe.10', ({ params }) => [params.id]],
  // Swiping a card doesn't count as reading a profile. Opening one loads its posts and gifts.
  'GET /users/:id/posts': ['profile.open', readProfile],
  'GET /users/:id/gifts': ['profile.open', readProfile],
  'POST /posts/views': ['explore.browse', ({ body }) => body.ids as number[]],
  'POST /posts': ['post.create', () => [Date.now()]],
  'POST /wheel/spin': ['wheel.spin', () => [Date.now()]],
  'POST /games/cosmetics': ['board.buy', ({ body }) => (body.kind === 'board' ? [body.ref] : [])],
  'POST /conversations/:id/messages': [
    'reply.thread',
    ({ world, user, params }) => {
      const before = chatById(world, Number(params.id))?.messages.at(-2)
      return before && before.sender_id !== user.id ? [params.id] : []
    },
  ],
}

/** Wraps the routes so that successful requests count for missions. */
export const countingDeeds = (routes: Route[]): Route[] =>
  routes.map((original) => {
    const [mission, whats] = DEEDS[`${original.method} ${original.pattern}`] ?? []
    if (!mission || !whats) return original
    return {
      ...original,
      async run(call) {
        const reply = await original.run(call)
        noteDeeds(call.world, call.user, mission, whats(call))
        return reply
      },
    }
  })

function missionIn(call: Here & Pick<Call, 'user' | 'headers' | 'params'>): Mission {
  const { world, user, params } = call
  const found = [...dailyOf(missionsOf(world, user)), ...COOLDOWN_MISSIONS, ...offeredMissions(call)].find(({ id }) => id === params.id)
  if (!found) throw new Failure(404, 'not_found')
  return found
}

function checkCode({ world, user, body }: Call<{ value: string | null }>, { id }: Mission): void {
  const { tries } = missionsOf(world, user)
  const known = tries.get(id)
  const left = known && (known.left > 0 || known.until > nowIn(world)) ? known.left : TRIES
  if (left <= 0) throw new Failure(423, 'mission_code_locked')
  if (body.value === CODE) return
  tries.set(id, { left: left - 1, until: nowIn(world) + 60 * MINUTE })
  if (left === 1) throw new Failure(423, 'mission_code_locked')
  throw new Failure(422, 'mission_code_wrong', { left: left - 1 })
}

const codeFor = (user: User, id: string) => String((user.id * 7919 + id.length * 104_729) % 100_000).padStart(5, '0')

export const missions = [
  route('GET /me/missions', (call) => {
    const { world, user } = call
    const standing = missionsOf(world, user)
    const today = dailyOf(standing)
    const once = offeredMissions(call)
    const midnight = serverDayStart(nowIn(world)) + DAY - nowIn(world) + Date.now()
    const { mailed } = standing
    return {
      day: standing.day,
      progress: Object.fromEntries([...today, ...COOLDOWN_MISSIONS, ...once].map((mission) => [mission.id, progressOf(call, mission)])),
      sent: Object.fromEntries(standing.sent),
      mailed: Object.fromEntries([...mailed].map(([id, { to, at, resendAt }]) => [id, { to, sent_at: at, resend_at: resendAt }])),
      ready: Object.fromEntries(standing.ready),
      claim: claimableMissions(call).map(({ id }) => id),
      fresh: ['fendra.site'],
      chest: { opened: standing.chestOpen, rewards: dailyChestRewards(isGold(user)) },
      today,
      cooldown: COOLDOWN_MISSIONS,
      once,
      code_length: CODE.length,
      resets_at: midnight,
      wallet: balances(user),
    }
  }),

  route('POST /me/missions/events', { event: 'text' }, (call) => {
    const { world, user, body } = call
    const { ready } = missionsOf(world, user)
    const before = claimableMissions(call).map(({ id }) => id)
    if (body.event === 'radar.open') noteDeeds(world, user, 'radar.open', ['radar'])
    else if (body.event !== 'ad.watch') throw new Failure(422, 'validation')
    else if ((ready.get('ad.watch') ?? 0) <= nowIn(world)) {
      const [video] = COOLDOWN_MISSIONS
      ready.set('ad.watch', nowIn(world) + video!.cooldownMs!)
      payMission(world, user, video!)
      return { wallet: balances(user), finished: ['ad.watch'] }
    }
    const finished = claimableMissions(call).flatMap(({ id }) => (before.includes(id) ? [] : id))
    return { wallet: balances(user), finished }
  }),

  route('POST /me/missions/chest', (call) => {
    const { world, user } = call
    const standing = missionsOf(world, user)
    if (standing.chestOpen) throw new Failure(409, 'mission_chest_taken')
    if (!dailyOf(standing).every((mission) => isDone(call, mission))) throw new Failure(409, 'mission_chest_locked')
    standing.chestOpen = true
    payRewards(world, user, 'mission_chest', dailyChestRewards(isGold(user)))
    return { wallet: balances(user) }
  }),

  route('POST /me/missions/:id/claim', (call) => {
    const { world, user } = call
    const { taken, finished } = missionsOf(world, user)
    const mission = claimableMissions(call).find(({ id }) => id === call.params.id)
    if (!mission) throw new Failure(409, 'mission_not_ready')
    const list = mission.group === 'once' ? finished : taken
    list.add(mission.id)
    payMission(world, user, mission)
    return { wallet: balances(user) }
  }),

  route('POST /me/missions/:id/mail', (call) => {
    const { world, user } = call
    const { id } = missionIn(call)
    const standing = missionsOf(world, user)
    const wait = (standing.mailed.get(id)?.resendAt ?? 0) - Date.now()
    if (wait > 0) throw new Failure(429, 'mission_mail_wait', { retry_after: Math.ceil(wait / 1000) })
    if (standing.mails >= MAILS_A_DAY) throw new Failure(429, 'mission_mail_capped', { retry_after: DAY / 1000 })
    standing.mails++
    const [name = '', host] = (user.email ?? '').split('@')
    const at = Date.now()
    const record = { to: `${name.slice(0, 2)}•••@${host}`, at, resendAt: at + 2 * MINUTE }
    standing.mailed.set(id, record)
    return { to: record.to, sent_at: at, resend_at: record.resendAt }
  }),

  route('POST /me/missions/:id/submit', { value: 'text|null' }, (call) => {
    const { world, user, body } = call
    const mission = missionIn(call)
    const { id, verification } = mission
    const { sent } = missionsOf(world, user)
    const before = sent.get(id)
    const { value } = body
    if (verification === 'auto') throw invalidField('value', 'counted')
    if (before?.status === 'done') throw new Failure(409, 'mission_done')
    if (before?.status === 'pending' && verification === 'manual') throw new Failure(409, 'mission_pending')
    if (verification === 'member' && !user.me.telegram) throw new Failure(409, 'mission_needs_telegram')
    if (verification === 'code' || verification === 'inbox') checkCode(call, mission)
    const at = Date.now()
    if (verification === 'issued') {
      const code = before?.code ?? codeFor(user, id)
      sent.set(id, { status: 'pending', at, code })
      // The partner reports when the code was used there. A link reports itself.
      if (value || isLinkedMission(mission)) scheduleEvent(world, 'missions.read', REVIEW_SECONDS, { user: user.id, id })
      return { wallet: balances(user), status: 'pending', code }
    }
    if (verification === 'manual') {
      if (!value) throw new Failure(422, 'validation')
      sent.set(id, { status: 'pending', at })
      scheduleEvent(world, 'missions.read', REVIEW_SECONDS, { user: user.id, id, name: value })
      return { wallet: balances(user), status: 'pending' }
    }
    sent.set(id, { status: 'done', at })
    payMission(world, user, mission)
    return { wallet: balances(user), status: 'done' }
  }),
]
