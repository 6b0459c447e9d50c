import { abortable } from '#/lib/abortable'
import { pause } from '#/lib/time'
import { useTokenStore } from './tokens'

/** The user who made the request has signed out, so the result must not be shown or applied. */
export class SessionEnded extends Error {
  constructor() {
    super('the user has signed out')
  }
}

export const isSessionEnded = (error: unknown): error is SessionEnded => error instanceof SessionEnded

/** Aborted when the account changes. */
let session = new AbortController()

/** Rejects with `SessionEnded` as soon as the user signs out, whatever the work's result. `left` aborts work that need not continue. */
export async function duringSession<T>(work: (left: AbortSignal) => Promise<T>): Promise<T> {
  const { signal } = session
  if (signal.aborted) throw signal.reason
  return abortable(work(signal), signal)
}

/**
 * The only way to change the account. First, all pending requests are rejected. Their callers handle that before the next task, so what they
 * revert still belongs to the old user. Then `enter` changes tokens and owner in one step.
 */
export async function changeSession(enter: () => void): Promise<void> {
  session.abort(new SessionEnded())
  await pause(0)
  session = new AbortController()
  enter()
}

/** Calls `run` whenever a user signs in or out. */
export const onSessionChange = (run: () => void): (() => void) =>
  useTokenStore.subscribe(({ sessionId }, before) => {
    if (sessionId !== before.sessionId) run()
  })
