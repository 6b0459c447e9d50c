import { serverDayStart } from '#/core/clock/serverDay'
import { MENTION, normalizeHashtag } from '#/core/text/linkTokens'
import { searchTokens } from '#/core/text/match'
import { normalizeText } from '#/core/text/normalize'
import type { ApiPost } from '#/posts/post'
import { type Call, Failure, type Here, invalidField, pageOf, route } from '../route'
import { areApart, friendsOf, usersOf } from '../town/bonds'
import { addToCard, placeOf, userCard } from '../town/card'
import { scheduleEvent } from '../town/life'
import { isInvisible, mayWriteTo } from '../town/privacy'
import type { User, World } from '../world'
import { gifById } from './gifs'
import { actorOf, notifyUser, returnNotifications, type Withdrawn, withdrawActor, withdrawPost, withdrawQuotes } from './notifications'
import { peopleFor, peoplePage, personOf } from './people'
import { isHiddenFrom } from './standing'

type Media = NonNullable<ApiPost['media']>[number]

export interface Post {
  id: number
  author: number
  caption: string
  media: Media[]
  /** Results of the author's phone for each picture, as JSON. */
  checks?: string[]
  at: number
  edited_at: number | null
  state: 'live' | 'archived'
  allow_comments: boolean
  /** In order of arrival. */
  likes: Set<number>
  viewers: Set<number>
  /** When users first viewed it, by their ids. */
  viewedAt?: Map<number, number>
  /** Viewers who browsed invisibly. They count, but aren't listed. */
  unnamed?: Set<number>
  hidden: Set<number>
  /** "user:conversation" for each share, with 0 for shares outside the app. Repeated shares count once. */
  sharings?: Set<string>
  vote: { question: string | null; options: string[]; votes: Map<number, number>; closes_at: number | null } | null
  tags: string[]
  /** Null: no place. Missing: the author's city. */
  place?: ApiPost['place']
  /** Where the author lived when they published it. */
  home: ApiPost['place']
  mentions?: number[]
  edits?: { id: number; changed: string[]; at: number; before: { caption: string } }[]
  /** The subject of the picture, for the residents' comments. */
  topic?: string
  /** The last promotion, with the counts at its start. */
  promo?: { plan: string; at: number; until: number; views: number; likes: number; comments: number }
}

export interface Comment {
  id: number
  post: number
  parent: number | null
  author: number
  body: string
  at: number
  likes: Set<number>
  removed: boolean
  gif?: { url: string; w: number; h: number }
}

export const postsOf = (world: World) => world.dataOf('posts', () => new Map<number, Post>())
export const commentsOf = (world: World) => world.dataOf('comments', () => new Map<number, Comment>())

addToCard((world, { id }) => {
  let posts = 0
  for (const { author, state } of postsOf(world).values()) if (author === id && state === 'live') posts++
  return { counts: { posts } }
})

export const tagsIn = (caption: string): string[] =>
  [...caption.matchAll(/#[\p{L}\p{M}\p{N}_\u200c]+/gu)].map(([tag]) => normalizeHashtag(tag))

export function publishPost(world: World, author: User, post: Partial<Post> & Pick<Post, 'media' | 'caption'>): Post {
  const made: Post = {
    id: post.id ?? world.nextId(),
    author: author.id,
    at: Date.now(),
    edited_at: null,
    state: 'live',
    allow_comments: true,
    likes: new Set(),
    viewers: new Set(),
    hidden: new Set(),
    vote: null,
    tags: tagsIn(post.caption),
    home: placeOf(author).city,
    ...post,
  }
  postsOf(world).set(made.id, made)
  return made
}

/** A post's counts, as shown everywhere. Deleted comments and accounts don't count. */
export interface Figures {
  views: number
  likes: number
  comments: number
  shares: number
}

/** The counts of many posts at once, which reads all comments only once. */
export function figuresOf(world: World, posts: readonly Post[]): Map<number, Figures> {
  const comments = new Map<number, number>()
  for (const { post, removed } of commentsOf(world).values()) if (!removed) comments.set(post, (comments.get(post) ?? 0) + 1)
  const known = (ids: Iterable<number>) => usersOf(world, ids).length
  return new Map(
    posts.map(({ id, viewers, likes, sharings }) => [
      id,
      { views: known(viewers), likes: known(likes), comments: comments.get(id) ?? 0, shares: sharings?.size ?? 0 },
    ]),
  )
}

// Every interaction with a post counts as a view.

export function likePost(here: Here, post: Post, user: User): void {
  if (post.likes.has(user.id)) return
  post.likes.add(user.id)
  post.viewers.add(user.id)
  const author = here.world.users.get(post.author)
  if (author && author !== user) notifyUser(here, author, 'post.like', { actor: actorOf(user), postId: post.id, count: 1 })
}

export function likeComment(here: Here, comment: Comment, user: User): void {
  if (comment.likes.has(user.id)) return
  comment.likes.add(user.id)
  const author = here.world.users.get(comment.author)
  const params = { actor: actorOf(user), postId: comment.post, commentId: comment.id, count: 1 }
  if (author && author !== user) notifyUser(here, author, 'comment.like', params)
}

export function voteOn(post: Post, { id }: User, option: number): void {
  if (!post.vote || post.vote.votes.has(id)) return
  post.vote.votes.set(id, option)
  post.viewers.add(id)
}

/** Records that a user sent a post to a conversation, or with 0 outside the app. */
export function sharePost(post: Post, { id }: Pick<User, 'id'>, conversation = 0): void {
  post.sharings = new Set(post.sharings).add(`${id}:${conversation}`)
  post.viewers.add(id)
}

/** The users whom a text names with "@", without those whom its writer may not reach. */
export function namedIn(world: World, writer: User, text: string): User[] {
  const names = text.match(new RegExp(MENTION, 'gi'))?.map((name) => name.slice(1).toLowerCase())
  if (!names) return []
  return [...world.users.values()].filter((person) => names.includes(person.username.toLowerCase()) && mayWriteTo(world, writer, person))
}

export function commentOn(here: Here, post: Post, author: User, body: string, parent: Comment | null = null, at = Date.now()): Comment {
  const { world } = here
  const comment: Comment = {
    id: world.nextId(),
    post: post.id,
    parent: parent?.id ?? null,
    author: author.id,
    body,
    at,
    likes: new Set(),
    removed: false,
  }
  commentsOf(world).set(comment.id, comment)
  post.viewers.add(author.id)
  const params = { actor: actorOf(author), postId: post.id, commentId: parent?.id ?? comment.id, preview: body }
  const told = new Set([author])
  const notify = (type: string, people: readonly User[]) => {
    for (const person of people) {
      // A block may have closed the post to somebody who has written there.
      if (!told.has(person) && !areApart(world, person, { id: post.author })) notifyUser(here, person, type, params)
      told.add(person)
    }
  }
  if (parent) notify('comment.reply', usersOf(world, [parent.author, ...lastWriters(world, parent, author)]))
  notify('post.comment', usersOf(world, [post.author]))
  notify('post.mention', namedIn(world, author, body))
  return comment
}

/** The three others who have replied last. People who answer each other also reply to the first comment. */
function lastWriters(world: World, { id }: Comment, { id: writer }: User): number[] {
  const replies = [...commentsOf(world).values()].filter(({ parent, author, removed }) => parent === id && author !== writer && !removed)
  return [...new Set(replies.reverse().map(({ author }) => author))].slice(0, 3)
}

const commentsUnder = (world: World, post: Post) => [...commentsOf(world).values()].filter((comment) => comment.post === post.id)

export function cardOf(world: World, post: Post, viewer: User, counts = figuresOf(world, [post]).get(post.id)): ApiPost {
  const { id, media, caption, edited_at, state, allow_comments, likes, vote, tags, promo, home } = post
  const author = userCard(world, world.users.get(post.author)!, viewer)
  const promotedUntil = promo && promo.until > Date.now() ? promo.until : null
  return {
    id,
    kind: media[0]?.kind ?? 'photo',
    media,
    caption: caption || null,
    author,
    counts,
    promoted: promotedUntil !== null,
    promoted_until: promotedUntil,
    state,
    viewer: { liked: likes.has(viewer.id) },
    likers: usersOf(world, likes)
      .filter((person) => !areApart(world, person, viewer))
      .slice(0, 3)
      .map((user) => ({
        id: user.id,
        name: user.name,
        avatar: (user.me.avatar as string) ?? null,
      })),
    allow_comments,
    edited_at,
    vote: vote && {
      question: vote.question,
      options: vote.options,
      counts: countVotes(post),
      mine: vote.votes.get(viewer.id) ?? null,
      closes_at: vote.closes_at,
    },
    tags,
    // An author who hides their city hides it on these posts, too.
    place: post.place === undefined && author.city ? home : post.place,
    mentions: usersOf(world, post.mentions ?? [])
      .filter((person) => !areApart(world, person, { id: post.author }) && !areApart(world, person, viewer))
      .map((person) => userCard(world, person, viewer)),
  }
}

const countVotes = ({ vote }: Post) => vote?.options.map((_, k) => [...vote.votes.values()].filter((choice) => choice === k).length) ?? []

function cardsOf(world: World, posts: readonly Post[], viewer: User): ApiPost[] {
  const figures = figuresOf(world, posts)
  return posts.map((post) => cardOf(world, post, viewer, figures.get(post.id)))
}

/** A post as the payload of a message. */
export function postPayload(world: World, id: number, viewer: User): Record<string, unknown> {
  const post = postsOf(world).get(id)
  if (!post) return { post_id: id, gone: true }
  const { media, caption, author, vote } = cardOf(world, post, viewer)
  const [first] = media ?? []
  return {
    post_id: id,
    src: first?.poster ?? first?.src ?? '',
    duration: first?.duration_ms ? Math.round(first.duration_ms / 1000) : undefined,
    caption,
    author: { id: author.id, name: author.name, photo: author.avatar },
    asks: !!vote,
  }
}

/** Whether a comment is hidden by a block. The post's author still gets it, to delete it. */
const isWithheld = (world: World, { author, post }: Comment, viewer: User) =>
  postsOf(world).get(post)?.author !== viewer.id && areApart(world, viewer, { id: author })

function commentCard(world: World, comment: Comment, viewer: User) {
  const { id, parent, body, at, likes, post, gif } = comment
  // Others may have replied to it, so its place stays.
  const removed = comment.removed || isWithheld(world, comment, viewer)
  const { name, username, avatar, gold, flags, style, id: authorId } = userCard(world, world.users.get(comment.author)!, viewer)
  const replies = [...commentsOf(world).values()].filter(
    (reply) => reply.parent === id && !reply.removed && !isWithheld(world, reply, viewer),
  ).length
  return {
    id,
    parent_id: parent,
    author: { id: authorId, username, name, avatar, gold, flags, style },
    body: removed ? '' : body || null,
    gif: removed ? null : (gif ?? null),
    at,
    edited_at: null,
    counts: { likes: likes.size, replies },
    viewer: { liked: likes.has(viewer.id) },
    author_liked: likes.has(postsOf(world).get(post)?.author ?? 0),
    removed,
  }
}

/** Posts and comments that were removed with an account, and the notifications about its owner. */
export interface GonePosts {
  posts: Post[]
  comments: Comment[]
  notifications?: Withdrawn
}

/** Removes a user's posts and comments with the account, including the replies to them. */
export function forgetPostsOf(world: World, user: User): GonePosts {
  const { id: gone } = user
  const [posts, comments] = [postsOf(world), commentsOf(world)]
  const away: GonePosts = {
    posts: [...posts.values()].filter(({ author }) => author === gone),
    comments: [],
    notifications: withdrawActor(world, user),
  }
  for (const { id } of away.posts) posts.delete(id)
  for (const comment of comments.values()) {
    const { id, author, post, parent } = comment
    if (author !== gone && posts.has(post) && (parent === null || comments.has(parent))) continue
    comments.delete(id)
    away.comments.push(comment)
  }
  return away
}

/** Restores the posts and comments when the user returns, except for comments on content that was deleted meanwhile. */
export function returnPosts(world: World, away: GonePosts): void {
  const [posts, comments] = [postsOf(world), commentsOf(world)]
  for (const post of away.posts) posts.set(post.id, post)
  for (const comment of away.comments) {
    const { id, author, post, parent } = comment
    if (world.users.has(author) && posts.has(post) && (parent === null || comments.has(parent))) comments.set(id, comment)
  }
  if (away.notifications) returnNotifications(world, away.notifications)
}

/** Only its author can open an archived post. After a block, neither of the two users can open the other's posts. */
function postOf({ world, user, params }: Pick<Call, 'world' | 'user' | 'params'>, id: unknown = params.id): Post {
  const post = postsOf(world).get(Number(id))
  const isHidden = post?.state === 'archived' && post.author !== user.id
  if (!post || isHidden || areApart(world, user, { id: post.author })) throw new Failure(404, 'not_found')
  return post
}

export function ownPost(call: Pick<Call, 'world' | 'user' | 'params'>): Post {
  const post = postOf(call)
  if (post.author !== call.user.id) throw new Failure(403, 'forbidden')
  return post
}

function commentById({ world, params }: Pick<Call, 'world' | 'params'>): Comment {
  const comment = commentsOf(world).get(Number(params.id))
  if (!comment) throw new Failure(404, 'not_found')
  return comment
}

const newestFirst = (a: { at: number }, b: { at: number }) => b.at - a.at

/** Friends' posts and new posts first. */
function feedOf(world: World, user: User): Post[] {
  const authors = peopleFor(world, user).filter((person) => !isHiddenFrom(world, person, 'explore'))
  const visible = new Set(authors.map(({ id }) => id)).add(user.id)
  const friends = new Set(friendsOf(world, user).map(({ id }) => id))
  const weight = ({ at, author }: Post) => at + (friends.has(author) ? 12 * 60 * 60_000 : 0)
  return [...postsOf(world).values()]
    .filter(({ state, author, hidden }) => state === 'live' && visible.has(author) && !hidden.has(user.id))
    .sort((a, b) => weight(b) - weight(a))
}

/** Whether two words differ by one letter: added, missing or wrong. */
function differsByLetter(a: string, b: string): boolean {
  let start = 0
  while (start < a.length && a[start] === b[start]) start++
  const [restA, restB] = [a.slice(start), b.slice(start)]
  return restA.slice(1) === restB.slice(1) || restA.slice(1) === restB || restA === restB.slice(1)
}

/** Whether a text contains a word. Ignores Arabic letter variants, half-spaces, and a typing error in longer words. */
function containsWord(text: string, word: string): boolean {
  const folded = normalizeText(text)
  if (folded.includes(word) || folded.replaceAll(' ', '').includes(word.replaceAll(' ', ''))) return true
  return word.length >= 4 && folded.split(/[\s#،.!؟?«»:]+/).some((other) => differsByLetter(other, word))
}

const likesReply = ({ likes }: { likes: Set<number> }, { id }: User) => ({ likes: likes.size, liked: likes.has(id) })

export const posts = [
  route('GET /explore?limit&cursor', (call) => {
    const { world, user } = call
    const today = serverDayStart(Date.now())
    const wasViewedBefore = ({ viewedAt }: Post) => (viewedAt?.get(user.id) ?? today) < today
    const feed = feedOf(world, user)
    const { data, meta } = pageOf([...feed.filter((post) => !wasViewedBefore(post)), ...feed.filter(wasViewedBefore)], call, 24)
    return { data: cardsOf(world, data, user), meta }
  }),
  route('GET /search/posts?q&tag&limit&cursor', (call) => {
    const { world, user, query } = call
    const tag = normalizeText(query.get('tag') ?? '')
    const words = searchTokens(query.get('q') ?? '')
    const found = feedOf(world, user).filter(
      (post) => (!tag || post.tags.some((name) => normalizeText(name) === tag)) && words.every((word) => containsWord(post.caption, word)),
    )
    const { data, meta } = pageOf(tag || words.length ? found : [], call, 24)
    return { data: cardsOf(world, data, user), meta }
  }),
  route('GET /search/tags?q&limit', ({ world, user, query }) => {
    const wanted = normalizeText(query.get('q') ?? '')
    const counts = new Map<string, number>()
    for (const { tags } of feedOf(world, user)) for (const tag of tags) counts.set(tag, (counts.get(tag) ?? 0) + 1)
    const found = [...counts].filter(([slug]) => !wanted || containsWord(slug.replaceAll('_', ' '), wanted.replaceAll('_', ' ')))
    const best = found.sort(([, a], [, b]) => b - a).slice(0, Number(query.get('limit')) || 12)
    return { data: best.map(([slug, posts_count]) => ({ slug, posts_count })) }
  }),
  route('GET /users/:id/posts?limit&cursor', (call) => {
    const { world, user } = call
    const author = personOf(call, call.params.id)
    if (areApart(world, user, author)) throw new Failure(404, 'not_found')
    const own = [...postsOf(world).values()].filter((post) => post.author === author.id && (post.state === 'live' || author === user))
    const { data, meta } = pageOf(own.sort(newestFirst), call, 12)
    return { data: cardsOf(world, data, user), meta }
  }),
  route('POST /posts/views', { ids: 'number[]' }, ({ world, user, body }) => {
    const seen = body.ids.flatMap((id) => postsOf(world).get(id) ?? [])
    // An author's own view counts once, and the response lists these posts.
    const own = seen.filter(({ author, viewers }) => author === user.id && !viewers.has(user.id)).map(({ id }) => id)
    for (const post of seen) {
      if (isInvisible(user) && !post.viewers.has(user.id)) post.unnamed = new Set([...(post.unnamed ?? []), user.id])
      post.viewers.add(user.id)
      post.viewedAt = new Map([[user.id, Date.now()], ...(post.viewedAt ?? [])])
    }
    return { own }
  }),
  route('GET /posts/:id', (call) => ({ data: cardOf(call.world, postOf(call), call.user) })),
  route('DELETE /posts/:id', (call) => {
    const { id } = ownPost(call)
    postsOf(call.world).delete(id)
    withdrawPost(call.world, id)
  }),
  route('POST /posts/:id/like', (call) => {
    const post = postOf(call)
    likePost(call, post, call.user)
    return likesReply(post, call.user)
  }),
  route('DELETE /posts/:id/like', (call) => {
    const post = postOf(call)
    post.likes.delete(call.user.id)
    return likesReply(post, call.user)
  }),
  route('POST /posts/:id/share', (call) => {
    const post = postOf(call)
    sharePost(post, call.user)
    return { shares: post.sharings!.size }
  }),
  route('POST /posts/:id/hide', (call) => {
    postOf(call).hidden.add(call.user.id)
  }),
  route('POST /posts/:id/vote', { option: 'number' }, (call) => {
    const post = postOf(call)
    const { option } = call.body
    if (!post.vote?.options[option]) throw invalidField('option', 'unknown')
    voteOn(post, call.user, option)
    return { counts: countVotes(post), total: post.vote.votes.size }
  }),
  route('GET /posts/:id/likers?limit&cursor', (call) => peoplePage(call, usersOf(call.world, postOf(call).likes))),
  route('GET /posts/:id/viewers?limit&cursor', (call) => {
    const { viewers, unnamed } = postOf(call)
    return peoplePage(
      call,
      usersOf(call.world, viewers).filter(({ id }) => !unnamed?.has(id)),
    )
  }),

  route('GET /posts/:id/comments?limit&cursor&sort&parent', (call) => {
    const { world, user, query } = call
    const post = postOf(call)
    const parent = Number(query.get('parent')) || null
    const all = commentsUnder(world, post)
    const order = { new: newestFirst, top: (a: Comment, b: Comment) => b.likes.size - a.likes.size || b.at - a.at }[query.get('sort') ?? '']
    const { data, meta } = pageOf(all.filter((comment) => comment.parent === parent).sort(order ?? ((a, b) => a.at - b.at)), call, 24)
    return {
      data: data.map((comment) => commentCard(world, comment, user)),
      meta: { ...meta, total: figuresOf(world, [post]).get(post.id)!.comments },
    }
  }),
  route('POST /comments', { post_id: 'number', body: 'text:300|null', 'parent_id?': 'number', 'gif_id?': 'number' }, (call) => {
    const { world, user, body } = call
    const post = postOf(call, body.post_id)
    const text = body.body ?? ''
    if (!post.allow_comments) throw new Failure(403, 'comments_closed')
    const gif = gifById(world, Number(body.gif_id))
    if (!text && !gif) throw invalidField('body', 'empty')
    const parent = commentsOf(world).get(Number(body.parent_id))
    if (parent && isWithheld(world, parent, user)) throw new Failure(404, 'not_found')
    const comment = commentOn(call, post, user, text, parent)
    if (gif) comment.gif = { url: gif.preview, w: gif.w, h: gif.h }
    scheduleEvent(world, 'posts.commented', 12, { comment: comment.id })
    return { id: comment.id, data: commentCard(world, comment, user) }
  }),
  route('POST /comments/:id/like', (call) => {
    const comment = commentById(call)
    postOf(call, comment.post)
    likeComment(call, comment, call.user)
    return likesReply(comment, call.user)
  }),
  route('DELETE /comments/:id/like', (call) => {
    const comment = commentById(call)
    comment.likes.delete(call.user.id)
    return likesReply(comment, call.user)
  }),
  route('DELETE /comments/:id', (call) => {
    const comment = commentById(call)
    const post = postsOf(call.world).get(comment.post)
    if (comment.author !== call.user.id && post?.author !== call.user.id) throw new Failure(403, 'forbidden')
    comment.removed = true
    withdrawQuotes(call.world, comment)
  }),
]
