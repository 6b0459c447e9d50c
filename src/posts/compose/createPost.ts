import { imageBlob } from '#/core/media/imageBlob'
import { fileAt } from '#/core/media/videoFiles'
import { ApiError, apiUpload, isRefusal, uploadedJson } from '#/core/net/apiClient'
import { deedKind } from '#/core/net/deeds'
import { isNotAboutIt } from '#/core/net/tries'
import { fieldsOf, numberOf, textOf } from '#/lib/readFields'
import { serverCityId } from '#/people/citySlug'
import { forgetUserPosts } from '../feed/userPosts'
import { useLocalPosts } from '../localPosts'
import { type Post, toPosts } from '../post'
import type { PostFrameInput, PostInput } from './postInput'
import { transcodeVideo, UncutError } from './transcodeVideo'

const REFUSALS = [
  'video_unavailable',
  'video_codec',
  'video_too_long',
  'video_too_large',
  'not_a_video',
  'video_cover',
  'duplicate',
  'media_cap',
] as const

export interface CreatePostFailure {
  ok: false
  /** `uncut`: this phone couldn't take out of a video what isn't seen of it, and nothing was sent. */
  why: (typeof REFUSALS)[number] | 'uncut' | 'offline'
  /** The server itself has said no. */
  refused?: boolean
  /** It was on its way, and no answer came: there was no network, not enough of it, or a server that takes nothing now. */
  unheard?: boolean
  codec?: string
  maxSeconds?: number
  /** When the limit ends, in epoch ms. */
  resetsAt?: number
}
export type CreatePostOutcome = { ok: true; post: Post } | CreatePostFailure

export interface UploadSteps {
  /** Whole percent; null when all is sent and the server works. */
  onUpload?: (percent: number | null) => void
  /** How much of a video is prepared, from 0 to 1, which one it is, and of how many. */
  onSqueeze?: (done: number, video: number, videos: number) => void
  signal?: AbortSignal
}

const readBlob = async (url: string) => (url.startsWith('data:') ? imageBlob(url) : fileAt(url))

/** Adds frames to a form, one after the other. Rejects rather than send more of a video than is seen of it. */
export async function appendFrames(form: FormData, frames: readonly PostFrameInput[], { onSqueeze, signal }: UploadSteps): Promise<void> {
  const videos = frames.filter(({ video }) => video).length
  let video = 0
  for (const frame of frames) {
    const { trim, crop, shape, check } = frame
    const given = await readBlob(frame.video ?? frame.cover)
    if (frame.video) {
      const place = ++video
      const onProgress = (done: number) => onSqueeze?.(done, place, videos)
      const { blob } = await transcodeVideo(given, { trim, crop, shape, signal, onProgress })
      form.append('files[]', blob, 'clip.mp4')
    } else form.append('files[]', given, 'photo.jpg')
    form.append('checks[]', JSON.stringify(check ?? { level: 'unknown', score: 0, skip: 'read-failed' }))
  }
}

/** The upload's percents as the screens tell them: the last one means that the server works now. */
export const tellPercent = (onUpload: UploadSteps['onUpload']) => (percent: number) => onUpload?.(percent < 100 ? percent : null)

function failureOf(error: unknown, wasSent: boolean): CreatePostFailure {
  if (error instanceof UncutError) return { ok: false, why: 'uncut' }
  const known = error instanceof ApiError && REFUSALS.find((code) => code === error.code)
  // A guest who came in without a network has no account yet when it returns.
  if (!(error instanceof ApiError) || (!known && isNotAboutIt(error))) return { ok: false, why: 'offline', unheard: wasSent }
  const { codec, max_s, resets_at } = fieldsOf(error.body)
  return {
    ok: false,
    why: known || 'offline',
    refused: isRefusal(error),
    codec: textOf(codec) ?? undefined,
    maxSeconds: numberOf(max_s) ?? undefined,
    resetsAt: numberOf(resets_at) ?? undefined,
  }
}

/** Kept until the server has heard it: who has chosen another place, or none, isn't to be shown in their city for a lost call. */
const places = deedKind<{ id: number; city_id: number | null }>('post.place', {
  about: ({ id }) => id,
  call: ({ id, city_id }) => ({ method: 'PATCH', path: `/posts/${id}`, json: { city_id } }),
})

/** A new post stands in its author's city. Another place, or none, is told right after. */
async function putInPlace(post: Post, { place, cityId }: PostInput): Promise<Post> {
  const wanted = place ? cityId : undefined
  const city_id = place ? serverCityId(cityId) : null
  if (wanted === post.author.cityId || city_id === undefined) return post
  const told = await places.tell({ id: post.id, city_id })
  return toPosts([told.is === 'done' ? fieldsOf(told.reply).data : null])[0] ?? post
}

/** Sends a post, and puts the server's in the place of the one on this phone. The same key again is the same post. */
export async function createPost(input: PostInput, local: Post, key: string, steps: UploadSteps = {}): Promise<CreatePostOutcome> {
  let wasSent = false
  try {
    const { frames, caption, ask, tags } = input
    const form = new FormData()
    await appendFrames(form, frames, steps)
    form.append('kind', frames[0]?.video ? 'video' : frames.length ? 'photo' : 'text')
    if (caption) form.append('caption', caption)
    if (ask?.question) form.append('vote_question', ask.question)
    for (const option of ask?.options ?? []) form.append('vote[]', option)
    for (const { id } of tags) if (id > 0) form.append('mentions[]', String(id))

    const options = { idempotencyKey: key, signal: steps.signal, onProgress: tellPercent(steps.onUpload) }
    wasSent = true
    const reply = uploadedJson(await apiUpload('/posts', form, options))
    const [made] = toPosts([reply.data ?? reply])
    if (!made) throw new Error('api: no post in the answer')
    const sent = await putInPlace(made, input)
    // A still of its own comes later: until then there is the one from this phone.
    const post = { ...sent, src: sent.src === sent.video ? local.src : sent.src }
    useLocalPosts.getState().replace(local.id, post)
    forgetUserPosts(post.author.id)
    return { ok: true, post }
  } catch (error) {
    return failureOf(error, wasSent)
  }
}
