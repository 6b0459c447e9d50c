import { openAway } from '#/core/device/openExternal'
import { buildSettings } from '#/lib/buildSettings'
import type { SharedPost } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import { openThreadWith } from '#/messages/store/openThreadWith'
import type { Post } from '../post'
import { usePostActions } from '../postActions'

export const postLink = (id: number): string => `https://${buildSettings.publicWebHost}/p/${id}`

export type ShareApp = 'telegram' | 'whatsapp' | 'sms'

/** Opens another app with a text and a link in it. False when there is none. */
export function shareByApp(app: ShareApp, text: string, link: string): Promise<boolean> {
  const both = encodeURIComponent(`${text} ${link}`)
  const address = {
    telegram: `https://t.me/share/url?url=${encodeURIComponent(link)}&text=${encodeURIComponent(text)}`,
    whatsapp: `https://wa.me/?text=${both}`,
    sms: `sms:?body=${both}`,
  }[app]
  return openAway(address)
}

/** The post as a message carries it. */
export const toSharedPost = ({ id, src, art, duration, caption, author, vote }: Post): SharedPost => ({
  id,
  src,
  art,
  duration,
  caption,
  author: { id: author.id, name: author.name, photo: author.photos[0] ?? '', fallback: author.fallback },
  asks: !!vote,
})

/** Sends a post to people, each in their own conversation. Tells whether anybody gets it. */
export async function sendToPeople(post: Post, people: readonly number[]): Promise<boolean> {
  const opened = await Promise.all(people.map(openThreadWith))
  const threads = opened.flatMap(({ id }) => id ?? [])
  const sent = useMessages.getState().sendPost(threads, toSharedPost(post), '')
  if (sent.length) usePostActions.getState().markShared(post.id, post.shares, sent)
  return sent.length > 0
}
