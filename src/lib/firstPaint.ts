/** Where nothing is painted, as in an app that starts behind another one, nothing waits for it. */
const LONGEST_MS = 500

let painted: Promise<void> | undefined
let isOver = false
export const isPainted = (): boolean => isOver

/** When what is being drawn at the first call can be seen: whatever begins before would hold it up. */
export function firstPaint(): Promise<void> {
  painted ??= new Promise<void>((resolve) => {
    setTimeout(resolve, LONGEST_MS)
    // The frame after the one that draws it has shown it.
    requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(resolve)))
  }).then(() => {
    isOver = true
  })
  return painted
}
