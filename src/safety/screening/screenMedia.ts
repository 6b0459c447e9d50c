import { DamagedClipError } from '#/core/media/clipPictures'
import { duringSession } from '#/core/session/sessionChange'
import { createLock } from '#/lib/createLock'
import { loadScreeningModel, MAX_LOAD_MS, retryScreeningModel } from './classifier'
import { sampleVideoFrames } from './clipFrames'
import { classifyPhotoRegions } from './photoRegions'
import { noteScreeningSkip, type SkipReason } from './skipReason'
import { clipVerdict, explicitScore, photoVerdict, type ScreeningVerdict, UNKNOWN_VERDICT } from './verdict'

const PHOTO_BUDGET_MS = 8000
const CLIP_BUDGET_MS = 20_000
/** Shorter than the total budgets, so that what was checked by then still counts. */
const PHOTO_LOOKS_MS = 7000
const CLIP_LOOKS_MS = 18_000

const DAMAGED_VERDICT: ScreeningVerdict = { ...UNKNOWN_VERDICT, isDamaged: true }

interface PhotoOptions {
  signal?: AbortSignal
}

interface ClipOptions extends PhotoOptions {
  /** Called with the progress, from 0 to 1. */
  onProgress?: (done: number) => void
}

/** Resolves to null and records the reason if the work takes too long. The work itself continues. */
async function withinTime<T>(work: Promise<T>, ms: number, reason: SkipReason): Promise<T | null> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const limit = new Promise<null>((resolve) => {
    timer = setTimeout(() => {
      noteScreeningSkip(reason)
      resolve(null)
    }, ms)
  })
  try {
    return await Promise.race([work, limit])
  } finally {
    clearTimeout(timer)
  }
}

/** Checks run one at a time, in the order of the calls, because they share a classifier that holds one picture. */
const takeTurn = createLock()

type Look = (signal: AbortSignal) => Promise<ScreeningVerdict | null>

/** If the user signs out during a check, the result is `unknown`. Otherwise the file might be published by the next user. */
const checkDuringSession = (look: Look, budgetMs: number, signal?: AbortSignal): Promise<ScreeningVerdict> =>
  duringSession((left) => checkInTurn(look, budgetMs, signal ?? left)).catch(() => UNKNOWN_VERDICT)

async function checkInTurn(look: Look, budgetMs: number, signal: AbortSignal): Promise<ScreeningVerdict> {
  const release = await takeTurn()
  const ready = !signal.aborted && (await withinTime(loadScreeningModel(), MAX_LOAD_MS, 'load-slow'))
  if (!ready || signal.aborted) {
    release()
    return UNKNOWN_VERDICT
  }
  const stop = new AbortController()
  const stopLook = () => stop.abort()
  signal.addEventListener('abort', stopLook)
  const work = look(stop.signal).catch((error) => (error instanceof DamagedClipError ? DAMAGED_VERDICT : null))
  const verdict = await withinTime(work, budgetMs, 'timed-out')
  signal.removeEventListener('abort', stopLook)
  // A check that timed out is told to stop, and the next one begins when it has.
  stopLook()
  void work.then(release)
  return verdict ?? UNKNOWN_VERDICT
}

/** Starts to load the classifier before it is needed. Call it when the user opens a picker or asks for another attempt. */
export const warmScreening = (): void => void retryScreeningModel()

/** Checks a photo on this phone before it is uploaded. Never fails: if the check isn't possible, the level is `unknown`. */
export function screenPhoto(url: string, { signal }: PhotoOptions = {}): Promise<ScreeningVerdict> {
  const classifyPhoto: Look = async (stop) => {
    const seen = await classifyPhotoRegions(url, PHOTO_LOOKS_MS, stop)
    return seen && photoVerdict(seen.whole, seen.parts)
  }
  return checkDuringSession(classifyPhoto, PHOTO_BUDGET_MS, signal)
}

/** Checks a clip between `start` and `end`, in seconds. */
export function screenVideo(url: string, start: number, end: number, { signal, onProgress }: ClipOptions = {}): Promise<ScreeningVerdict> {
  const classifyClip: Look = async (stop) => {
    const frames = await sampleVideoFrames(url, { start, end, longest: CLIP_LOOKS_MS, signal: stop, onProgress })
    return frames && clipVerdict(frames.map(({ t, classes }) => ({ t, score: explicitScore(classes) })))
  }
  onProgress?.(0)
  return checkDuringSession(classifyClip, CLIP_BUDGET_MS, signal)
}
