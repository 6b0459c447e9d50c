import { fileAt, showFile } from '#/core/media/videoFiles'
import { useSessionStore } from '#/core/net/sessionStore'
import { openDatabase } from '#/lib/openDatabase'
import { fieldsOf } from '#/lib/readFields'
import type { PostInput } from './postInput'

/** Posts that the server doesn't have yet, with their videos: they go on when the app is opened again. */
const uploads = openDatabase('kv-uploads', 'posts')

interface Kept {
  owner: string | null
  input: PostInput
  /** In the places of the frames; null for photos, which lie in the input. */
  videos: (Blob | null)[]
}

const owner = () => useSessionStore.getState().userId

export async function keepUpload(id: string, input: PostInput): Promise<void> {
  const videos = await Promise.all(input.frames.map(async ({ video }) => (video ? fileAt(video) : null)))
  await uploads.write([[id, { owner: owner(), input, videos } satisfies Kept]])
}

export const dropUpload = (id: string): Promise<void> => uploads.write([], [id])

export async function readUploads(): Promise<{ id: string; input: PostInput }[]> {
  const found = await uploads.read()
  return found.flatMap(([id, value]) => {
    const kept = fieldsOf(value) as Partial<Kept>
    if (kept.owner !== owner() || !kept.input || !kept.videos) return []
    const { input, videos } = kept
    const frames = input.frames.map((frame, k) => ({ ...frame, video: videos[k] ? showFile(videos[k]) : undefined }))
    return [{ id, input: { ...input, frames } }]
  })
}
