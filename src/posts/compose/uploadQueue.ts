import { isSanctionActive, useAccountStore } from '#/core/access/accountStore'
import { runAtServerTime } from '#/core/clock/runAtServerTime'
import { serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { revokeFileUrl } from '#/core/media/videoFiles'
import { onReturnOrReconnect } from '#/core/net/onReturnOrReconnect'
import { useReachability } from '#/core/net/reachability'
import { retryUntilSuccess } from '#/core/net/retry'
import { unsentQueues } from '#/core/net/unsentQueues'
import { onChannelReady } from '#/core/realtime/socket'
import { type UnsentData, waitForState } from '#/core/session/leaving'
import { refreshMe } from '#/core/session/resync'
import { hasSession } from '#/core/session/tokens'
import { newId } from '#/lib/newId'
import { showGoldLimit } from '#/rewards/wallet/showGoldLimit'
import { useWalletStore } from '#/rewards/walletStore'
import { startOverlayActivity, whenFree } from '#/ui/interruptions/queue'
import { deletePost, provideStopUpload } from '../ownPosts'
import type { Post } from '../post'
import { cachedPost } from '../postRecords'
import { type CreatePostOutcome, createPost } from './createPost'
import type { PostInput } from './postInput'
import { addJob, restoreUploads } from './restoreUploads'
import { hasFailed, type UploadJob, useUploadJobsStore } from './uploadJobsStore'
import {
  deleteUpload,
  deleteUploadRefusal,
  markUploadCancelled,
  markUploadSent,
  saveUpload,
  saveUploadRefusal,
  uploadIds,
} from './uploadStorage'

interface Upload {
  stop: AbortController
  /** The server has received everything, so it is too late to stop. */
  sent: boolean
  outcome: Promise<CreatePostOutcome>
}
/** By the job's id. */
const uploads = new Map<string, Upload>()

const currentJobs = () => useUploadJobsStore.getState().jobs
const findJob = (id: string) => currentJobs().find((job) => job.id === id)

function updateJob(id: string, changes: Partial<UploadJob>): void {
  useUploadJobsStore.setState(({ jobs }) => ({ jobs: jobs.map((job) => (job.id === id ? { ...job, ...changes } : job)) }))
}

function removeJob(id: string): void {
  void deleteUpload(id)
  useUploadJobsStore.setState(({ jobs }) => ({ jobs: jobs.filter((job) => job.id !== id) }))
}

/** The user has published it, and the server has neither accepted nor refused it. */
const isUnsent = ({ phase, fail }: UploadJob) =>
  phase === 'sending' || phase === 'squeezing' || phase === 'working' || (phase === 'failed' && !!fail?.waiting)

/** Whether the user hasn't given it up. */
const isWanted = (id: string) => currentJobs().some((job) => job.id === id && isUnsent(job))

/** All posts are in one queue: see `unsentQueues.ts`. */
const queues = unsentQueues<'posts', UploadJob>({
  unsent: () => currentJobs().filter(isUnsent),
  keyOf: ({ id }) => id,
  // Otherwise, videos would be compressed again in vain.
  mustWait: ({ phase }) => phase === 'failed' && (!hasSession() || useReachability.getState().isUnreachable),
  send: sendJob,
  // A failed post doesn't block the next one.
  onFailure: () => true,
  // Nor does one that the user gives up.
  othersWait: ({ id }) => waitForState(useUploadJobsStore, () => !isWanted(id)),
})
const sendUploads = () => queues.sendAll('posts')

/**
 * Shows a post among the user's own at once, and sends it after those that were published before. Resolves as soon as closing the app can't
 * lose it, so that its draft can be deleted.
 */
export async function publishPost(input: PostInput): Promise<void> {
  const id = newId()
  addJob(id, input)
  const storing = saveUpload(id, input).catch(() => false)
  void sendUploads()
  const isStored = await storing
  // It may have arrived or been given up before it was stored.
  if ((findJob(id)?.localId ?? 1) > 0) return void deleteUpload(id)
  if (isStored) return
  updateJob(id, { unstored: true })
  await waitForState(useUploadJobsStore, () => (findJob(id)?.localId ?? 0) > 0)
}

/** Continues what was running or waiting when the app closed, in the order in which the posts were published. */
export async function resumeUploads(): Promise<void> {
  await restoreUploads()
  retryHeld()
  retryStuck()
  void sendUploads()
}

function releaseVideos({ frames }: PostInput): void {
  for (const { video } of frames) if (video) revokeFileUrl(video)
}

/** Throws if the connection failed, and not the post. */
async function sendJob({ id, input, localId, isUnsure }: UploadJob): Promise<void> {
  const local = cachedPost(localId)
  if (!local) return removeJob(id)
  updateJob(id, { phase: 'sending', pct: 0, fail: undefined })
  const stop = new AbortController()
  const reportProgress = (progress: Partial<UploadJob>) => isWanted(id) && updateJob(id, progress)
  const upload: Upload = {
    stop,
    sent: false,
    outcome: createPost(input, local, id, {
      isUnsure,
      signal: stop.signal,
      onSqueeze: (done, video, videos) => reportProgress({ phase: 'squeezing', pct: Math.round((100 * (video - 1 + done)) / videos) }),
      onUpload: (pct) => {
        if (pct === null && !upload.sent) void markUploadSent(id)
        upload.sent = pct === null
        reportProgress({ phase: upload.sent ? 'working' : 'sending', pct })
      },
    }),
  }
  uploads.set(id, upload)
  const outcome = await upload.outcome
  uploads.delete(id)
  if (!isWanted(id)) return
  haptic(outcome.ok ? 'success' : 'warning')
  if (outcome.ok) {
    const { id: postId, pending } = outcome.post
    void deleteUpload(id)
    releaseVideos(input)
    if (isUnsure) void retryUntilSuccess(refreshMe)
    updateJob(id, { phase: pending ? 'review' : 'done', pct: 100, localId: postId })
    return
  }
  updateJob(id, { phase: 'failed', pct: null, fail: outcome, isUnsure: !outcome.refused && (upload.sent || isUnsure) })
  if (outcome.waiting) throw new Error('the post waits for the connection')
  if (outcome.refused) void saveUploadRefusal(id, outcome)
  awaitRelease()
  if (outcome.why === 'media_cap') whenFree('limit', () => showGoldLimit('media'))
}

export function retryUpload(id: string): void {
  updateJob(id, { phase: 'sending', pct: 0, fail: undefined })
  void deleteUploadRefusal(id)
  void sendUploads()
}

/** Removes a job from the list, unless it is being sent. */
export function dismissUpload(id: string): void {
  if (!uploads.has(id)) removeJob(id)
}

/**
 * Cancels the publication of a post, however far it is. `localId`: the post's own id, because the job may have ended since the user was
 * asked. Returns false if something of the post may be left.
 */
export async function cancelUpload(id: string, localId = findJob(id)?.localId ?? 0): Promise<boolean> {
  const local = cachedPost(localId)
  if (local && !(await deletePost(local))) return false
  dismissUpload(id)
  return true
}

/** Deletes what the server may still have of posts that were given up. */
function retryStuck(): void {
  for (const { id, phase } of currentJobs()) if (phase === 'stuck') void cancelUpload(id)
}

onChannelReady(sendUploads)
onReturnOrReconnect(() => {
  void sendUploads()
  retryStuck()
})

/** The post that the server has made of a job that is being given up; null if there is none. Rejects if that is unknown. */
async function findArrivedPost({ id, input, localId, isUnsure }: UploadJob, upload: Upload | undefined): Promise<Post | null> {
  let outcome = await upload?.outcome
  const local = cachedPost(localId)
  if (!outcome?.ok && !outcome?.refused && (upload?.sent || isUnsure) && local) {
    const onUpload = (pct: number | null) => updateJob(id, { pct })
    // Sending it again with the same key returns what the server has made of it.
    outcome = await createPost(input, local, id, { isUnsure: true, onUpload })
    if (!outcome.ok && !outcome.refused) throw new Error('nobody knows whether it arrived')
  }
  return outcome?.ok ? outcome.post : null
}

/** Neither published nor given up. */
const isUnfinished = ({ phase }: UploadJob) => phase !== 'done' && phase !== 'review'

export const unsentUploads: UnsentData = {
  called: 'leave.uploads',
  joins: true,
  // Offline, the uploads of the last run haven't been continued yet.
  count: async () => {
    const others = (await uploadIds()).filter((id) => !findJob(id))
    return others.length + currentJobs().filter(isUnfinished).length
  },
  send: async () => {
    await resumeUploads()
    for (const { id, phase, fail } of currentJobs()) if (phase === 'failed' && !fail?.refused) retryUpload(id)
    return sendUploads()
  },
}

type TakeBack = Parameters<Parameters<typeof provideStopUpload>[0]>[1]

async function giveUpJob(job: UploadJob, takeBack: TakeBack): Promise<boolean> {
  const { id, input } = job
  // Must come first. From now on, a response is about a post that has to be deleted.
  updateJob(id, { phase: 'leaving', pct: null, fail: undefined })
  const upload = uploads.get(id)
  if (!upload?.sent) upload?.stop.abort()
  // Even if the app closes now, the post isn't published at the next start.
  await markUploadCancelled(id)
  try {
    const arrived = await findArrivedPost(job, upload)
    const isGone = !arrived || (await takeBack(arrived.id))
    if (arrived) void retryUntilSuccess(refreshMe)
    if (!isGone) {
      updateJob(id, { localId: arrived.id })
      throw new Error('still there')
    }
  } catch {
    updateJob(id, { phase: 'stuck', pct: null, isUnsure: true })
    return false
  }
  removeJob(id)
  releaseVideos(input)
  return true
}

const givingUp = new Map<string, Promise<boolean>>()

provideStopUpload((localId, takeBack) => {
  const job = currentJobs().find((upload) => upload.localId === localId)
  if (!job) return Promise.resolve(true)
  const known = givingUp.get(job.id)
  if (known) return known
  const gone = giveUpJob(job, takeBack).finally(() => givingUp.delete(job.id))
  givingUp.set(job.id, gone)
  return gone
})

// Stops the upload of the previous user when another one signs in.
useUploadJobsStore.subscribe(({ jobs }) => {
  for (const [id, { stop }] of uploads) if (!jobs.some((job) => job.id === id)) stop.abort()
})

/**
 * Users look for the post that they have just published. So other sheets, such as gifts, wait until it has arrived and the user has been
 * told.
 */
let letSheetsCome: (() => void) | undefined
useUploadJobsStore.subscribe(({ jobs }) => {
  if (jobs.length && !jobs.some(hasFailed)) letSheetsCome ??= startOverlayActivity('wait')
  else {
    letSheetsCome?.()
    letSheetsCome = undefined
  }
})

/** Sends the posts whose restriction has ended. */
function retryRestricted(): void {
  for (const { id, fail } of currentJobs()) if (fail?.sanction !== undefined && !isSanctionActive(fail.sanction)) retryUpload(id)
}

/** Sends the posts whose restriction or daily limit has ended. With gold, there is no limit. */
function retryHeld(): void {
  const { gold } = useWalletStore.getState()
  for (const { id, fail } of currentJobs()) if (fail?.why === 'media_cap' && (gold || (fail.resetsAt ?? 0) <= serverNow())) retryUpload(id)
  retryRestricted()
  awaitRelease()
}
const whenReleased = runAtServerTime(retryHeld)

function awaitRelease(): void {
  const resetTimes = currentJobs().flatMap(({ fail }) => fail?.resetsAt ?? [])
  // If the server refuses a post although its limit has ended, only the user can try again.
  const next = resetTimes.filter((end) => end > serverNow())
  whenReleased(next.length ? Math.min(...next) : null)
}

useWalletStore.subscribe(({ gold }, before) => {
  if (gold && !before.gold) retryHeld()
})
useAccountStore.subscribe(({ sanctions }, before) => {
  if (sanctions !== before.sanctions) retryRestricted()
})
