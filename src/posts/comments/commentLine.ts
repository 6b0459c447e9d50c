import { isMe } from '#/account/ownIdentity'
import { serverNow } from '#/core/clock/serverClock'
import type { Failure } from '#/core/net/request/failure'
import { type Seal, sealOf } from '#/core/rules/seal'
import type { StyleLook } from '#/core/rules/styleCatalogue'
import { fieldsOf, numberOf, readList, textOf } from '#/lib/readFields'
import { readName } from '#/people/readName'
import type { Post, TopReply } from '../post'

export interface CommentAuthor {
  /** Negative in samples. */
  id: number
  username: string
  name: string
  avatar: string
  /** A drawn face, used if there is no photo. */
  fallback: string
  gold: boolean
  seal: Seal | null
  style?: StyleLook
}

export interface CommentGif {
  url: string
  /** 0 if the server hasn't sent the size. */
  w: number
  h: number
}

export interface CommentLine {
  /** Negative in samples, and until the server has assigned an id. */
  id: number
  /** The id before that. Code that still has it can find the comment, and its row keeps the same key. */
  clientId?: number
  /** The comment that it replies to. */
  parent: number | null
  author: CommentAuthor
  body: string
  gif: CommentGif | null
  at: number
  likes: number
  liked: boolean
  /** Number of replies, as counted by the server. */
  replies: number
  /** The author of the post likes it. */
  authorLiked: boolean
  removed: boolean
  mine: boolean
  send: 'ok' | 'sending' | 'failed'
  /** Why it couldn't be sent. */
  why?: Failure
}

export const rowKey = ({ id, clientId = id }: CommentLine): number => clientId

function authorOf(value: unknown): CommentAuthor {
  const { id, username, name, avatar, gold, flags, style } = fieldsOf(value)
  const handle = textOf(username) ?? ''
  return {
    id: numberOf(id) ?? 0,
    username: handle,
    name: readName(name) ?? handle,
    avatar: textOf(avatar) ?? '',
    fallback: '',
    gold: gold === true,
    seal: sealOf(fieldsOf(flags)),
    style: style ? (fieldsOf(style) as StyleLook) : undefined,
  }
}

function gifOf(value: unknown): CommentGif | null {
  const { url, w, h } = fieldsOf(value)
  const address = textOf(url)
  return address ? { url: address, w: numberOf(w) ?? 0, h: numberOf(h) ?? 0 } : null
}

/** Converts a comment from the server. Null if it isn't one. */
export function commentFromWire(value: unknown): CommentLine | null {
  const fields = fieldsOf(value)
  const id = numberOf(fields.id)
  if (id === null) return null
  const author = authorOf(fields.author)
  const counts = fieldsOf(fields.counts)
  const removed = fields.removed === true
  return {
    id,
    parent: numberOf(fields.parent_id),
    author,
    body: removed ? '' : (textOf(fields.body) ?? ''),
    gif: removed ? null : gifOf(fields.gif),
    at: numberOf(fields.at) ?? serverNow(),
    likes: numberOf(counts.likes) ?? 0,
    liked: fieldsOf(fields.viewer).liked === true,
    replies: numberOf(counts.replies) ?? 0,
    authorLiked: fields.author_liked === true,
    removed,
    mine: isMe(author.id),
    send: 'ok',
  }
}

/** Throws if there is no list, because that doesn't mean that there are no comments. */
export const commentsFromWire = (list: unknown): CommentLine[] => readList(list, commentFromWire)

/** The comments of a sample post, with their replies. */
export function sampleLines({ top }: Pick<Post, 'top'>, now = serverNow()): CommentLine[] {
  const still = { gif: null, liked: false, removed: false, mine: false, send: 'ok' } as const
  return top.flatMap(({ name, seal, ownerLiked, replies, ...comment }, k) => {
    const toAuthor = (reply: TopReply, id: number) => ({
      id,
      username: reply.username,
      avatar: reply.photo,
      fallback: reply.fallback,
      gold: reply.gold,
      style: reply.style,
    })
    const toTextFields = ({ body, ago, likes }: TopReply) => ({ ...still, body, at: now - ago, likes })
    const id = -(k + 1)
    return [
      {
        ...toTextFields(comment),
        id,
        parent: null,
        author: { ...toAuthor(comment, id), name: name || comment.username, seal: seal ?? null },
        replies: replies.length,
        authorLiked: ownerLiked,
      },
      ...replies.map((reply, j) => {
        const replyId = -(1000 + 100 * k + j)
        return {
          ...toTextFields(reply),
          id: replyId,
          parent: id,
          author: { ...toAuthor(reply, replyId), name: reply.username, seal: null },
          replies: 0,
          authorLiked: false,
        }
      }),
    ]
  })
}
