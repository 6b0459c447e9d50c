import { useTokenStore } from './tokens'

/** The user who made the request has signed out, so the result must not be shown or applied. */
export class VisitOver extends Error {
  constructor() {
    super('whoever asked has left')
  }
}

export const isVisitOver = (error: unknown): error is VisitOver => error instanceof VisitOver

const waiting = new Set<() => void>()
let ending = false

/** Rejects with `VisitOver` as soon as the user signs out, whatever the work's result. `left` aborts work that need not continue. */
export function whileHere<T>(work: (left: AbortSignal) => Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    if (ending) return reject(new VisitOver())
    const left = new AbortController()
    const leave = () => {
      reject(new VisitOver())
      left.abort()
    }
    waiting.add(leave)
    work(left.signal)
      .then(resolve, reject)
      .finally(() => waiting.delete(leave))
  })
}

/** More microtasks than any caller needs to handle a rejection. */
const TURNS = 200

/**
 * The only way to change the account. First, all pending requests are rejected, so that their callers can revert changes while the stored
 * data still belongs to the old user. Then `enter` changes tokens and owner in one step.
 */
export async function changeVisit(enter: () => void): Promise<void> {
  ending = true
  try {
    for (const leave of waiting) leave()
    waiting.clear()
    for (let turn = 0; turn < TURNS; turn++) await null
    enter()
  } finally {
    ending = false
  }
}

/** Calls `run` whenever a user signs in or out. */
export const onVisit = (run: () => void): (() => void) =>
  useTokenStore.subscribe(({ visit }, before) => {
    if (visit !== before.visit) run()
  })
