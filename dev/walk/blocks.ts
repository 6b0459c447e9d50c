import type { Chat } from '../server/routes/chats'
import { blocksOf } from '../server/town/bonds'
import type { User, World } from '../server/world'
import type { App, Phone } from './phone'
import type { startWishes } from './wishes'

interface Block {
  by: number
  whom: number
  from: number
  to: number
}

/** Records the people that these users have blocked, and the times. */
export function watchBlocks(world: World, users: readonly User[], wishes: Pick<ReturnType<typeof startWishes>, 'has'>) {
  const blocks: Block[] = []
  /** The people that each phone hid at the last step. */
  const hidden = new WeakMap<App, { user: User; ids: readonly number[] }>()
  const returned = new Set<string>()
  return {
    /** Call it after each step. */
    checkPhones(phones: readonly Phone[]): void {
      for (const phone of phones) {
        const { app, user } = phone
        const { ids } = app.useBlocksStore.getState()
        const before = hidden.get(app)
        hidden.set(app, { user, ids })
        const isBlocked = (id: number) => blocksOf(world, user).block.has(id) && !wishes.has(phone, `blocked.${id}`, false)
        for (const id of before?.user === user ? before.ids : [])
          if (!ids.includes(id) && isBlocked(id)) returned.add(`a blocked person has returned\n  ${id}, for ${user.name}`)
      }
      for (const by of users) {
        const blocked = blocksOf(world, by).block
        const open = blocks.filter((block) => block.by === by.id && block.to === Number.POSITIVE_INFINITY)
        for (const block of open) if (!blocked.has(block.whom)) block.to = Date.now()
        for (const whom of blocked)
          if (!open.some((block) => block.whom === whom)) blocks.push({ by: by.id, whom, from: Date.now(), to: Number.POSITIVE_INFINITY })
      }
    },
    /** Blocked people whom a phone showed again, and messages that were sent to them. */
    faults: (): string[] => [
      ...returned,
      ...[...world.dataOf('chats', () => new Map<number, Chat>()).values()].flatMap(({ kind, members, messages }) => {
        const isWrong = (sender: number, at: number) =>
          blocks.some(({ by, whom, from, to }) => by === sender && members.includes(whom) && from < at && at < to)
        const wrong = kind === 'direct' ? messages.filter(({ sender_id, at }) => isWrong(sender_id, at)) : []
        return wrong.map(({ text, sender_id }) => `a message went to a blocked person\n  ${text} from ${sender_id}`)
      }),
    ],
  }
}
