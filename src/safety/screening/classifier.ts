import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { MINUTE } from '#/lib/time'
import type { ClassifierAnswers, ClassifierQuestion, ClassifierReply } from './classifierMessages'
import type { Region } from './cropRegions'
import { useModelLoad } from './modelLoad'
import { noteScreeningSkip } from './skipReason'
import type { Classes } from './verdict'

/** After this many failed attempts in a row, the model isn't loaded again until the user asks for it or the connection returns. */
const MAX_MODEL_LOADS = 3
/** The model has 4.4 MB, which take minutes on a slow connection. */
export const MAX_LOAD_MS = 5 * MINUTE
const MAX_LOOK_MS = 15_000
/** The model takes about 70 MB of memory, so it is removed after this time without a check. */
const UNUSED_MS = MINUTE

/** Runs in a worker, so that the page stays responsive during a check. */
let worker: Worker | null = null
let loading: Promise<boolean> | null = null
/** Attempts to load the model since the last successfully classified picture. */
let loads = 0
onReturnOrReconnect(() => {
  loads = 0
})
let lastId = 0
const waiting = new Map<number, { resolve: (answer: never) => void; reject: (error: Error) => void }>()

function startWorker(): Worker {
  const started = new Worker(new URL('./classifierWorker.ts', import.meta.url), { type: 'module' })
  started.onmessage = ({ data }: MessageEvent<ClassifierReply>) => {
    const { resolve, reject } = waiting.get(data.id) ?? {}
    waiting.delete(data.id)
    if ('failed' in data) reject?.(new Error(data.failed))
    else resolve?.(data.answer as never)
  }
  started.onerror = () => endWorker(new Error('the classifier broke down'))
  return started
}

/** Stops the worker. The next check starts a new one. */
function endWorker(why: Error): void {
  worker?.terminate()
  worker = null
  loading = null
  const unanswered = [...waiting.values()]
  waiting.clear()
  for (const { reject } of unanswered) reject(why)
}

let unusedTimer: ReturnType<typeof setTimeout> | undefined
function endWhenUnused(): void {
  clearTimeout(unusedTimer)
  unusedTimer = setTimeout(() => {
    if (!worker || waiting.size) return
    endWorker(new Error('unused'))
    loads = 0
  }, UNUSED_MS)
}

type Asked<Kind> = Omit<Extract<ClassifierQuestion, { kind: Kind }>, 'kind'>

async function askWorker<Kind extends ClassifierQuestion['kind']>(
  kind: Kind,
  question: Asked<Kind>,
  longest: number,
  give: Transferable[] = [],
) {
  worker ??= startWorker()
  const asking = worker
  const id = ++lastId
  const answer = new Promise<ClassifierAnswers[Kind]>((resolve, reject) => waiting.set(id, { resolve, reject }))
  asking.postMessage({ ...question, kind, id }, give)
  const timer = setTimeout(() => endWorker(new Error('the classifier is stuck')), longest)
  try {
    return await answer
  } catch (error) {
    if (worker === asking) endWorker(error as Error)
    throw error
  } finally {
    clearTimeout(timer)
    endWhenUnused()
  }
}

async function load(): Promise<boolean> {
  loads++
  useModelLoad.setState({ status: 'loading' })
  try {
    // The model is a remote asset. Its path works only when the app's service worker controls this page.
    await (await import('#/updates/assetWorker')).registerAssetWorker()
    if ((await askWorker('load', {}, MAX_LOAD_MS)) === 'ready') {
      useModelLoad.setState({ status: 'loaded' })
      return true
    }
    noteScreeningSkip('no-webgl')
    worker?.terminate()
    worker = null
  } catch {
    noteScreeningSkip('load-failed')
    loading = null
  }
  useModelLoad.setState({ status: 'failed' })
  return false
}

/** Returns whether a classifier is available. Concurrent calls share one load. Phones without WebGL don't try again. */
export async function loadScreeningModel(): Promise<boolean> {
  if (!loading && loads >= MAX_MODEL_LOADS) return false
  loading ??= load()
  return loading
}

/** The user has asked for it, so earlier failures don't count. */
export function retryScreeningModel(): Promise<boolean> {
  loads = 0
  return loadScreeningModel()
}

interface Look {
  /** Transferred to the worker. If missing, the last picture is used again. */
  picture?: ImageBitmap
  region?: Region
  skipFlat?: boolean
}

/** Classifies a picture or a region of it. Returns null if that fails. */
export async function classify(look: Look): Promise<Classes | 'flat' | null> {
  if (!(await loadScreeningModel())) return null
  try {
    const classes = await askWorker('look', look, MAX_LOOK_MS, look.picture ? [look.picture] : [])
    loads = 1
    return classes
  } catch {
    noteScreeningSkip('load-failed')
    return null
  }
}

/** Releases the memory of the last picture, which may be large. */
export function closePicture(): void {
  if (worker) askWorker('close', {}, MAX_LOOK_MS).catch(() => {})
}
