/**
 * Gives a way to queue: each call takes the next place at once, and is answered when the one before it has called what it was given.
 */
export function oneByOne(): () => Promise<() => void> {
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
