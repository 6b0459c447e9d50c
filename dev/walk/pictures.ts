import type { ApiMessage } from '#/messages/wire'
import { readName } from '#/people/readName'
import type { ApiPost } from '#/posts/post'
import type { Chat as StoredChat } from '../server/routes/chats'
import { commentsOf, postsOf } from '../server/routes/posts'
import { likesOf } from '../server/town/bonds'
import type { World } from '../server/world'
import { cardOn } from './deeds/games'
import { listedPosts, type Phone } from './phone'
import type { Town } from './town'
import { valuesHeld, valuesShown } from './values'
import { markOf } from './wishes'

/** A user's data in plain form, either as their phone shows it or as the server stores it. */
export type Picture = Record<string, unknown>

const inOrder = <T>(list: Iterable<T>): T[] => [...list].sort((a, b) => (JSON.stringify(a) < JSON.stringify(b) ? -1 : 1))
const byId = (entries: Iterable<readonly [id: number, value: unknown]>): Picture => Object.fromEntries(entries)

/** The places in which two pictures differ, with both values. */
export function findDifferences(shown: unknown, held: unknown, place = ''): [place: string, shown: string, held: string][] {
  const [here, there] = [shown, held].map((value) => JSON.stringify(value) ?? 'nothing') as [string, string]
  if (here === there) return []
  if (![shown, held].every((value) => value && typeof value === 'object' && !Array.isArray(value))) return [[place, here, there]]
  return Object.keys({ ...(shown as Picture), ...(held as Picture) }).flatMap((name) =>
    findDifferences((shown as Picture)[name], (held as Picture)[name], place ? `${place}.${name}` : name),
  )
}

export function readPhonePicture(phone: Phone): Picture {
  const { app } = phone
  const { coins, diamonds, dice } = app.useWalletStore.getState()
  const { grants, worn } = app.useStyleStore.getState()
  const { following, followers } = app.useFollowStore.getState()
  const { ids: blocked, muted } = app.useBlocksStore.getState()
  const { got, sent, wishes } = app.useGiftsStore.getState()
  const { bio, interests } = app.useProfileStore.getState()
  const { threads } = app.useCommentsStore.getState()
  const { active, invites } = app.useGamesHub.getState()
  const actions = app.usePostActions.getState()
  const posts = listedPosts(app)
  const commentsOn = (post: number) =>
    Object.values(threads[post]?.by ?? {})
      .filter(({ removed, author }) => !removed && !blocked.includes(author.id))
      .map(({ id, body, likes, liked, parent }) => [id, { body, likes, liked, parent }] as const)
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
    gifts: [got, sent].map((gifts) => gifts.map(({ gift, who }) => [gift, Number(who) || null])),
    wishes,
    values: valuesShown(phone),
    cards: cardOn(phone),
    active: inOrder((active ?? []).map(({ id }) => Number(id))),
    invites: inOrder(invites.map(({ id }) => id)),
    bio,
    interests: inOrder(interests),
    following: inOrder(following),
    followers: inOrder(followers),
    blocked: inOrder(blocked),
    muted: inOrder(muted.filter((id) => !blocked.includes(id))),
    ownPosts: app.useLocalPosts.getState().ids,
    posts: byId(
      posts.map((post) => [
        post.id,
        {
          caption: post.caption,
          archived: !!post.archived,
          frames: post.mediaIds,
          place: post.placeId ?? null,
          talks: post.allowComments,
          asks: post.vote?.ask ?? null,
          tags: post.tags?.map(({ id }) => id) ?? [],
          likes: app.likesNow(actions, post),
          liked: app.isLikedNow(actions, post),
        },
      ]),
    ),
    comments: byId(posts.map(({ id }) => [id, byId(commentsOn(id))])),
    chats: byId(
      chats.map(({ id, person, unread, archived, muted, messages }) => {
        const left = messages.filter((message) => !message.deleted && !message.kind && !isOnlyHere(message))
        const lines = left.map((message) => [
          Number(message.id),
          message.text,
          inOrder((message.reactions ?? []).map(({ emoji }) => emoji)),
        ])
        return [id, { name: person.name, unread, archived, muted, lines }]
      }),
    ),
  }
}

interface List<Row> {
  data: Row[]
  meta?: { cursor?: unknown }
}
interface Gift {
  ref: string
  from?: { id: number }
  to?: { id: number }
}
interface Me {
  bio: string
  interests: string[]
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
  /** Null after the account was deleted. */
  with: { id: number; name: string; username: string } | null
  unread: number
  archived: boolean
  muted: boolean
}

/** Everything that people have written, by its mark. A text that exists several times is a list. */
function textsIn(world: World): Picture {
  const chats = [...world.dataOf('chats', () => new Map<number, StoredChat>()).values()]
  const all = [
    ...chats.flatMap(({ messages }) => messages.flatMap(({ deleted, text }) => (deleted || !text ? [] : text))),
    ...[...commentsOf(world).values()].flatMap(({ removed, body }) => (removed ? [] : body)),
    ...[...postsOf(world).values()].map(({ caption }) => caption),
  ]
  const marks = new Set(all.map(markOf))
  const named = (mark: string) => all.filter((text) => markOf(text) === mark)
  return Object.fromEntries([...marks].map((mark) => [mark, named(mark).length > 1 ? named(mark) : named(mark)[0]]))
}

/** Also contains what no phone shows: whom the user likes, where they have voted, how they have reacted, `texts`, and the phone's drafts. */
export async function readServerPicture({ callAs, phones, server: { standIn } }: Town, phone: Phone): Promise<Picture> {
  const { user, app } = phone
  const get = <Reply>(path: string) => callAs(user, `GET ${path}`) as Promise<Reply>
  async function list<Row>(path: string, from = ''): Promise<Row[]> {
    const { data, meta } = await get<List<Row>>(path + from)
    return meta?.cursor ? [...data, ...(await list<Row>(path, `&cursor=${meta.cursor}`))] : data
  }
  const idsOf = async (path: string) => inOrder((await list<{ id: number }>(path)).map(({ id }) => id))
  const giftsIn = async (path: string) => (await list<Gift>(path)).map(({ ref, from, to }) => [ref, (from ?? to)?.id])
  const lists = await get<Record<'blocked' | 'muted', number[]>>('/me/blocks')
  // A block or mute that the server has refused applies only on this phone.
  const refused = (kind: 'block' | 'mute') => app.blockNews.refused().flatMap(({ data }) => (data.kind === kind ? data.id : []))
  const blocked = [...new Set([...lists.blocked, ...refused('block')])]
  const muted = [...new Set([...lists.muted, ...refused('mute')])]
  const followsIn = async (name: string) => (await idsOf(`/users/${user.id}/${name}?limit=100`)).filter((id) => !blocked.includes(id))
  const { bio, interests } = (await get<{ user: Me }>('/me')).user
  const { coins, diamonds } = await get<Picture>('/me/wallet')
  const { grants, worn } = await get<Picture>('/style')
  const { owned } = await get<{ owned: Record<string, string[]> }>('/games/me')
  const cards: Picture = {}
  for (const id of Object.keys(cardOn(phone)))
    cards[id] = (await get<{ data: { me: { card: Picture } } }>(`/games/matches/${id}`)).data.me.card
  const own = await list<ApiPost>(`/users/${user.id}/posts?limit=100`)
  const feed = await list<ApiPost>('/explore?limit=100')
  const hidden = [user.id, ...blocked, ...muted]
  const posts = [...own, ...feed.filter(({ author }) => !hidden.includes(author.id))]

  async function commentsOn(post: number): Promise<Picture> {
    const path = `/posts/${post}/comments?limit=100`
    const lines = await list<Comment>(path)
    const replies = await Promise.all(lines.map(({ id }) => list<Comment>(`${path}&parent=${id}`)))
    const left = [...lines, ...replies.flat()].filter(({ removed, author }) => !removed && !blocked.includes(author.id))
    return byId(
      left.map(({ id, body, counts, viewer, parent_id }) => [id, { body, likes: counts.likes, liked: viewer.liked, parent: parent_id }]),
    )
  }
  const reacted: Picture = {}
  async function messagesIn({ id, with: person, unread, archived, muted }: Chat): Promise<Picture> {
    const messages = (await list<ApiMessage>(`/conversations/${id}/messages?limit=1000`)).reverse()
    // If a message arrives while the user deletes the conversation, the server keeps all messages, but this phone shows only the new one.
    const isLeft = ({ id: message, deleted }: ApiMessage) => !deleted && message > (app.deletedUpTo(id) ?? 0)
    const thread = app.useMessages.getState().threads.find((chat) => chat.id === id)
    // The phone loads older messages only when the user scrolls up to them.
    const first = thread?.older === null ? 0 : Number(thread?.messages[0]?.id ?? 0)
    const left = messages.filter(isLeft)
    const lines = left
      .filter((message) => message.id >= first)
      .map((message) => [message.id, message.text, inOrder((message.reactions ?? []).map(({ emoji }) => emoji))])
    for (const message of left) reacted[message.id] = message.reactions?.find(({ user_id }) => user_id === user.id)?.emoji ?? false
    // The server also counts deleted messages as unread, and those in archived conversations. The app leaves them out.
    const unseen = unread > 0 && !archived ? messages.filter(({ sender_id }) => sender_id !== user.id).slice(-unread) : []
    const name = readName(person?.name) ?? person?.username
    return { name, unread: unseen.filter(isLeft).length, archived, muted, lines }
  }
  const all = [...(await list<Chat>('/conversations?limit=100')), ...(await list<Chat>('/conversations?limit=100&archived=1'))]
  // The app doesn't list conversations with people who have deleted their accounts.
  const chats = all.filter((chat) => chat.with && !blocked.includes(chat.with.id))

  return {
    coins,
    diamonds,
    dice: inOrder(owned.dice ?? []),
    reactions: inOrder(owned.reaction ?? []),
    styles: [grants, worn],
    gifts: [await giftsIn('/me/inventory?kind=gift'), await giftsIn('/me/gifts/sent?')],
    wishes: (await get<{ wishes: string[] }>('/me/gifts/wishes')).wishes,
    values: valuesHeld(user, standIn.world),
    cards,
    active: await idsOf('/games/active'),
    invites: (await list<{ id: number; from: { id: number } }>('/games/invites')).flatMap(({ id, from }) =>
      blocked.includes(from.id) ? [] : id,
    ),
    bio,
    interests: inOrder(interests),
    following: await followsIn('following'),
    followers: await followsIn('followers'),
    blocked: inOrder(blocked),
    muted: inOrder(muted.filter((id) => !blocked.includes(id))),
    liked: [...likesOf(standIn.world, user)],
    voted: byId([...postsOf(standIn.world).values()].map(({ id, vote }) => [id, vote?.votes.has(user.id)])),
    reacted,
    texts: textsIn(standIn.world),
    drafts: { [phones.indexOf(phone)]: app.useDraftsStore.getState().drafts.map(({ id }) => id) },
    ownPosts: own.map(({ id }) => id),
    posts: byId(
      posts.map(({ id, caption, state, counts, viewer, media, place, allow_comments, vote, mentions }) => [
        id,
        {
          caption,
          archived: state === 'archived',
          frames: media?.map((frame) => frame.id),
          place: place?.id ?? null,
          talks: allow_comments,
          asks: vote?.question ?? null,
          tags: mentions?.map((person) => person.id) ?? [],
          likes: counts?.likes,
          liked: viewer?.liked,
        },
      ]),
    ),
    comments: byId(await Promise.all(posts.map(async ({ id }) => [id, await commentsOn(id)] as const))),
    chats: byId(await Promise.all(chats.map(async (chat) => [chat.id, await messagesIn(chat)] as const))),
  }
}
