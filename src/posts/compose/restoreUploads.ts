import { serverNow } from '#/core/clock/serverClock'
import { dedupe } from '#/core/net/request/dedupe'
import { addLocalPost } from './addLocalPost'
import type { PostInput } from './postInput'
import { type UploadJob, useUploadJobsStore } from './uploadJobsStore'
import { loadUploads } from './uploadStorage'

/** Shows a post among the user's own, and adds it to those that `uploadQueue` sends. */
export function addJob(id: string, input: PostInput, progress: Partial<UploadJob> = {}): void {
  const { id: localId, src } = addLocalPost(input)
  const job: UploadJob = { id, localId, at: serverNow(), cover: src, phase: 'sending', pct: 0, input, ...progress }
  useUploadJobsStore.setState(({ jobs, known }) => ({ jobs: [...jobs, job], known: [...known, id] }))
}

/** Adds the posts that were still to be sent, or to be deleted, when the app closed. */
export const restoreUploads = dedupe(async () => {
  for (const { id, input, progress } of await loadUploads())
    if (!useUploadJobsStore.getState().known.includes(id)) addJob(id, input, progress)
})
