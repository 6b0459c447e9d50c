import { create } from 'zustand'
import { resetPerUser } from '#/core/storage/persistedStore'
import type { CreatePostFailure } from './createPost'
import type { PostInput } from './postInput'

/** A post that is being uploaded. */
export interface UploadJob {
  /** Stays the same after a restart, so that the server stores the post only once. */
  id: string
  /** The post's id among the user's own. Negative until the server has it. */
  localId: number
  cover: string
  /**
   * `squeezing`: a video is being compressed. `working`: everything has been sent, and the server is processing it. `review`: it has
   * arrived, but isn't public yet. `leaving`: the user has given it up, and what the server may have of it is being deleted. `stuck`: that
   * has failed so far.
   */
  phase: 'sending' | 'squeezing' | 'working' | 'review' | 'done' | 'failed' | 'leaving' | 'stuck'
  /** Progress of the current phase; null if it is unknown. */
  pct: number | null
  input: PostInput
  fail?: CreatePostFailure
  /** Everything was sent once, but there was no response. So the server may have it. */
  isUnsure?: boolean
  /** This phone couldn't store it, so it is lost if the app closes. */
  unstored?: boolean
}

/** In the order in which the posts were published. `uploadQueue` processes them. */
export const useUploadJobsStore = create<{ jobs: readonly UploadJob[] }>()(() => ({ jobs: [] }))
resetPerUser(useUploadJobsStore)

export const hasFailed = ({ phase }: UploadJob): boolean => phase === 'failed' || phase === 'stuck'

/**
 * The state of an own post that isn't published yet: it is being uploaded or given up, or one of these has failed. `unsure`: it may have
 * arrived.
 */
export type UploadStatus = 'sending' | 'failed' | 'unsure' | 'leaving' | 'stuck'

/** Null for a post that the server has. */
export const useUploadOf = (postId: number): UploadStatus | null =>
  useUploadJobsStore(({ jobs }) => {
    const job = postId < 0 && jobs.find(({ localId }) => localId === postId)
    if (!job) return null
    if (job.phase === 'failed' && job.isUnsure) return 'unsure'
    return job.phase === 'failed' || job.phase === 'leaving' || job.phase === 'stuck' ? job.phase : 'sending'
  })
