const startedAt = performance.now()

/** Says what a benchmark is at: some minutes can pass before it has a figure to show. */
export function doing(what) {
  const seconds = Math.round((performance.now() - startedAt) / 1000)
  console.error(`  ${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}  ${what}`)
}
