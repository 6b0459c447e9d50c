import { serverNow } from '#/core/clock/serverClock'
import { createFileUrl, fileOfUrl } from '#/core/media/videoFiles'
import { openDatabase } from '#/core/storage/openDatabase'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { storedPeople, storedPerson } from '#/people/person'
import type { CreatePostFailure } from './createPost'
import type { PostInput } from './postInput'
import { loadOwnEntries, storageOwner } from './storageOwner'
import type { UploadJob } from './uploadJobsStore'

/** Posts that the server doesn't have yet, with their videos. Their upload continues when the app is opened again. */
const uploads = openDatabase('kv-uploads', 'posts')
/** Key that marks a post as given up. Something of it may still be on the server. */
const givenUpKey = (id: string) => `given up ${id}`
/** Key that marks a post as completely sent, so that the server may have it. */
const sentKey = (id: string) => `sent ${id}`
/** Key of the server's refusal. Such a post isn't uploaded again at each start. */
const refusalKey = (id: string) => `refused ${id}`

interface Kept {
  owner: string | null
  /** When it was published. */
  at: number
  input: PostInput
  /** One entry per frame; null for photos, which are in `input`. */
  videos: (Blob | null)[]
}

/** Keeps posts in order, even if they are published at the same moment. */
let last = 0

/** Returns false if there is no room for it on this phone. Rejects if a video can't be read. */
export async function saveUpload(id: string, input: PostInput): Promise<boolean> {
  const at = Math.max(last + 1, serverNow())
  last = at
  const videos = await Promise.all(input.frames.map(async ({ video }) => (video ? fileOfUrl(video) : null)))
  return uploads.write([[id, { owner: storageOwner(), at, input, videos } satisfies Kept]])
}

export const markUploadCancelled = (id: string): Promise<unknown> => uploads.write([[givenUpKey(id), true]])

export const markUploadSent = (id: string): Promise<unknown> => uploads.write([[sentKey(id), true]])

export const saveUploadRefusal = (id: string, fail: CreatePostFailure): Promise<unknown> =>
  uploads.write([[refusalKey(id), fail]], [sentKey(id)])
export const deleteUploadRefusal = (id: string): Promise<unknown> => uploads.write([], [refusalKey(id)])

export const deleteUpload = (id: string): Promise<unknown> => uploads.write([], [id, givenUpKey(id), sentKey(id), refusalKey(id)])

/** Only the ids, without pictures and videos. */
export const uploadIds = async (): Promise<string[]> => (await loadOwnEntries(uploads)).map(([id]) => id)

/** In the order in which they were published, with what has become of them. */
export async function loadUploads(): Promise<{ id: string; input: PostInput; progress: Partial<UploadJob> }[]> {
  const found = new Map(await uploads.read())
  // Last, because another user may sign in while something is being read.
  const entries = await loadOwnEntries(uploads)
  const publishedAt = (value: unknown) => numberOf(fieldsOf(value).at) ?? 0
  return entries
    .sort(([, a], [, b]) => publishedAt(a) - publishedAt(b))
    .flatMap(([id, value]) => {
      const kept = fieldsOf(value) as Partial<Kept>
      if (!kept.input || !kept.videos) return []
      const { videos } = kept
      const input = { ...kept.input, author: storedPerson(kept.input.author), tags: storedPeople(kept.input.tags) }
      const frames = input.frames.map((frame, k) => ({ ...frame, video: videos[k] ? createFileUrl(videos[k]) : undefined }))
      const fail = found.get(refusalKey(id)) as CreatePostFailure | undefined
      const progress: Partial<UploadJob> = found.has(givenUpKey(id))
        ? { phase: 'stuck', pct: null, isUnsure: true }
        : { at: publishedAt(value), isUnsure: found.has(sentKey(id)), ...(fail && { phase: 'failed', pct: null, fail }) }
      return [{ id, input: { ...input, frames }, progress }]
    })
}
