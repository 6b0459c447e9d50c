import { type Deeds, pickNth } from './deed'

/** Actions of Mina, a user without a phone. `phone` belongs to the user that she follows, blocks or unblocks. */
export const byOthers: Deeds = {
  minaWrites: (_, n, town) =>
    town.askAsMina(`POST /conversations/${pickNth(town.chats, n)}/messages`, { kind: 'text', text: town.newText('message') }),
  minaPublishes: (_, _n, town) => town.publish(town.newText('post')),
  minaLikes: (_, n, town) => town.askAsMina(`POST /posts/${pickNth(town.posts, n)}/like`),
  minaComments: (_, n, town) => town.askAsMina('POST /comments', { post_id: pickNth(town.posts, n), body: town.newText('comment') }),
  minaFollows: ({ user }, _, town) => town.askAsMina(`POST /users/${user.id}/follow`),
  minaBlocks: ({ user }, _, town) => {
    town.wishes.ignoreNames(/^(following|liked)/)
    return town.askAsMina('POST /blocks', { user_id: user.id, kind: 'block' })
  },
  minaDeletesPost: (_, n, town) => {
    town.wishes.ignoreNames(/^texts\.comment/)
    return town.askAsMina(`DELETE /posts/${pickNth(town.posts, n)}`)
  },
  minaLeaves: (_, n, town) => {
    if (n % 8) return
    town.wishes.ignoreNames(/^(texts|following|liked|blocked|muted)/)
    return town.askAsMina('POST /me/delete', { reason: 'other', note: null })
  },
  minaUnblocks: ({ user }, _, town) => town.askAsMina(`DELETE /blocks/${user.id}`),
}
