import type { Chat } from '../server/routes/chats'
import { blocksOf } from '../server/town/bonds'
import type { User, World } from '../server/world'

interface Block {
  by: number
  whom: number
  from: number
  to: number
}

/** Remembers whom these users had blocked, and when. */
export function watchBlocks(world: World, users: readonly User[]) {
  const blocks: Block[] = []
  return {
    /** Call it after each step. */
    look(): void {
      for (const by of users) {
        const blocked = blocksOf(world, by).block
        const open = blocks.filter((one) => one.by === by.id && one.to === Number.POSITIVE_INFINITY)
        for (const one of open) if (!blocked.has(one.whom)) one.to = Date.now()
        for (const whom of blocked)
          if (!open.some((one) => one.whom === whom)) blocks.push({ by: by.id, whom, from: Date.now(), to: Number.POSITIVE_INFINITY })
      }
    },
    /** Messages that were sent to somebody whom their author had blocked. */
    faults: (): string[] =>
      [...world.bag('chats', () => new Map<number, Chat>()).values()].flatMap(({ kind, members, messages }) => {
        const isWrong = (sender: number, at: number) =>
          blocks.some(({ by, whom, from, to }) => by === sender && members.includes(whom) && from < at && at < to)
        const wrong = kind === 'direct' ? messages.filter(({ sender_id, at }) => isWrong(sender_id, at)) : []
        return wrong.map(({ text, sender_id }) => `a message went to a blocked person\n  ${text} from ${sender_id}`)
      }),
  }
}
