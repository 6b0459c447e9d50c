/**
 * Returns a function for queueing. Each call takes the next place at once. It resolves, with a function that releases the place, when the
 * place before it was released.
 */
export function createLock(): () => Promise<() => void> {
  let last: Promise<unknown> = Promise.resolve()
  return async () => {
    const before = last
    let release = () => {}
    last = new Promise<void>((resolve) => {
      release = resolve
    })
    await before
    return release
  }
}
