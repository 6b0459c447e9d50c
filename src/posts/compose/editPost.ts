import { apiRequest, apiUpload, hasFields } from '#/core/net/request/apiClient'
import { ApiError, InvalidResponseError, isRefusal } from '#/core/net/request/apiErrors'
import { type Failure, failureOf, mayHaveSucceeded } from '#/core/net/request/failure'
import { perUserMemory } from '#/core/storage/persistedStore'
import { fnv1a } from '#/lib/fnv1a'
import { newId } from '#/lib/newId'
import { fieldsOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { isUploading } from '../ownPosts'
import { type Post, toPosts } from '../post'
import { cacheOwnPost, currentPostId } from '../postRecords'
import { appendFrames, replacePendingPlace, reportProgress, type UploadSteps } from './createPost'
import type { PostFrameInput } from './postInput'
import { UncutError } from './transcodeVideo'

/** The changes to a post. Missing fields stay as they are. */
export interface PostChanges {
  caption?: string
  allowComments?: boolean
  /** Null: no place. */
  cityId?: number | null
  mentions?: number[]
  voteQuestion?: string
  /** An empty list removes the poll. */
  vote?: string[]
  /** The server's ids of the frames to keep, in their order. */
  keep?: number[]
  add?: PostFrameInput[]
  /** The places of the new frames among all frames, in ascending order. */
  addAt?: number[]
}

const REFUSALS = ['poll_answered', 'last_frame', 'too_many_frames', 'words'] as const
/**
 * `uncut`: this phone couldn't remove the hidden parts of a video. `unsure`: the answer was lost, so the changes may have been saved.
 * `partly`: only some of them were saved.
 */
export type EditOutcome = { ok: true } | { ok: false; why: (typeof REFUSALS)[number] | 'uncut' | 'unsure' | 'partly' | Failure }

/** Converts the changes to the server's names. Missing fields aren't sent. */
const toWire = ({ caption, allowComments, cityId, mentions, voteQuestion, vote, keep }: PostChanges) => ({
  caption,
  allow_comments: allowComments,
  city_id: cityId,
  mentions,
  vote_question: voteQuestion,
  vote,
  keep,
})

async function toForm(changes: PostChanges, steps: UploadSteps): Promise<FormData> {
  const form = new FormData()
  await appendFrames(form, changes.add ?? [], steps)
  for (const [name, value] of Object.entries(toWire(changes))) {
    // biome-ignore lint/plugin: the app's own value
    if (Array.isArray(value)) for (const entry of value) form.append(`${name}[]`, String(entry))
    else if (typeof value === 'boolean') form.append(name, value ? '1' : '0')
    else if (value !== undefined) form.append(name, String(value ?? ''))
  }
  return form
}

const memory = perUserMemory(() => ({
  /** Keys of uploads without a response, by their content, so that repeating an edit doesn't add its frames twice. */
  unanswered: new Map<number, string>(),
}))

async function uploadEdit(id: number, changes: PostChanges, form: FormData, { signal, onUpload }: UploadSteps): Promise<unknown> {
  const { unanswered } = memory()
  const edit = fnv1a(JSON.stringify([id, changes]))
  const idempotencyKey = unanswered.get(edit) ?? newId()
  unanswered.set(edit, idempotencyKey)
  try {
    const reply = await apiUpload(`/posts/${id}/edit`, form, {
      idempotencyKey,
      changes: ['posts'],
      signal,
      onProgress: reportProgress(onUpload),
    })
    unanswered.delete(edit)
    return reply
  } catch (error) {
    if (isRefusal(error)) unanswered.delete(edit)
    throw error
  }
}

const emptyOrUndefined = <T>(list: T[] | undefined) => (list?.length === 0 ? list : undefined)

/** The server adds new frames behind the others. Returns all ids in the chosen order. */
function orderFrameIds(ids: readonly number[], addAt: readonly number[]): number[] {
  const order = ids.slice(0, ids.length - addAt.length)
  addAt.forEach((place, k) => {
    order.splice(place, 0, ids[ids.length - addAt.length + k]!)
  })
  return order
}

export async function editPost({ id: known }: Post, changes: PostChanges, steps: UploadSteps = {}): Promise<EditOutcome> {
  if (isUploading(known)) return { ok: false, why: 'busy' }
  const id = currentPostId(known)
  let isPartlySaved = false
  const readSavedPost = async (request: Promise<unknown>): Promise<Post> => {
    const [post] = toPosts([fieldsOf(await request).data])
    if (!post) throw new InvalidResponseError('api: no post in the answer')
    isPartlySaved = true
    return post
  }
  const patchPost = (json: PostChanges) => {
    const call = {
      method: 'PATCH',
      changes: ['posts'],
      json: toWire(json),
      once: true,
      isValidResponse: hasFields,
      signal: steps.signal,
    } as const
    return readSavedPost(apiRequest(`/posts/${id}`, call))
  }
  async function addFrames(): Promise<Post> {
    const post = await readSavedPost(uploadEdit(id, changes, await toForm(changes, steps), steps))
    const ids = post.mediaIds ?? []
    const order = orderFrameIds(ids, changes.addAt ?? [])
    const rest: PostChanges = {
      // An empty list removes all tags or the poll. A form can't contain one, so it is sent separately.
      mentions: emptyOrUndefined(changes.mentions),
      vote: emptyOrUndefined(changes.vote),
      keep: order.some((mediaId, k) => mediaId !== ids[k]) ? order : undefined,
    }
    return Object.values(rest).some(Boolean) ? patchPost(rest) : post
  }
  try {
    if (changes.cityId !== undefined) replacePendingPlace(id, changes.cityId)
    cacheOwnPost(await (changes.add?.length ? addFrames() : patchPost(changes)))
    return { ok: true }
  } catch (error) {
    rethrowBug(error)
    if (error instanceof UncutError) return { ok: false, why: 'uncut' }
    const code = error instanceof ApiError ? error.code : null
    const why = REFUSALS.find((refusal) => refusal === code)
    // The request that the user has cancelled didn't arrive, but earlier ones did.
    const isUnsure = mayHaveSucceeded(error) && !(isPartlySaved && steps.signal?.aborted)
    return { ok: false, why: why ?? (isUnsure ? 'unsure' : isPartlySaved ? 'partly' : failureOf(error)) }
  }
}
