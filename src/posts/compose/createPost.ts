import { useCountsStore } from '#/account/countsStore'
import { serverDayStart } from '#/core/clock/serverDay'
import { imageBlob } from '#/core/media/imageBlob'
import { fileOfUrl } from '#/core/media/videoFiles'
import { apiUpload } from '#/core/net/request/apiClient'
import { ApiError, InvalidResponseError, isRefusal } from '#/core/net/request/apiErrors'
import { type Failure, failureOf } from '#/core/net/request/failure'
import { isSampleId } from '#/core/net/request/sampleIds'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { fieldsOf, numberOf, textOf } from '#/lib/readFields'
import { DAY } from '#/lib/time'
import { isBlocked } from '#/people/blocked'
import { serverCityId } from '#/people/citySlug'
import { useLocalPosts } from '../localPosts'
import { type Post, toPosts } from '../post'
import { keepOwnPictures } from '../postRecords'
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
  /**
   * `uncut`: this phone couldn't remove the hidden parts of a video, and nothing was sent. `too_large`: the pictures are too large together.
   */
  why: (typeof REFUSALS)[number] | 'uncut' | 'too_large' | Failure
  /** The server itself has refused it. */
  refused?: boolean
  /** The network or the server failed, not the post, so it is sent again automatically. */
  waiting?: boolean
  codec?: string
  maxSeconds?: number
  /** The restriction that refused it. */
  sanction?: number
  /** When the limit or restriction ends, in epoch ms. */
  resetsAt?: number
}
export type CreatePostOutcome = { ok: true; post: Post } | CreatePostFailure

export interface UploadSteps {
  /** Whole percent; null once everything has been sent and the server is processing it. */
  onUpload?: (percent: number | null) => void
  /** Progress of preparing a video from 0 to 1, the number of this video, and the number of all videos. */
  onSqueeze?: (done: number, video: number, videos: number) => void
  signal?: AbortSignal
  /** It was sent before without a response, so the user's counts may include it. They have to be read again. */
  isUnsure?: boolean
}

const readBlob = async (url: string) => (url.startsWith('data:') ? imageBlob(url) : fileOfUrl(url))

/** Compressed videos, for the next attempt: compressing one may take longer than the network lasts. */
const compressed = new WeakMap<PostFrameInput, Blob>()

/** Adds frames to a form, one after another. Rejects instead of sending hidden parts of a video. */
export async function appendFrames(form: FormData, frames: readonly PostFrameInput[], { onSqueeze, signal }: UploadSteps): Promise<void> {
  const videos = frames.filter(({ video }) => video).length
  let video = 0
  for (const frame of frames) {
    const { trim, silent, crop, shape, check } = frame
    const given = await readBlob(frame.video ?? frame.cover)
    if (frame.video) {
      const place = ++video
      const onProgress = (done: number) => onSqueeze?.(done, place, videos)
      let blob = compressed.get(frame)
      if (!blob) {
        const result = await transcodeVideo(given, { trim, silent, crop, shape, signal, onProgress })
        blob = result.blob
        // If compressing has failed, the original is sent, and the next attempt tries again.
        if (!result.skip || result.skip === 'no-gain') compressed.set(frame, blob)
      }
      form.append('files[]', blob, 'clip.mp4')
    } else form.append('files[]', given, 'photo.jpg')
    form.append('checks[]', JSON.stringify(check ?? { level: 'unknown', score: 0, skip: 'read-failed' }))
  }
}

/** Reports the upload's progress. 100 percent becomes null, because the server is still processing the post. */
export const reportProgress = (onUpload: UploadSteps['onUpload']) => (percent: number) => onUpload?.(percent < 100 ? percent : null)

const TOO_LARGE = 413

/** A proxy refuses a large request without a code. */
function reasonIn({ code, status }: ApiError, hasVideo: boolean) {
  const tooLarge = hasVideo ? 'video_too_large' : 'too_large'
  return REFUSALS.find((refusal) => refusal === code) ?? (status === TOO_LARGE ? tooLarge : undefined)
}

function outcomeOf(error: unknown, wasSent: boolean, hasVideo: boolean): CreatePostFailure {
  if (error instanceof UncutError) return { ok: false, why: 'uncut' }
  const known = error instanceof ApiError && reasonIn(error, hasVideo)
  // This includes guests who started offline and don't have an account yet when the network returns.
  if (!(error instanceof ApiError) || (!known && !isRefusal(error))) return { ok: false, why: failureOf(error), waiting: wasSent }
  const { codec, max_s, resets_at, sanction_id, until } = fieldsOf(error.body)
  return {
    ok: false,
    why: known || failureOf(error),
    // Some servers answer a daily limit with 429.
    refused: isRefusal(error) || known === 'media_cap',
    codec: textOf(codec) ?? undefined,
    maxSeconds: numberOf(max_s) ?? undefined,
    sanction: error.code === 'sanctioned' ? Number(sanction_id) || undefined : undefined,
    resetsAt: numberOf(resets_at) ?? numberOf(until) ?? (known === 'media_cap' ? serverDayStart() + DAY : undefined),
  }
}

/** A queued write, because a lost request would show the post in the author's city although they have chosen another place, or none. */
const places = queuedWrite<{ id: number; city_id: number | null }>('post.place', {
  changes: ['posts'],
  dedupeKey: ({ id }) => id,
  call: ({ id, city_id }) => ({ method: 'PATCH', path: `/posts/${id}`, json: { city_id } }),
  onRefused: null,
})

/** Changes the place of a published post. Null: it has none. */
export const replacePlace = (id: number, city_id: number | null): void => void places.enqueue({ id, city_id })

/** Called when the author chooses another place. Otherwise, a place that is still waiting to be sent would come back later. */
export function replacePendingPlace(id: number, city_id: number | null): void {
  if (places.pending().some(({ data }) => data.id === id)) replacePlace(id, city_id)
}

/**
 * Without a place of its own, a post shows the city in which its author lives. So the chosen place, or none, is sent right afterwards.
 * `given`: the place in the server's response.
 */
async function sendPlace(post: Post, given: unknown, { place, cityId }: PostInput): Promise<Post> {
  if (place && !cityId) return post
  // A city that the server doesn't know must not become the author's own.
  const city_id = (place && serverCityId(cityId)) ?? null
  if (given !== undefined && post.placeId === city_id) return post
  const { response } = await places.enqueue({ id: post.id, city_id })
  return toPosts([fieldsOf(response).data])[0] ?? post
}

/** Sends a post, and replaces the one on this phone with the server's. Sending it again with the same key doesn't create another post. */
export async function createPost(input: PostInput, local: Post, key: string, steps: UploadSteps = {}): Promise<CreatePostOutcome> {
  const { frames, caption, ask, tags } = input
  let wasSent = false
  try {
    const form = new FormData()
    await appendFrames(form, frames, steps)
    form.append('kind', frames[0]?.video ? 'video' : frames.length ? 'photo' : 'text')
    if (caption) form.append('caption', caption)
    if (ask?.question) form.append('vote_question', ask.question)
    for (const option of ask?.options ?? []) form.append('vote[]', option)
    // The user may have blocked somebody since they tagged them.
    for (const { id } of tags) if (id > 0 && !isSampleId(id) && !isBlocked(id)) form.append('mentions[]', String(id))

    const options = { idempotencyKey: key, changes: ['posts'] as const, signal: steps.signal, onProgress: reportProgress(steps.onUpload) }
    wasSent = true
    const reply = await apiUpload('/posts', form, options)
    const given = reply.data ?? reply
    const [made] = toPosts([given])
    if (!made) throw new InvalidResponseError('api: no post in the answer')
    // At once, because the user's counts may be read again while the place is sent.
    if (!made.pending && !steps.isUnsure) useCountsStore.getState().bumpPosts(1)
    const sent = await sendPlace(made, fieldsOf(given).place, input)
    // The server creates a still of the video later. Until then, the one from this phone is shown.
    const post = { ...sent, src: sent.src === sent.video ? local.src : sent.src }
    keepOwnPictures(sent, local)
    useLocalPosts.getState().replace(local.id, post)
    return { ok: true, post }
  } catch (error) {
    return outcomeOf(
      error,
      wasSent,
      frames.some(({ video }) => video),
    )
  }
}
