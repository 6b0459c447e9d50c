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

/** How it stands with an own post that isn't published: it comes, it is being given up, or one of the two went wrong. */
export type UploadStanding = 'coming' | 'failed' | 'leaving' | 'stuck'

/** Null for a post that the server has. */
export const useUploadOf = (postId: number): UploadStanding | null =>
  useUploadJobsStore(({ jobs }) => {
    const job = postId < 0 && jobs.find(({ localId }) => localId === postId)
    if (!job) return null
    return job.phase === 'failed' || job.phase === 'leaving' || job.phase === 'stuck' ? job.phase : 'coming'
  })
