/**
 * Wraps a load whose result stays in memory, such as a file or the answer to a probe: all callers share it. A failure is forgotten, so the
 * next call loads again. Rejecting or resolving to `false` counts as a failure. Calls with different arguments are loaded separately.
 */
export function loadOnce<With extends (string | number)[], T>(load: (...of: With) => Promise<T>): (...of: With) => Promise<T> {
  const loads = new Map<string, Promise<T>>()
  return (...of) => {
    const name = of.join(' ')
    const known = loads.get(name)
    if (known) return known
    const coming = load(...of)
    loads.set(name, coming)
    coming.then(
      (loaded) => loaded === false && loads.delete(name),
      () => loads.delete(name),
    )
    return coming
  }
}
