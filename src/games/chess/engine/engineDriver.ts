import { useEffect } from 'react'
import { retryUntilSuccess } from '#/core/net/connection/retry'
import type { EngineAnswers, EngineKind, EngineQuestions, EngineReply, EngineRequest } from './engineMessages'

type OnProgress = (done: number, total: number) => void

/** A worker, so that searches don't block the page. All chess screens share it. */
let engineWorker: Worker | null = null
let engineUsers = 0
let lastId = 0
const pendingRequests = new Map<number, { settle: (reply: EngineReply | null) => void; onProgress?: OnProgress }>()

function startEngine(): Worker {
  const worker = new Worker(new URL('./engineWorker.ts', import.meta.url), { type: 'module' })
  worker.onmessage = ({ data }: MessageEvent<EngineReply>) => {
    const request = pendingRequests.get(data.id)
    if (data.kind === 'progress') {
      request?.onProgress?.(data.done, data.total)
    } else {
      pendingRequests.delete(data.id)
      request?.settle(data.kind === 'refused' ? null : data)
    }
  }
  worker.onerror = () => {
    if (worker === engineWorker) endEngine()
  }
  return worker
}

/** Pending requests get null. */
function endEngine(): void {
  engineWorker?.terminate()
  engineWorker = null
  const abandoned = [...pendingRequests.values()]
  pendingRequests.clear()
  for (const { settle } of abandoned) settle(null)
}

/**
 * Returns null if the starting position is invalid, the review was cancelled, or the engine has failed or was stopped. The next request
 * restarts the engine.
 */
export function engineRequest<Kind extends EngineKind>(
  request: { kind: Kind } & EngineQuestions[Kind],
  onProgress?: OnProgress,
): Promise<EngineAnswers[Kind] | null> {
  engineWorker ??= startEngine()
  const worker = engineWorker
  const id = ++lastId
  return new Promise((resolve) => {
    pendingRequests.set(id, { settle: (reply) => resolve(reply as EngineAnswers[Kind] | null), onProgress })
    worker.postMessage({ ...request, id })
  })
}

/**
 * Repeats a request until the engine has answered. It may fail, for example if the phone is short of memory. Resolves to null once the
 * answer is no longer wanted.
 */
export async function retryEngineRequest<Answer>(
  sendRequest: () => Promise<Answer | null>,
  isWanted: () => boolean,
): Promise<Answer | null> {
  let answer = null as Answer | null
  await retryUntilSuccess(async () => {
    if (isWanted()) answer = await sendRequest()
    return answer !== null || !isWanted()
  })
  return isWanted() ? answer : null
}

/** Loads the engine before the first request. */
export function prepareEngine(): void {
  engineWorker ??= startEngine()
}

function keepEngineRunning() {
  engineUsers++
  return () => {
    engineUsers--
    if (engineUsers === 0) endEngine()
  }
}

/** Keeps the engine running while a component that uses it is mounted. */
export const useEngine = (): void => useEffect(keepEngineRunning, [])

/** The bot's move after `moves`, at a level from 1 to 10. */
export const engineMove = (start: string, moves: readonly string[], level: number) => engineRequest({ kind: 'move', start, moves, level })

export const engineHint = (start: string, moves: readonly string[], ms = 700) => engineRequest({ kind: 'hint', start, moves, ms })

/** `ms`: time per position. A new review cancels the previous one. */
export const engineReview = (start: string, moves: readonly string[], ms: number, onProgress?: OnProgress) =>
  engineRequest({ kind: 'review', start, moves, ms }, onProgress)

/** Cancels the current review, so that the engine is free for other requests. */
export const cancelReview = (): void => engineWorker?.postMessage({ id: ++lastId, kind: 'drop' } satisfies EngineRequest)
