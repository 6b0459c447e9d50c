/** The longest wait in ms if nothing is painted, for example if the app starts in the background. */
const LONGEST_MS = 500

let painted: Promise<void> | undefined
let isOver = false
export const isPainted = (): boolean => isOver

/** Resolves when the content that is rendering at the first call is visible. Anything that starts earlier would delay it. */
export function firstPaint(): Promise<void> {
  painted ??= new Promise<void>((resolve) => {
    setTimeout(resolve, LONGEST_MS)
    // The content is visible one frame after it was rendered.
    requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(resolve)))
  }).then(() => {
    isOver = true
  })
  return painted
}
