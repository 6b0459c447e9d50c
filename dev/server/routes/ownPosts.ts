import { createRequire } from 'node:module'
import { allCities } from '#/core/text/cities'
import type { Taken } from '../fields'
import { type Call, Failure, invalidField, route } from '../route'
import { usersOf } from '../town/bonds'
import { cityId } from '../town/card'
import { scheduleEvent } from '../town/life'
import type { User } from '../world'
import { mayReach } from './chats'
import { keepBytes, keepFile } from './files'
import { actorOf, notifyUser, withdrawPost } from './notifications'
import { cardOf, namedIn, ownPost, type Post, postsOf, publishPost, tagsIn } from './posts'

type Here = Pick<Call, 'world' | 'realtime' | 'user'>

/** Size and length of a video; empty if it can't be read. */
async function readVideo(upload: File): Promise<Partial<Post['media'][number]>> {
  // Loaded only for a video, because it would add a third of a second to each start of the server. `import()` fails once Vite has started it.
  const { ALL_FORMATS, BlobSource, Input }: typeof import('mediabunny') = createRequire(import.meta.url)('mediabunny')
  const input = new Input({ formats: ALL_FORMATS, source: new BlobSource(upload) })
  try {
    const track = await input.getPrimaryVideoTrack()
    const seconds = await input.computeDuration()
    return { duration_ms: Math.round(seconds * 1000), w: await track?.getDisplayWidth(), h: await track?.getDisplayHeight() }
  } catch {
    return {}
  } finally {
    input.dispose()
  }
}

/** Stores uploaded pictures, each with an id. The poster of a video is added later. */
const mediaOf = (call: Pick<Call, 'world'>, files: readonly File[] = []): Promise<Post['media']> =>
  Promise.all(
    files.map(async (upload) => {
      const isVideo = upload.type.startsWith('video/')
      return {
        id: call.world.nextId(),
        kind: isVideo ? 'video' : 'photo',
        src: await keepFile(call, upload),
        ...(isVideo && (await readVideo(upload))),
      }
    }),
  )

/** Null: the post has no place. */
function placeOf(id: unknown): Post['place'] {
  const city = allCities().find(({ id: slug }) => cityId(slug) === Number(id))
  return city ? { id: Number(id), name: city.name } : null
}

const CHANGES = {
  'caption?': 'text:220|null',
  'allow_comments?': 'flag',
  'state?': 'text',
  'city_id?': 'number|null',
  'mentions?': 'number[]',
  'vote_question?': 'text:80|null',
  'vote?': 'text:40[]',
  'keep?': 'number[]',
} as const
type Changes = Taken<typeof CHANGES>

/** The users whom a post tags, or names in its caption, without those whom its author may not reach. */
const peopleIn = ({ world, user }: Here, { mentions = [], caption }: Post) =>
  new Set([...usersOf(world, mentions).filter((person) => mayReach(world, user, person)), ...namedIn(world, user, caption)])

/** Notifies the people in a post, except for those who were in it before. */
function notifyPeople(here: Here, post: Post, before: ReadonlySet<User> = new Set()): void {
  for (const person of peopleIn(here, post))
    if (person !== here.user && !before.has(person))
      notifyUser(here, person, 'post.mention', { actor: actorOf(here.user), postId: post.id })
}

/** Edits a post and records its earlier version. New pictures are added after the remaining ones. */
function editPost(here: Here, post: Post, changes: Changes, added: Post['media'] = []): void {
  const { caption, allow_comments, state, city_id, mentions, vote_question, vote, keep } = changes
  if (vote && post.vote?.votes.size) throw new Failure(409, 'poll_answered')
  const before = peopleIn(here, post)
  const media = keep ? [...keep.flatMap((id) => post.media.find((frame) => Number(frame.id) === id) ?? []), ...added] : post.media
  if (post.media.length && !media.length) throw new Failure(409, 'last_frame')
  if (media.length > 6) throw new Failure(409, 'too_many_frames')

  const changed = Object.entries({
    caption,
    media: keep,
    vote: vote ?? vote_question,
    comments: allow_comments,
    place: city_id,
    mentions,
    state,
  })
    .filter(([, value]) => value !== undefined)
    .map(([key]) => key)
  const at = Date.now()
  post.edits = [{ id: (post.edits?.length ?? 0) + 1, changed, at, before: { caption: post.caption } }, ...(post.edits ?? [])]
  if (changed.some((key) => key !== 'state' && key !== 'comments')) post.edited_at = at
  if (caption !== undefined) Object.assign(post, { caption: caption ?? '', tags: tagsIn(caption ?? '') })
  if (state === 'archived' || state === 'live') post.state = state
  if (allow_comments !== undefined) post.allow_comments = allow_comments
  if (city_id !== undefined) post.place = placeOf(city_id)
  if (mentions) post.mentions = mentions
  if (vote)
    post.vote =
      vote.length > 1 ? { question: vote_question ?? post.vote?.question ?? null, options: vote, votes: new Map(), closes_at: null } : null
  else if (vote_question !== undefined && post.vote) post.vote.question = vote_question
  post.media = media
  if (post.state === 'archived') withdrawPost(here.world, post.id)
  else notifyPeople(here, post, before)
}

const FRAMES = { 'files?': 'file[]', 'checks?': 'text[]' } as const
const NEW_POST = {
  ...FRAMES,
  kind: 'text',
  'caption?': 'text:220|null',
  'vote_question?': 'text:80|null',
  'vote?': 'text:40[]',
  'mentions?': 'number[]',
} as const

export const ownPosts = [
  /** A form from the composer: files in order, a caption, and a poll with its options. */
  route('POST /posts', NEW_POST, async (call) => {
    const { world, user } = call
    const { files, checks, caption, vote_question = null, vote: options = [], mentions = [] } = call.body
    const media = await mediaOf(call, files)
    if (!media.length && !caption) throw invalidField('caption', 'empty')
    const vote = options.length ? { question: vote_question, options, votes: new Map(), closes_at: null } : null
    const post = publishPost(world, user, { caption: caption ?? '', media, checks, vote, mentions })
    notifyPeople(call, post)
    scheduleEvent(world, 'posts.published', 10, { post: post.id })
    return { data: cardOf(world, post, user) }
  }),
  route('PATCH /posts/:id', CHANGES, (call) => {
    const post = ownPost(call)
    editPost(call, post, call.body)
    return { data: cardOf(call.world, post, call.user) }
  }),
  /** The same with new pictures. */
  route('POST /posts/:id/edit', { ...FRAMES, ...CHANGES }, async (call) => {
    const post = ownPost(call)
    const { files, checks: _, keep = [], ...changes } = call.body
    editPost(call, post, { ...changes, keep }, await mediaOf(call, files))
    return { data: cardOf(call.world, post, call.user) }
  }),
  /** A page sends the poster of a video, because the server can't decode videos (`stills.ts`). */
  route('POST /stills', { clip: 'text', still: 'text' }, ({ world, body }) => {
    const poster = keepBytes(world, Buffer.from(body.still.replace(/^.*,/, ''), 'base64'), 'image/jpeg')
    for (const { media } of postsOf(world).values()) for (const frame of media) if (body.clip.endsWith(frame.src)) frame.poster ??= poster
  }),
  route('GET /posts/:id/edits', (call) => ({ data: ownPost(call).edits ?? [] })),
]
