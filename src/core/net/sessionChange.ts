import { useTokenStore } from './tokens'

/** The user who made the request has signed out, so the result must not be shown or applied. */
export class SessionEnded extends Error {
  constructor() {
    super('whoever asked has left')
  }
}

export const isSessionEnded = (error: unknown): error is SessionEnded => error instanceof SessionEnded

const waiting = new Set<() => void>()
let ending = false

/** Rejects with `SessionEnded` as soon as the user signs out, whatever the work's result. `left` aborts work that need not continue. */
export function duringSession<T>(work: (left: AbortSignal) => Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    if (ending) return reject(new SessionEnded())
    const left = new AbortController()
    const leave = () => {
      reject(new SessionEnded())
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
export async function changeSession(enter: () => void): Promise<void> {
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
export const onSessionChange = (run: () => void): (() => void) =>
  useTokenStore.subscribe(({ visit }, before) => {
    if (visit !== before.visit) run()
  })
