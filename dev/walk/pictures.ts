import type { ApiMessage } from '#/messages/wire'
import type { ApiPost } from '#/posts/post'
import { listedPosts, type Phone } from './phone'
import type { Town } from './town'

/** What a user sees, in plain data: once as their phone shows it, and once as the server holds it. */
export type Picture = Record<string, unknown>

const inOrder = <T>(list: Iterable<T>): T[] => [...list].sort((a, b) => (JSON.stringify(a) < JSON.stringify(b) ? -1 : 1))
const byId = (entries: Iterable<readonly [id: number, value: unknown]>): Picture => Object.fromEntries(entries)

export function shownOn({ app }: Phone): Picture {
  const { coins, diamonds, dice } = app.useWalletStore.getState()
  const { grants, worn } = app.useStyleStore.getState()
  const { following, followers } = app.useFollowStore.getState()
  const { ids: blocked, muted } = app.useBlocksStore.getState()
  const { showAge, showOnline } = app.usePrivacyStore.getState()
  const { got, sent, wishes } = app.useGiftsStore.getState()
  const { bio, interests } = app.useProfileStore.getState()
  const { threads } = app.useCommentsStore.getState()
  const actions = app.usePostActions.getState()
  const posts = listedPosts(app)
  const commentsOn = (post: number) =>
    Object.values(threads[post]?.by ?? {})
      .filter(({ removed, author }) => !removed && !blocked.includes(author.id))
      .map(({ id, body, likes, liked, parent }) => [id, body, likes, liked, parent])
  // Messages that arrived while the user deleted their conversation are left only on this phone.
  const isOnlyHere = ({ id }: { id: string }) => id.startsWith('them-')
  const chats = app.useMessages
    .getState()
    .threads.filter(({ blocked, messages }) => !blocked && (!messages.length || !messages.every(isOnlyHere)))
  return {
    coins,
    diamonds,
    dice: inOrder(dice.filter((id) => id !== 'ivory')),
    reactions: inOrder(app.useReactionsStore.getState().owned),
    styles: [grants, worn],
    gifts: [got, sent].map((gifts) => gifts.map(({ gift, who }) => [gift, Number(who)])),
    wishes,
    bio,
    interests: inOrder(interests),
    theme: app.useSettingsStore.getState().theme,
    enterSends: app.useChatSettingsStore.getState().enterSends,
    promos: app.useNotificationsStore.getState().channels.promos,
    ageHidden: !showAge,
    lastSeen: showOnline ? 'everyone' : 'nobody',
    following: inOrder(following),
    followers: inOrder(followers),
    blocked: inOrder(blocked),
    muted: inOrder(muted),
    ownPosts: app.useLocalPosts.getState().ids,
    posts: byId(
      posts.map((post) => [post.id, [post.caption.fa, !!post.archived, app.likesNow(actions, post), app.isLikedNow(actions, post)]]),
    ),
    comments: byId(posts.map(({ id }) => [id, inOrder(commentsOn(id))])),
    chats: byId(
      chats.map(({ id, unread, archived, muted, messages }) => {
        const left = messages.filter((one) => !one.deleted && !one.kind && !isOnlyHere(one))
        const lines = left.map((one) => [Number(one.id), one.text.fa, inOrder((one.reactions ?? []).map(({ emoji }) => emoji))])
        return [id, [unread, archived, muted, ...lines]]
      }),
    ),
  }
}

interface List<Row> {
  data: Row[]
}
interface Gift {
  ref: string
  from?: { id: number }
  to?: { id: number }
}
interface Me {
  bio: string
  interests: string[]
  settings: { theme: string } & Record<'chat' | 'notify' | 'privacy', Picture>
}
interface Comment {
  id: number
  parent_id: number | null
  author: { id: number }
  body: string
  counts: { likes: number }
  viewer: { liked: boolean }
  removed: boolean
}
interface Chat {
  id: number
  with: { id: number }
  unread: number
  archived: boolean
  muted: boolean
}

export async function heldFor({ ask }: Town, { user, app }: Phone): Promise<Picture> {
  const get = <Reply>(path: string) => ask(user, `GET ${path}`) as Promise<Reply>
  const list = async <Row>(path: string) => (await get<List<Row>>(path)).data
  const idsOf = async (path: string) => inOrder((await list<{ id: number }>(path)).map(({ id }) => id))
  const giftsIn = async (path: string) => (await list<Gift>(path)).map(({ ref, from, to }) => [ref, (from ?? to)?.id])
  const { blocked, muted } = await get<Record<'blocked' | 'muted', number[]>>('/me/blocks')
  const { bio, interests, settings } = (await get<{ user: Me }>('/me')).user
  const { coins, diamonds } = await get<Picture>('/me/wallet')
  const { grants, worn } = await get<Picture>('/style')
  const { owned } = await get<{ owned: Record<string, string[]> }>('/games/me')
  const own = await list<ApiPost>(`/users/${user.id}/posts?limit=100`)
  const feed = await list<ApiPost>('/explore?limit=100')
  const posts = [...own, ...feed.filter(({ author }) => author.id !== user.id)]

  async function commentsOn(post: number): Promise<unknown[]> {
    const path = `/posts/${post}/comments?limit=100`
    const lines = await list<Comment>(path)
    const replies = await Promise.all(lines.map(({ id }) => list<Comment>(`${path}&parent=${id}`)))
    return [...lines, ...replies.flat()]
      .filter(({ removed, author }) => !removed && !blocked.includes(author.id))
      .map(({ id, body, counts, viewer, parent_id }) => [id, body, counts.likes, viewer.liked, parent_id])
  }
  async function messagesIn({ id, unread, archived, muted }: Chat): Promise<unknown[]> {
    const messages = (await list<ApiMessage>(`/conversations/${id}/messages?limit=1000`)).reverse()
    // If a message arrives while the user deletes the conversation, the server keeps all of them, and this phone shows only the new one.
    const isLeft = ({ id: message, deleted }: ApiMessage) => !deleted && message > (app.deletedUpTo(id) ?? 0)
    const lines = messages.filter(isLeft).map((one) => [one.id, one.text, inOrder((one.reactions ?? []).map(({ emoji }) => emoji))])
    // The server also counts deleted messages as unread, and those from before the user archived the conversation. The app leaves them out.
    const counted = unread - (app.useMessages.getState().threads.find((thread) => thread.id === id)?.skipped?.count ?? 0)
    const unseen = counted > 0 ? messages.filter(({ sender_id }) => sender_id !== user.id).slice(-counted) : []
    return [unseen.filter(isLeft).length, archived, muted, ...lines]
  }
  const all = [...(await list<Chat>('/conversations?limit=100')), ...(await list<Chat>('/conversations?limit=100&archived=1'))]
  const chats = all.filter((chat) => !blocked.includes(chat.with.id))

  return {
    coins,
    diamonds,
    dice: inOrder(owned.dice ?? []),
    reactions: inOrder(owned.reaction ?? []),
    styles: [grants, worn],
    gifts: [await giftsIn('/me/inventory?kind=gift'), await giftsIn('/me/gifts/sent?')],
    wishes: (await get<{ wishes: string[] }>('/me/gifts/wishes')).wishes,
    bio,
    interests: inOrder(interests),
    theme: settings.theme,
    enterSends: settings.chat.enterSends,
    promos: settings.notify.promos,
    ageHidden: settings.privacy.ageHidden,
    lastSeen: settings.privacy.lastSeen,
    following: await idsOf(`/users/${user.id}/following?limit=100`),
    followers: await idsOf(`/users/${user.id}/followers?limit=100`),
    blocked: inOrder(blocked),
    muted: inOrder(muted),
    ownPosts: own.map(({ id }) => id),
    posts: byId(posts.map(({ id, caption, state, counts, viewer }) => [id, [caption, state === 'archived', counts?.likes, viewer?.liked]])),
    comments: byId(await Promise.all(posts.map(async ({ id }) => [id, inOrder(await commentsOn(id))] as const))),
    chats: byId(await Promise.all(chats.map(async (chat) => [chat.id, await messagesIn(chat)] as const))),
  }
}
