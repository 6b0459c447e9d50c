import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'
import type { CreatePostFailure } from './createPost'
import type { PostInput } from './postInput'

/** One post on its way to the server. */
export interface UploadJob {
  /** Stays the same over restarts, so that the server takes the post once. */
  id: string
  /** The post among the person's own: below 0 until the server has it. */
  localId: number
  cover: string
  /** `squeezing`: a video is made smaller. `working`: all is sent, and the server is busy with it. `review`: there, but not public yet. */
  phase: 'sending' | 'squeezing' | 'working' | 'review' | 'done' | 'failed'
  /** Of the phase; null where nobody knows. */
  pct: number | null
  input: PostInput
  fail?: CreatePostFailure
  /** All of it was sent once, and no answer came: the server may have it. */
  unsure?: boolean
}

/** In the order in which they were published. `uploadQueue` moves them on. */
export const useUploadJobsStore = create<{ jobs: readonly UploadJob[] }>()(() => ({ jobs: [] }))
forgetWithOwner(useUploadJobsStore)
