import { loadOnce } from '#/lib/loadOnce'

/** The longest wait in ms if nothing is painted, for example if the app starts in the background. */
const MAX_MS = 500

let isOver = false
export const isPainted = (): boolean => isOver

/** Resolves when the content that is rendering at the first call is visible. Anything that starts earlier would delay it. */
export const firstPaint = loadOnce(async () => {
  await new Promise<void>((resolve) => {
    setTimeout(resolve, MAX_MS)
    // The content is visible one frame after it was rendered.
    requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(resolve)))
  })
  isOver = true
})
