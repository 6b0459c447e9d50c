import { useTokenStore } from './tokens'

/** Who asked has left, and another account may be here: the answer is nobody's, and nothing is to be told or taken back for it. */
export class VisitOver extends Error {
  constructor() {
    super('whoever asked has left')
  }
}

export const isVisitOver = (error: unknown): error is VisitOver => error instanceof VisitOver

const waiting = new Set<() => void>()
let ending = false

/** Fails with `VisitOver` as soon as the person leaves, whatever comes of the work later. `left` is for what need not go on then. */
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

/** More than the longest way from a call to the screen that shows what came of it. */
const TURNS = 200

/**
 * The one door to another account. Everybody who waits for an answer hears first that there will be none, and tidies up while what is
 * kept here still belongs to who leaves: what they take back, mark as failed or let go of goes with that person. Then `enter` changes
 * tokens and owner in one step, and nothing can come between.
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

/** Runs whenever somebody has come in or gone. */
export const onVisit = (run: () => void): (() => void) =>
  useTokenStore.subscribe(({ visit }, before) => {
    if (visit !== before.visit) run()
  })
