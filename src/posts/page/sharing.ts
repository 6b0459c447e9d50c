import { buildSettings } from '#/lib/buildSettings'
import type { SharedPost } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import { openThreadWith } from '#/messages/store/openThreadWith'
import { maySend } from '#/messages/thread/threadView'
import type { Person } from '#/people/person'
import type { Post } from '../post'
import { usePostActions } from '../postActions'
import { numberNow } from '../postRecords'

/** Also works for a post that was opened while it was still being uploaded. */
export const postLink = (id: number): string => `https://${buildSettings.publicWebHost}/p/${numberNow(id)}`

/** The post in the form in which a message contains it. */
export const toSharedPost = ({ id, src, art, duration, caption, author, vote }: Post): SharedPost => ({
  id: numberNow(id),
  src,
  art,
  duration,
  caption,
  author: { id: author.id, name: author.name, photo: author.photos[0] ?? '', fallback: author.fallback },
  asks: !!vote,
})

/**
 * Sends a post to people, each in their own conversation. Returns those who get it: some accept no messages, the number of first
 * messages per day is limited, and the user may be restricted.
 */
export async function sendToPeople(post: Post, people: readonly Person[]): Promise<readonly Person[]> {
  const opened = await Promise.all(people.map(({ id }) => openThreadWith(id)))
  const threads = opened.flatMap(({ id }) => (id !== null && maySend(id, '') ? id : []))
  const sent = useMessages.getState().sendPost(threads, toSharedPost(post), '')
  if (sent.length) usePostActions.getState().markShared(post.id, post.shares, sent)
  return people.filter((_, k) => sent.some((thread) => thread === opened[k]!.id))
}
