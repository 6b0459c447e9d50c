/** Runs it when the page has been drawn as it is now: in a moment of its own, and with nothing left to measure anew. Gives what calls it off. */
export function onceDrawn(run: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const frame = requestAnimationFrame(() => {
    timer = setTimeout(run)
  })
  return () => {
    cancelAnimationFrame(frame)
    clearTimeout(timer)
  }
}
