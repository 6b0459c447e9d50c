import { useCountsStore } from '#/account/countsStore'
import { isSanctionActive, useAccountStore } from '#/core/access/accountStore'
import { runAtServerTime } from '#/core/clock/runAtServerTime'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { revokeFileUrl } from '#/core/media/videoFiles'
import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { useReachability } from '#/core/net/connection/reachability'
import { retryLater, retryUntilSuccess } from '#/core/net/connection/retry'
import { apiRequest } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { MAX_TRIES } from '#/core/net/request/attempts'
import { dedupe } from '#/core/net/request/dedupe'
import { RETRY_PAUSES, unsentQueues } from '#/core/net/writing/unsentQueues'
import { type UnsentData, waitForState } from '#/core/session/leaving'
import { refreshAccount } from '#/core/session/resync'
import { hasSession } from '#/core/session/tokens'
import { newId } from '#/lib/newId'
import { rethrowBug } from '#/lib/rethrowBug'
import { DAY, pause, SECOND } from '#/lib/time'
import { showGoldLimit } from '#/rewards/wallet/showGoldLimit'
import { useWalletStore } from '#/rewards/walletStore'
import { startOverlayActivity, whenFree } from '#/ui/navigation/interruptions/whenFree'
import { useHiddenPosts } from '../hiddenPosts'
import { reloadPost } from '../loadPost'
import { useLocalPosts } from '../localPosts'
import type { Post } from '../post'
import { cachedPost, currentPostId } from '../postRecords'
import { dropCaption } from './captionDraft'
import { type CreatePostOutcome, createPost } from './createPost'
import type { PostInput } from './postInput'
import { addJob, restoreUploads } from './restoreUploads'
import { hasFailed, isUnsent, type UploadJob, useUploadJobsStore } from './uploadJobsStore'
import {
  deleteUpload,
  deleteUploadRefusal,
  markUploadCancelled,
  markUploadSent,
  saveUpload,
  saveUploadRefusal,
  uploadIds,
} from './uploadStorage'

/** The current attempt to send each post, by the job's id. */
const attempts = new Map<string, { stop: AbortController; outcome: Promise<CreatePostOutcome> }>()

const currentJobs = () => useUploadJobsStore.getState().jobs
const findJob = (id: string) => currentJobs().find((job) => job.id === id)
/** The server's ids are positive. */
const hasArrived = (id: string) => (findJob(id)?.localId ?? 0) > 0

function updateJob(id: string, changes: Partial<UploadJob>): void {
  useUploadJobsStore.setState(({ jobs }) => ({ jobs: jobs.map((job) => (job.id === id ? { ...job, ...changes } : job)) }))
}

function removeJob(id: string): void {
  void deleteUpload(id)
  useUploadJobsStore.setState(({ jobs }) => ({ jobs: jobs.filter((job) => job.id !== id) }))
}

/** Each attempt sends the whole video. So after this many, the network must have held for a while before the next one. */
const MAX_BREAKS = 3
const HOLDS = [15 * SECOND, 30 * SECOND, 60 * SECOND]
const holdOf = ({ input, breaks = 0 }: Pick<UploadJob, 'input' | 'breaks'>): number =>
  breaks >= MAX_BREAKS && input.frames.some(({ video }) => video) ? (HOLDS[breaks - MAX_BREAKS] ?? HOLDS.at(-1)!) : 0
/** For how long the network has held, in the steps of `HOLDS`. */
let heldFor = Number.POSITIVE_INFINITY
let holdTimers: ReturnType<typeof setTimeout>[] = []
function endHold(ms: number): void {
  heldFor = ms
  if (currentJobs().some((job) => holdOf(job) === ms)) void sendUploads()
}
useReachability.subscribe(({ isUnreachable }, before) => {
  if (isUnreachable === before.isUnreachable) return
  heldFor = 0
  for (const timer of holdTimers) clearTimeout(timer)
  holdTimers = isUnreachable ? [] : HOLDS.map((ms) => setTimeout(() => endHold(ms), ms))
})

/** Whether the user hasn't given it up. */
const isWanted = (id: string) => currentJobs().some((job) => job.id === id && isUnsent(job))

/** All posts are in one queue: see `unsentQueues.ts`. */
const queues = unsentQueues<'posts', UploadJob>({
  unsent: () => currentJobs().filter(isUnsent),
  keyOf: ({ id }) => id,
  // Otherwise, videos would be compressed again in vain.
  mustWait: (job) => job.phase === 'waiting' && (!hasSession() || useReachability.getState().isUnreachable || holdOf(job) > heldFor),
  send: sendJob,
  // A failed post doesn't block the next one.
  onFailure: () => true,
  // Nor does one that the user gives up.
  othersWait: ({ id }) => waitForState(useUploadJobsStore, () => !isWanted(id)),
  // Each attempt sends the whole video.
  retriesEnd: 'forGood',
  onRetriesEnd: () => {
    for (const { id, phase } of currentJobs()) if (phase === 'waiting') updateJob(id, { isResting: true })
  },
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
  // Only what is new, because an earlier video that has just failed would be compressed again first.
  void queues.sendNew('posts')
  const isStored = await storing
  // It may have arrived or been given up before it was stored.
  if (!findJob(id) || hasArrived(id)) return void deleteUpload(id)
  if (isStored) return
  updateJob(id, { unstored: true })
  await waitForState(useUploadJobsStore, () => hasArrived(id))
}

/** Continues what was running or waiting when the app closed, in the order in which the posts were published. */
export async function resumeUploads(): Promise<void> {
  await restoreUploads()
  retryReleased()
  void deleteStuck()
  void sendUploads()
}

function releaseVideos({ frames }: PostInput): void {
  for (const { video } of frames) if (video) revokeFileUrl(video)
}

/** Throws if the connection failed, and not the post. */
async function sendJob({ id, at, input, localId, isUnsure, breaks = 0, tries = isUnsure ? MAX_TRIES - 1 : 0 }: UploadJob): Promise<void> {
  const local = cachedPost(localId)
  if (!local) return removeJob(id)
  // What was true yesterday may no longer be, so its author decides.
  if (elapsedSince(at) > DAY) return updateJob(id, { phase: 'failed', pct: null, fail: undefined })
  // Over the daily limit, the server would refuse each further post after its whole upload.
  const held = currentJobs().find((job) => job.fail?.why === 'media_cap' && !isReleased(job))
  if (held) return updateJob(id, { phase: 'failed', pct: null, fail: held.fail })
  updateJob(id, { phase: 'sending', pct: 0, fail: undefined, isResting: undefined })
  const stop = new AbortController()
  const reportProgress = (progress: Partial<UploadJob>) => isWanted(id) && updateJob(id, progress)
  const answer = createPost(input, local, id, {
    isUnsure,
    signal: stop.signal,
    onSqueeze: (done, video, videos) => reportProgress({ phase: 'squeezing', pct: Math.round((100 * (video - 1 + done)) / videos) }),
    onUpload: (pct) => {
      if (pct !== null) return reportProgress({ phase: 'sending', pct })
      void markUploadSent(id)
      reportProgress({ phase: 'working', pct, isUnsure: true })
    },
  })
  attempts.set(id, { stop, outcome: answer })
  const outcome = await answer
  attempts.delete(id)
  if (!isWanted(id)) return
  if (outcome.ok) {
    haptic('success')
    const { id: postId, pending } = outcome.post
    void deleteUpload(id)
    releaseVideos(input)
    if (isUnsure) void retryUntilSuccess(refreshAccount)
    updateJob(id, { phase: pending ? 'review' : 'done', pct: 100, localId: postId, isUnsure: false })
    return
  }
  const hasServerFailed = outcome.why === 'server'
  const failures = tries + Number(hasServerFailed)
  // The server may never be able to process it, and each attempt sends the whole video. So then only a tap or the next start sends it again.
  const phase = outcome.waiting && !(hasServerFailed && failures >= MAX_TRIES) ? 'waiting' : 'failed'
  updateJob(id, { phase, pct: null, fail: outcome, tries: failures, breaks: breaks + 1, ...(outcome.refused && { isUnsure: false }) })
  // On a line that never holds for long, only a tap sends it.
  if (holdOf({ input, breaks: breaks + 1 })) updateJob(id, { isResting: true })
  if (phase === 'waiting') throw new Error('the post waits for the connection')
  haptic('warning')
  if (outcome.refused) void saveUploadRefusal(id, outcome)
  awaitRelease()
  if (outcome.why === 'media_cap') whenFree('limit', () => showGoldLimit('media'))
}

/** `at`: when it was last certain that the user wants it published. */
export function retryUpload(id: string, at = serverNow()): void {
  updateJob(id, { at, phase: 'sending', pct: 0, fail: undefined })
  void deleteUploadRefusal(id)
  void sendUploads()
}

/** Removes a job from the list, unless it is being sent. */
export function dismissUpload(id: string): void {
  if (!attempts.has(id)) removeJob(id)
}

/** After a deletion without a response: reads the post until there is one. If it is gone, it disappears from all lists and counts. */
const checkDeletion = dedupe((id: number) =>
  retryLater(() =>
    reloadPost(id).catch((error: unknown) => {
      if (!isRefusal(error)) throw error
      void retryUntilSuccess(refreshAccount)
    }),
  ),
)

/** Returns false if the server may still have it. */
async function deleteFromServer(id: number): Promise<boolean> {
  try {
    await apiRequest(`/posts/${id}`, { method: 'DELETE', changes: ['posts'] })
    return true
  } catch (error) {
    rethrowBug(error)
    if (isRefusal(error)) return error.status === 404
    void checkDeletion(id)
    return false
  }
}

/**
 * The post that the server has made of a job that is being given up; null if there is none. `outcome`: that of the last attempt. Rejects if
 * nobody knows.
 */
async function findArrivedPost({ id, input, localId, isUnsure }: UploadJob, outcome?: CreatePostOutcome): Promise<Post | null> {
  if (outcome?.ok) return outcome.post
  const local = cachedPost(localId)
  if (outcome?.refused || !isUnsure || !local) return null
  // Sending it again with the same key returns what the server has made of it.
  const answer = await createPost(input, local, id, { isUnsure, onUpload: (pct) => updateJob(id, { pct }) })
  if (!answer.ok && !answer.refused) throw new Error('nobody knows whether it arrived')
  return answer.ok ? answer.post : null
}

/** Stops the upload of a post at any point, and deletes what has already arrived. Returns false if something of it may be left. */
const giveUpUpload = dedupe(async (localId: number): Promise<boolean> => {
  const job = currentJobs().find((upload) => upload.localId === localId)
  if (!job) return true
  const { id, input, phase } = job
  // Must come first. From now on, a response is about a post that has to be deleted.
  updateJob(id, { phase: 'leaving', pct: null, fail: undefined })
  const attempt = attempts.get(id)
  // Once everything was sent, it is too late to stop.
  if (phase !== 'working') attempt?.stop.abort()
  // Even if the app closes now, the post isn't published at the next start.
  await markUploadCancelled(id)
  try {
    const arrived = await findArrivedPost(job, await attempt?.outcome)
    const isGone = !arrived || (await deleteFromServer(arrived.id))
    if (arrived) void retryUntilSuccess(refreshAccount)
    if (!isGone) {
      updateJob(id, { localId: arrived.id })
      throw new Error('still there')
    }
  } catch {
    updateJob(id, { phase: 'stuck', pct: null, isUnsure: true })
    if (phase !== 'stuck') void deleteStuckLater()
    return false
  }
  removeJob(id)
  releaseVideos(input)
  return true
})

/** Deletes an own post, however far its publication is. Returns true only if nothing of it is left. */
export async function deletePost(id: number): Promise<boolean> {
  const { pending, archived } = cachedPost(id) ?? {}
  const known = currentPostId(id)
  if (!(known > 0 ? await deleteFromServer(known) : await giveUpUpload(id))) return false
  dropCaption(id)
  for (const listedId of new Set([id, currentPostId(id)])) {
    useLocalPosts.getState().remove(listedId)
    useHiddenPosts.getState().drop(listedId)
  }
  for (const job of currentJobs()) if (job.localId === known) removeJob(job.id)
  // Posts that nobody else could see weren't counted.
  if (known > 0 && !pending && !archived) useCountsStore.getState().bumpPosts(-1)
  return true
}

/** Deletes what the server may still have of posts that were given up. Returns false if something may be left. */
async function deleteStuck(): Promise<boolean> {
  const stuck = currentJobs().filter(({ phase }) => phase === 'stuck')
  const areGone = await Promise.all(stuck.map(({ localId }) => deletePost(localId)))
  return !areGone.includes(false)
}
/** Not for ever, because a post that may have arrived has to be sent again for that. */
const deleteStuckLater = dedupe(async () => {
  for (const wait of RETRY_PAUSES) {
    await pause(wait)
    if (await deleteStuck()) return
  }
})

// Not when the realtime service returns: a network that cuts off long connections would start the same upload again and again.
onReturnOrReconnect(() => {
  void sendUploads()
  void deleteStuck()
})

/** Neither published nor given up. */
const isUnfinished = ({ phase }: UploadJob) => phase !== 'done' && phase !== 'review'

export const unsentUploads: UnsentData = {
  called: 'leave.uploads',
  joins: true,
  // Offline, the uploads of the last run haven't been continued yet.
  count: async () => {
    const others = (await uploadIds()).filter((id) => !useUploadJobsStore.getState().known.includes(id))
    return others.length + currentJobs().filter(isUnfinished).length
  },
  send: async () => {
    // The user is waiting.
    heldFor = Number.POSITIVE_INFINITY
    await resumeUploads()
    for (const { id, phase, fail } of currentJobs()) if (phase === 'failed' && fail && !fail.refused) retryUpload(id)
    const allDeleted = waitForState(useUploadJobsStore, ({ jobs }) => !jobs.some(({ phase }) => phase === 'leaving'))
    return Promise.all([sendUploads(), allDeleted])
  },
}

// Stops the upload of the previous user when another one signs in.
useUploadJobsStore.subscribe(({ jobs }) => {
  for (const [id, { stop }] of attempts) if (!jobs.some((job) => job.id === id)) stop.abort()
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

/** Whether the restriction or the daily limit that has held it back is over. With Gold, there is no limit. */
function isReleased({ fail }: UploadJob): boolean {
  if (fail?.sanction !== undefined) return !isSanctionActive(fail.sanction)
  return fail?.why === 'media_cap' && (useWalletStore.getState().gold || (fail.resetsAt ?? 0) <= serverNow())
}

function retryReleased(): void {
  for (const job of currentJobs()) {
    const { id, at, fail } = job
    // The author expects it at the end of the daily limit, but not if they open the app days later.
    if (isReleased(job)) retryUpload(id, fail?.why === 'media_cap' ? Math.min(fail.resetsAt ?? at, serverNow()) : at)
  }
  awaitRelease()
}
const whenReleased = runAtServerTime(retryReleased)

function awaitRelease(): void {
  const resetTimes = currentJobs().flatMap(({ fail }) => fail?.resetsAt ?? [])
  // If the server refuses a post although its limit has ended, only the user can try again.
  const next = resetTimes.filter((end) => end > serverNow())
  whenReleased(next.length ? Math.min(...next) : null)
}

useWalletStore.subscribe(({ gold }, before) => {
  if (gold && !before.gold) retryReleased()
})
useAccountStore.subscribe(({ sanctions }, before) => {
  if (sanctions !== before.sanctions) retryReleased()
})
