import { useEffect } from 'react'
import type { EngineAnswers, EngineKind, EngineQuestions, EngineReply, EngineRequest } from './engineMessages'

type OnProgress = (done: number, total: number) => void

/** A worker of its own, so that no screen waits while the engine thinks. All chess screens share it. */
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

/** Nobody is left waiting: what was asked and not answered gets null. */
function endEngine(): void {
  engineWorker?.terminate()
  engineWorker = null
  const abandoned = [...pendingRequests.values()]
  pendingRequests.clear()
  for (const { settle } of abandoned) settle(null)
}

/** Null for a start that is no position, for a review that was dropped, and when the engine fails or is ended first; the next request starts it afresh. */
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

/** Its code comes before somebody waits for its first answer. */
export function prepareEngine(): void {
  engineWorker ??= startEngine()
}

function holdEngine() {
  engineUsers++
  return () => {
    engineUsers--
    if (engineUsers === 0) endEngine()
  }
}

/** Keeps the engine while a screen that may ask it is open. It ends with the last of them. */
export const useEngine = (): void => useEffect(holdEngine, [])

/** The bot's move after `moves`, at a level from 1 to 10. */
export const engineMove = (start: string, moves: readonly string[], level: number) => engineRequest({ kind: 'move', start, moves, level })

export const engineHint = (start: string, moves: readonly string[], ms = 700) => engineRequest({ kind: 'hint', start, moves, ms })

/** `ms` is for each position. There is one at a time: the next one ends it. */
export const engineReview = (start: string, moves: readonly string[], ms: number, onProgress?: OnProgress) =>
  engineRequest({ kind: 'review', start, moves, ms }, onProgress)

/** Nobody reads the review that is on its way: the engine is free for others. */
export const dropReview = (): void => engineWorker?.postMessage({ id: ++lastId, kind: 'drop' } satisfies EngineRequest)
