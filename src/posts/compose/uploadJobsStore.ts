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
  /** When it was published, or when the user last tried again. */
  at: number
  cover: string
  /**
   * - `sending`, `squeezing`: it is next, being sent, or its video is being compressed.
   * - `working`: everything has been sent, and the server is processing it.
   * - `waiting`: the connection or the server has failed, so it is sent again automatically.
   * - `failed`: the server refuses the post or has often failed at it, this phone can't send it, or it is older than a day. It is sent again
   *   after a tap, or when the limit or restriction ends.
   * - `done`, `review`: it has arrived. In review, it isn't public yet.
   * - `leaving`: the user has given it up, and what the server may have of it is being deleted. `stuck`: that has failed so far.
   */
  phase: 'sending' | 'squeezing' | 'working' | 'waiting' | 'failed' | 'done' | 'review' | 'leaving' | 'stuck'
  /** Progress of the current phase; null if it is unknown. */
  pct: number | null
  input: PostInput
  fail?: CreatePostFailure
  /** Everything was sent once, without a response so far. So the server may have it. */
  isUnsure?: boolean
  /** How often the server has failed at it. Absent before the first attempt since the start. */
  tries?: number
  /** How often it was sent in vain since the start, mostly because the connection broke off. */
  breaks?: number
  /** It has failed so often that it waits for a tap, or for the connection or the user to return. */
  isResting?: true
  /** This phone couldn't store it, so it is lost if the app closes. */
  unstored?: boolean
}

interface UploadJobs {
  /** In the order in which the posts were published. `uploadQueue` processes them. */
  jobs: readonly UploadJob[]
  /** The ids of all jobs since the start. What this phone stores of them may be older than what has become of them. */
  known: readonly string[]
}

export const useUploadJobsStore = create<UploadJobs>()(() => ({ jobs: [], known: [] }))
resetPerUser(useUploadJobsStore)

const UNSENT: readonly UploadJob['phase'][] = ['sending', 'squeezing', 'working', 'waiting']
/** It will be sent, or is being sent. */
export const isUnsent = ({ phase }: UploadJob): boolean => UNSENT.includes(phase)

export const hasFailed = ({ phase }: UploadJob): boolean => phase === 'waiting' || phase === 'failed' || phase === 'stuck'

/**
 * The state of an own post that isn't published yet: it is being uploaded or given up, or one of these has failed. `unsure`: it may have
 * arrived. `held`: it waits for the end of the daily limit.
 */
export type UploadStatus = 'sending' | 'failed' | 'held' | 'unsure' | 'leaving' | 'stuck'

/** Null for a post that the server has. */
export const useUploadOf = (postId: number): UploadStatus | null =>
  useUploadJobsStore(({ jobs }) => {
    const job = postId < 0 && jobs.find(({ localId }) => localId === postId)
    if (!job) return null
    const { phase, fail, isUnsure } = job
    if (phase === 'failed' && fail?.why === 'media_cap') return 'held'
    if (phase === 'waiting' || phase === 'failed') return isUnsure ? 'unsure' : 'failed'
    return phase === 'leaving' || phase === 'stuck' ? phase : 'sending'
  })
