import { fileAt, showFile } from '#/core/media/videoFiles'
import { serverNow } from '#/core/net/serverClock'
import { openDatabase } from '#/lib/openDatabase'
import { fieldsOf, numberOf } from '#/lib/readFields'
import type { CreatePostFailure } from './createPost'
import { keptFor, readOwn } from './keptFor'
import type { PostInput } from './postInput'

/** Posts that the server doesn't have yet, with their videos. Their upload continues when the app is opened again. */
const uploads = openDatabase('kv-uploads', 'posts')
/** Key that marks a post as given up. Something of it may still be on the server. */
const markOf = (id: string) => `given up ${id}`
/** Key that marks a post as completely sent, so that the server may have it. */
const sentMarkOf = (id: string) => `sent ${id}`
/** Key of the server's refusal. Such a post isn't uploaded again at each start. */
const refusalOf = (id: string) => `refused ${id}`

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
export async function keepUpload(id: string, input: PostInput): Promise<boolean> {
  const at = Math.max(last + 1, serverNow())
  last = at
  const videos = await Promise.all(input.frames.map(async ({ video }) => (video ? fileAt(video) : null)))
  return uploads.write([[id, { owner: keptFor(), at, input, videos } satisfies Kept]])
}

export const keepGivenUp = (id: string): Promise<unknown> => uploads.write([[markOf(id), true]])

export const keepSent = (id: string): Promise<unknown> => uploads.write([[sentMarkOf(id), true]])

export const keepRefusal = (id: string, fail: CreatePostFailure): Promise<unknown> =>
  uploads.write([[refusalOf(id), fail]], [sentMarkOf(id)])
export const dropRefusal = (id: string): Promise<unknown> => uploads.write([], [refusalOf(id)])

export const dropUpload = (id: string): Promise<unknown> => uploads.write([], [id, markOf(id), sentMarkOf(id), refusalOf(id)])

interface KeptUpload {
  id: string
  input: PostInput
  givenUp: boolean
  /** The server may have it. */
  unsure: boolean
  /** The server has refused it. */
  fail?: CreatePostFailure
}

/** Only the ids, without pictures and videos. */
export const uploadIds = async (): Promise<string[]> => (await readOwn(uploads)).map(([id]) => id)

/** In the order in which they were published. */
export async function readUploads(): Promise<KeptUpload[]> {
  const own = await readOwn(uploads)
  const found = new Map(await uploads.read())
  const atOf = (value: unknown) => numberOf(fieldsOf(value).at) ?? 0
  return own
    .sort(([, one], [, other]) => atOf(one) - atOf(other))
    .flatMap(([id, value]) => {
      const kept = fieldsOf(value) as Partial<Kept>
      if (!kept.input || !kept.videos) return []
      const { input, videos } = kept
      const frames = input.frames.map((frame, k) => ({ ...frame, video: videos[k] ? showFile(videos[k]) : undefined }))
      const fail = found.get(refusalOf(id)) as CreatePostFailure | undefined
      return [{ id, input: { ...input, frames }, givenUp: found.has(markOf(id)), unsure: found.has(sentMarkOf(id)), fail }]
    })
}
