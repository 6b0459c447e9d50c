/** What goes on from frame to frame, until it gives `false`. */
const moves = new Set<(now: number) => boolean>()
/** What follows from it, and then what is drawn of it: once a frame, however often it was asked for. */
const once = { follow: new Set<() => void>(), draw: new Set<() => void>() }
let asked = false

function ask(): void {
  if (asked) return
  asked = true
  requestAnimationFrame(frame)
}

function frame(now: number): void {
  asked = false
  for (const move of [...moves]) if (!move(now)) moves.delete(move)
  // What one of them asks for has its turn in the same frame.
  for (const due of [once.follow, once.draw])
    for (const run of due) {
      due.delete(run)
      run()
    }
  if (moves.size) ask()
}

/** Gives what ends it. */
export function everyFrame(move: (now: number) => boolean): () => void {
  moves.add(move)
  ask()
  return () => moves.delete(move)
}

export function nextFrame(step: keyof typeof once, run: () => void): void {
  once[step].add(run)
  ask()
}

export function calledOff(run: () => void): void {
  once.follow.delete(run)
  once.draw.delete(run)
}
