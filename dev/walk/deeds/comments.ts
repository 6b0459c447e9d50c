import type { Phone } from '../phone'
import { markOf } from '../wishes'
import { anyPost, type Deeds, pick } from './deed'

/** The comments on a post, and what can be done with them. */
function comments(phone: Phone, n: number) {
  const post = anyPost(phone, n)
  const { threads, ...talk } = phone.app.useCommentsStore.getState()
  const lines = Object.values(threads[post?.id ?? 0]?.by ?? {}).filter(({ removed }) => !removed)
  return { post: post?.id ?? 0, lines, ...talk }
}

export const withComments: Deeds = {
  comments: (phone, n, { newText }) => {
    const { post, write } = comments(phone, n)
    if (!post) return
    const body = newText('comment')
    write(post, { body, parent: null, author: phone.author })
    return { [`texts.${body}`]: body }
  },
  replies: (phone, n, { newText }) => {
    const { post, lines, write } = comments(phone, n)
    const line = pick(lines, n >> 4)
    if (!line) return
    const body = newText('comment')
    write(post, { body, parent: line.parent ?? line.id, author: phone.author })
    return { [`texts.${body}`]: body }
  },
  likesComment: (phone, n) => {
    const { post, lines, like } = comments(phone, n)
    const line = pick(
      lines.filter(({ send }) => send === 'ok'),
      n >> 4,
    )
    if (!line) return
    like(post, line.id)
    return { [`comments.${post}.${line.id}.liked`]: !line.liked }
  },
  deletesComment: (phone, n) => {
    const { post, lines, remove } = comments(phone, n)
    const line = pick(
      lines.filter(({ mine }) => mine),
      n >> 4,
    )
    if (!line) return
    void remove(post, line.id)
    return { [`texts.${markOf(line.body)}`]: null }
  },
}
