import { whenReturned } from '#/lib/foreground'
import { MINUTE } from '#/lib/time'
import { onLineBack } from './line'
import { currentVisit } from './tokens'

/** Runs when the network or the person returns. Gives what ends it. */
export function whenBack(run: () => unknown): () => void {
  if (typeof document === 'undefined' || typeof addEventListener === 'undefined') return () => {}
  const back = () => {
    if (!document.hidden) void run()
  }
  addEventListener('online', back)
  const endings = [onLineBack(back), whenReturned(run), () => removeEventListener('online', back)]
  return () => {
    for (const end of endings) end()
  }
}

const FIRST_PAUSE_MS = 2000
const LONGEST_PAUSE_MS = MINUTE

/** Waits so long, but no longer than until the network or the person returns. */
export const pauseUntilBack = (ms: number): Promise<void> =>
  new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer)
      stop()
      resolve()
    }
    const timer = setTimeout(end, ms)
    const stop = whenBack(end)
  })

async function isAnswered(ask: () => unknown): Promise<boolean> {
  try {
    return (await ask()) !== false
  } catch (error) {
    console.warn('[net]', error)
    return false
  }
}

/**
 * For what has just found no answer: asks again after ever longer pauses, and whenever the network or the person returns, until there is
 * one. To throw and to give `false` mean that there was none. It ends with the visit. True: answered.
 */
export async function askAgain(ask: () => unknown): Promise<boolean> {
  const visit = currentVisit()
  for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(LONGEST_PAUSE_MS, pause * 2)) {
    await pauseUntilBack(pause)
    if (visit !== currentVisit()) return false
    if (await isAnswered(ask)) return true
  }
}

/** The same, beginning now. */
export const askUntilAnswered = async (ask: () => unknown): Promise<boolean> => (await isAnswered(ask)) || askAgain(ask)
