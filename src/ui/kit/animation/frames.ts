/** Functions called in each frame until they return `false`. */
const moves = new Set<(now: number) => boolean>()
/**
 * Functions called once in the next frame, however often they were requested: first those that calculate values, then those that draw them.
 */
const once = { follow: new Set<() => void>(), draw: new Set<() => void>() }
let isScheduled = false

function requestFrame(): void {
  if (isScheduled) return
  isScheduled = true
  requestAnimationFrame(runFrame)
}

function runFrame(now: number): void {
  isScheduled = false
  for (const move of [...moves]) if (!move(now)) moves.delete(move)
  // Functions requested by these are called in the same frame.
  for (const due of [once.follow, once.draw])
    for (const run of due) {
      due.delete(run)
      run()
    }
  if (moves.size) requestFrame()
}

/** Returns a function that stops this. */
export function everyFrame(move: (now: number) => boolean): () => void {
  moves.add(move)
  requestFrame()
  return () => moves.delete(move)
}

export function nextFrame(step: keyof typeof once, run: () => void): void {
  once[step].add(run)
  requestFrame()
}

export function cancelNextFrame(run: () => void): void {
  once.follow.delete(run)
  once.draw.delete(run)
}
