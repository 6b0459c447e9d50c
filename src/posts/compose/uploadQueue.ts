import { useCountsStore } from '#/account/countsStore'
import { haptic } from '#/core/device/haptics'
import { releaseFile } from '#/core/media/videoFiles'
import { newId } from '#/lib/newId'
import { holdSheets } from '#/rewards/celebrations/sheetQueue'
import { showGoldLimit } from '#/rewards/wallet/showGoldLimit'
import { useWalletStore } from '#/rewards/walletStore'
import { useLocalPosts } from '../localPosts'
import { deletePost, provideStopUpload } from '../ownPosts'
import { addLocalPost } from './addLocalPost'
import { type CreatePostOutcome, createPost } from './createPost'
import { dropUpload, keepUpload, readUploads } from './keptUploads'
import type { PostInput } from './postInput'
import { type UploadJob, useUploadJobsStore } from './uploadJobsStore'

interface Running {
  id: string
  stop: AbortController
  /** The server has all of it: too late to stop. */
  sent: boolean
  outcome: Promise<CreatePostOutcome>
}
let running: Running | null = null

const jobsNow = () => useUploadJobsStore.getState().jobs

function patch(id: string, changes: Partial<UploadJob>): void {
  useUploadJobsStore.setState(({ jobs }) => ({ jobs: jobs.map((job) => (job.id === id ? { ...job, ...changes } : job)) }))
}

function removeJob(id: string): void {
  useUploadJobsStore.setState(({ jobs }) => ({ jobs: jobs.filter((job) => job.id !== id) }))
}

function enqueue(id: string, input: PostInput): void {
  const { id: localId, src } = addLocalPost(input)
  const job: UploadJob = { id, localId, cover: src, phase: 'sending', pct: 0, input }
  useUploadJobsStore.setState(({ jobs }) => ({ jobs: [...jobs, job] }))
}

/** Shows a post among the person's own at once, and sends it as soon as those before it are through. */
export function publishPost(input: PostInput): void {
  const id = newId()
  enqueue(id, input)
  void keepUpload(id, input)
    .catch(() => {})
    // It may have arrived before it was kept.
    .then(() => (jobsNow().some((job) => job.id === id && job.localId < 0) ? undefined : dropUpload(id)))
  void runUploadQueue()
}

/** What was on its way when the app ended goes on. */
export async function resumeUploads(): Promise<void> {
  for (const { id, input } of await readUploads()) if (!jobsNow().some((job) => job.id === id)) enqueue(id, input)
  void runUploadQueue()
}

function releaseVideos({ frames }: PostInput): void {
  for (const { video } of frames) if (video) releaseFile(video)
}

async function send({ id, input, localId, unsure }: UploadJob): Promise<void> {
  const local = useLocalPosts.getState().posts.find((post) => post.id === localId)
  if (!local) return forgetUpload(id)
  const stop = new AbortController()
  const run: Running = {
    id,
    stop,
    sent: false,
    outcome: createPost(input, local, id, {
      signal: stop.signal,
      onSqueeze: (done, video, videos) => patch(id, { phase: 'squeezing', pct: Math.round((100 * (video - 1 + done)) / videos) }),
      onUpload: (pct) => {
        run.sent = pct === null
        patch(id, { phase: run.sent ? 'working' : 'sending', pct })
      },
    }),
  }
  running = run
  const outcome = await run.outcome
  running = null
  if (!jobsNow().some((job) => job.id === id)) return
  if (outcome.ok) {
    const { id: localId, pending } = outcome.post
    void dropUpload(id)
    releaseVideos(input)
    if (!pending) useCountsStore.getState().bumpPosts(1)
    patch(id, { phase: pending ? 'review' : 'done', pct: 100, localId })
  } else {
    patch(id, { phase: 'failed', pct: null, fail: outcome, unsure: !outcome.refused && (run.sent || unsure) })
    if (outcome.why === 'media_cap') showGoldLimit('media')
  }
  haptic(outcome.ok ? 'success' : 'warning')
}

/** Sends what waits, one post after the other. */
export async function runUploadQueue(): Promise<void> {
  if (running) return
  const next = jobsNow().find(({ phase }) => phase === 'sending')
  if (!next) return
  await send(next)
  await runUploadQueue()
}

export function retryUpload(id: string): void {
  patch(id, { phase: 'sending', pct: 0, fail: undefined })
  void runUploadQueue()
}

/** Takes a job off the list. What is being sent stays. */
export function forgetUpload(id: string): void {
  if (running?.id === id) return
  void dropUpload(id)
  removeJob(id)
}

/** The post is not to be published after all. */
export async function giveUpUpload({ id, localId }: UploadJob): Promise<void> {
  if (running?.id === id) return
  const local = useLocalPosts.getState().posts.find((post) => post.id === localId)
  if (!local) forgetUpload(id)
  else if (!(await deletePost(local))) haptic('error')
}

provideStopUpload(async (localId) => {
  const job = jobsNow().find((one) => one.localId === localId)
  if (!job) return null
  const run = running?.id === job.id ? running : null
  if (run && !run.sent) run.stop.abort()
  let outcome = await run?.outcome
  if (jobsNow().some(({ id, unsure }) => id === job.id && unsure)) {
    const local = useLocalPosts.getState().posts.find((post) => post.id === localId)
    // The same key again tells what the server made of it.
    if (local) outcome = await createPost(job.input, local, job.id)
    if (!outcome?.ok && !outcome?.refused) throw new Error('nobody knows whether it arrived')
    if (outcome.ok && !outcome.post.pending) useCountsStore.getState().bumpPosts(1)
  }
  void dropUpload(job.id)
  removeJob(job.id)
  releaseVideos(job.input)
  return outcome?.ok ? outcome.post.id : null
})

// Whoever enters now has nothing to do with what somebody else was sending.
useUploadJobsStore.subscribe(({ jobs }) => {
  if (running && !jobs.some(({ id }) => id === running?.id)) running.stop.abort()
})

/** Whoever has just published looks for their post. Gifts wait until it has arrived and the person was told. */
let letSheetsCome: (() => void) | undefined
useUploadJobsStore.subscribe(({ jobs }) => {
  if (jobs.length && jobs.every(({ phase }) => phase !== 'failed')) letSheetsCome ??= holdSheets()
  else {
    letSheetsCome?.()
    letSheetsCome = undefined
  }
})

useWalletStore.subscribe(({ gold }, before) => {
  if (gold && !before.gold) for (const { id, fail } of jobsNow()) if (fail?.why === 'media_cap') retryUpload(id)
})
