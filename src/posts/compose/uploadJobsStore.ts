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
  /**
   * `squeezing`: a video is made smaller. `working`: all is sent, and the server is busy with it. `review`: there, but not public yet.
   * `leaving`: the person has given it up, and what the server may have of it is taken back. `stuck`: that didn't work yet.
   */
  phase: 'sending' | 'squeezing' | 'working' | 'review' | 'done' | 'failed' | 'leaving' | 'stuck'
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

export const isWrong = ({ phase }: UploadJob): boolean => phase === 'failed' || phase === 'stuck'

/** How the upload of an own post stands; null for one that the server has. */
export const useUploadOf = (postId: number): 'coming' | 'wrong' | null =>
  useUploadJobsStore(({ jobs }) => {
    const job = postId < 0 && jobs.find(({ localId }) => localId === postId)
    return job ? (isWrong(job) ? 'wrong' : 'coming') : null
  })
