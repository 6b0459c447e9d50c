import type { Taken } from '../fields'
import { type Call, Failure, route } from '../route'
import { userCard } from '../town/card'
import type { User, World } from '../world'
import { postsOf } from './posts'
import { reportsOf } from './reports'
import { addNotice, addSanction, liftSanctions, openSanctions } from './standing'

interface Command {
  action: string
  hours?: number
  /** Acts on one of the user's posts. */
  onPost?: true
}

/** Commands that staff members can type into the search field. */
const COMMANDS: Record<string, Command> = {
  MyCodes: { action: 'list' },
  WhoIsThis: { action: 'who' },
  CloseAccount: { action: 'ban' },
  OpenAccount: { action: 'unban' },
  QuietDay: { action: 'mute', hours: 24 },
  LiftAll: { action: 'free' },
  WarnThem: { action: 'warn' },
  DropPost: { action: 'drop', onPost: true },
}

const isBanned = (world: World, user: User) => openSanctions(world, user).some(({ scope }) => scope === 'all')

const targetOf = (world: World, user: User) => {
  const { name, username, avatar } = userCard(world, user)
  return { name, username, avatar, banned: isBanned(world, user) }
}

const postsBy = (world: World, { id }: User) => [...postsOf(world).values()].filter(({ author }) => author === id)

function fileOf(world: World, user: User) {
  const reports_open = reportsOf(world).filter(
    ({ target_kind, target_id }) => target_kind === 'user' && target_id === String(user.id),
  ).length
  const limits = openSanctions(world, user).map(({ scope, endsAt }) => ({ scope, ends_at: endsAt }))
  return { posts: postsBy(world, user).length, reports_open, limits, banned: isBanned(world, user) }
}

const ASKED = { code: 'text', target: 'text|null', 'ref?': 'number|null', 'confirm?': 'flag' } as const

/** Runs a command, or throws the reason why not. */
function runCommand(call: Call<Taken<typeof ASKED>>, target: User, { action, hours }: Command): void {
  const { world, body } = call
  if (action === 'ban') {
    if (isBanned(world, target)) throw new Failure(409, 'already_banned')
    addSanction(call, target, { scope: 'all', reason: 'other' }, null)
  } else if (action === 'unban' || action === 'free') {
    if (!liftSanctions(call, target)) throw new Failure(409, action === 'free' ? 'nothing_open' : 'not_banned')
  } else if (action === 'mute') {
    addSanction(call, target, { scope: 'message', reason: 'harass' }, hours ?? null)
  } else if (action === 'warn') {
    const title = { fa: 'یک تذکر از تیم کیورا', en: 'A word from the Kivora team' }
    const said = { fa: 'بعضی از نوشته‌هایتان دیگران را آزرده است.', en: 'Some of what you wrote has hurt others.' }
    addNotice(call, target, { kind: 'warning', title, body: said })
  } else if (!postsOf(world).delete(Number(body.ref))) throw new Failure(409, 'no_content')
}

export const staff = [
  route('POST /me/shortcut', ASKED, (call) => {
    const { world, user, body } = call
    if ((user.me.flags as { is_admin?: boolean } | undefined)?.is_admin !== true) throw new Failure(404, 'not_found')
    const command = COMMANDS[body.code]
    if (!command) return { ok: false }
    if (command.action === 'list') {
      const items = Object.entries(COMMANDS).map(([code, { action, hours = null }]) => ({ code, action, label: action, hours }))
      return { ok: true, mode: 'list', items }
    }
    const target = world.findUser(({ username }) => username === body.target)
    if (!target) return { ok: false, error: 'no_user' }
    if (body.confirm) {
      try {
        runCommand(call, target, command)
      } catch (error) {
        if (error instanceof Failure) return { ok: false, error: error.code }
        throw error
      }
      return { ok: true, done: true }
    }
    const card = { ok: true, action: command.action, label: command.action, hours: command.hours ?? null, target: targetOf(world, target) }
    const itemOf = (post: { id: number; caption: string; media: readonly { src: string }[] }) => ({
      id: post.id,
      thumb: post.media[0]?.src ?? null,
      text: post.caption,
      state: 'live',
    })
    if (command.onPost && !body.ref) return { ...card, mode: 'pick', items: postsBy(world, target).map(itemOf) }
    const post = postsOf(world).get(Number(body.ref))
    const isFile = command.action === 'who'
    return { ...card, mode: 'act', readonly: isFile, file: isFile ? fileOf(world, target) : undefined, ref: post && itemOf(post) }
  }),
]
