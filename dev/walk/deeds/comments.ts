import type { Phone } from '../phone'
import { markOf } from '../wishes'
import { anyPost, type Deeds, pickNth } from './deed'

/** The comments on a post, and what can be done with them. */
function readComments(phone: Phone, n: number) {
  const post = anyPost(phone, n)
  const { threads, ...talk } = phone.app.useCommentsStore.getState()
  const lines = Object.values(threads[post?.id ?? 0]?.by ?? {}).filter(({ removed }) => !removed)
  return { post: post?.id ?? 0, lines, ...talk }
}

export const withComments: Deeds = {
  comments: (phone, n, { newText }) => {
    const { post, write } = readComments(phone, n)
    if (!post) return
    const body = newText('comment')
    write(post, { body, parent: null, author: phone.author })
    return { [`texts.${body}`]: body }
  },
  replies: (phone, n, { newText }) => {
    const { post, lines, write } = readComments(phone, n)
    const line = pickNth(lines, n >> 4)
    if (!line) return
    const body = newText('comment')
    write(post, { body, parent: line.parent ?? line.id, author: phone.author })
    return { [`texts.${body}`]: body }
  },
  likesComment: (phone, n) => {
    const { post, lines, like } = readComments(phone, n)
    const line = pickNth(
      lines.filter(({ send }) => send === 'ok'),
      n >> 4,
    )
    if (!line) return
    like(post, line.id)
    return { [`comments.${post}.${line.id}.liked`]: !line.liked }
  },
  deletesComment: (phone, n) => {
    const { post, lines, remove } = readComments(phone, n)
    const line = pickNth(
      lines.filter(({ mine }) => mine),
      n >> 4,
    )
    if (!line) return
    void remove(post, line.id)
    return { [`texts.${markOf(line.body)}`]: null }
  },
}
