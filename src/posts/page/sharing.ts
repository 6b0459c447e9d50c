import { buildSettings } from '#/core/build/buildSettings'
import type { TextKey } from '#/core/i18n/translate'
import type { SharedPost } from '#/messages/records'
import { isCapped, useMessages } from '#/messages/store/messagesStore'
import { OPEN_ERROR, openThreadWith } from '#/messages/store/openThreadWith'
import { threadById } from '#/messages/store/threads'
import { canSend } from '#/messages/thread/threadView'
import type { Person } from '#/people/person'
import { scene } from '#/ui/kit/pictures/scene'
import type { Post } from '../post'
import { usePostActions } from '../postActions'
import { currentPostId } from '../postRecords'

/** Also works for a post that was opened while it was still being uploaded. */
export const postLink = (id: number): string => `https://${buildSettings.publicWebHost}/p/${currentPostId(id)}`

/** The post in the form in which a message contains it. */
export const toSharedPost = ({ id, src, duration, caption, author, vote }: Post): SharedPost => ({
  id: currentPostId(id),
  src,
  // An own post may have a whole photo in its place, which unsent messages have no room for.
  art: scene(currentPostId(id)),
  duration,
  caption,
  author: { id: author.id, name: author.name, photo: author.photos[0] ?? '', fallback: author.fallback },
  asks: !!vote,
})

/** Sends a post to people, each in their own conversation. Returns those who don't get it, with the reason unless the user has been told. */
export async function sendToPeople(post: Post, people: readonly Person[]): Promise<readonly { person: Person; why: TextKey | null }[]> {
  const opened = await Promise.all(people.map(async (person) => ({ person, ...(await openThreadWith(person.id)) })))
  const threads = opened.flatMap(({ id }) => (id !== null && canSend(id, '') ? id : []))
  const sent = useMessages.getState().sendPost(threads, toSharedPost(post), '')
  if (sent.length) usePostActions.getState().markShared(post.id, post.shares, sent)
  const whyNot = ({ id, reason }: (typeof opened)[number]) => {
    if (reason) return OPEN_ERROR[reason]
    const thread = threadById(id)
    return thread && isCapped(thread) ? 'msg.cap.out' : null
  }
  return opened.flatMap((thread) => (sent.some((id) => id === thread.id) ? [] : { person: thread.person, why: whyNot(thread) }))
}
