import type { AccountNotice, Appeal, Sanction } from '#/core/access/accountStore'
import type { Taken } from '../fields'
import { type Call, Failure, route } from '../route'
import { blocksOf } from '../town/bonds'
import type { User, World } from '../world'

interface Standing {
  sanctions: Sanction[]
  notices: AccountNotice[]
}

const recordsOf = (world: World, { id }: User) => world.dataOf<Standing>(`standing.${id}`, () => ({ sanctions: [], notices: [] }))

/** Moderation and blocking data for /me. */
export function standingOf(world: World, user: User) {
  const { block, mute } = blocksOf(world, user)
  return { ...recordsOf(world, user), blocks: { block: [...block], mute: [...mute] } }
}

type Here = Pick<Call, 'world' | 'realtime'>
const news = ({ world, realtime }: Here, user: User) => realtime.sendToUser(user, 'access.changed', world.chooseForm({}, null))

/** Restricts an account: `addSanction(call, user, { scope: 'post', reason: 'spam' }, 24)`. Without hours, it is permanent. */
export function addSanction(here: Here, user: User, what: Pick<Sanction, 'scope' | 'reason'>, hours: number | null): Sanction {
  const startsAt = Date.now()
  const made: Sanction = { ...what, id: here.world.nextId(), startsAt, endsAt: hours && startsAt + hours * 3_600_000, appeal: null }
  recordsOf(here.world, user).sanctions.push(made)
  news(here, user)
  return made
}

/** Lifts all active restrictions and returns their number. */
export function liftSanctions(here: Here, user: User): number {
  const open = openSanctions(here.world, user)
  for (const sanction of open) sanction.revokedAt = Date.now()
  news(here, user)
  return open.length
}

export const openSanctions = (world: World, user: User): Sanction[] =>
  recordsOf(world, user).sanctions.filter(({ revokedAt, endsAt }) => !revokedAt && (endsAt === null || endsAt > Date.now()))

/** Whether a restriction hides a user's card or posts. */
export const isHiddenFrom = (world: World, user: User, scope: 'around' | 'explore'): boolean =>
  openSanctions(world, user).some((sanction) => sanction.scope === scope || sanction.scope === 'all')

/** Sends a user a notice from the moderators. */
export function addNotice(here: Here, user: User, notice: Omit<AccountNotice, 'id' | 'createdAt'>): void {
  recordsOf(here.world, user).notices.push({ ...notice, id: here.world.nextId(), createdAt: Date.now() })
  news(here, user)
}

const APPEAL = { body: 'text:1000', 'sanction_id?': 'number', 'notice_id?': 'number', 'appeal_token?': 'text' } as const

function newAppeal(call: Call<Taken<typeof APPEAL>>): Appeal {
  const { world, body } = call
  const { sanction_id, notice_id } = body
  const appeal: Appeal = {
    id: world.nextId(),
    sanctionId: body.appeal_token ? 0 : (sanction_id ?? null),
    noticeId: notice_id,
    body: body.body,
    createdAt: Date.now(),
    status: 'open',
  }
  // A banned user has no session, so the ban itself carries a token for the appeal.
  if (body.appeal_token) {
    if (call.token) throw new Failure(401, 'banned')
    return appeal
  }
  const { sanctions, notices } = recordsOf(world, call.user)
  const about = sanctions.find(({ id }) => id === sanction_id) ?? notices.find(({ id }) => id === notice_id)
  if (about) about.appeal = appeal
  return appeal
}

export const standing = [
  route('POST /me/appeals', APPEAL, newAppeal),
  route('POST /me/notices/:id/ack', ({ world, user, params }) => {
    const notice = recordsOf(world, user).notices.find(({ id }) => id === Number(params.id))
    if (notice) notice.ackedAt = Date.now()
  }),
]
