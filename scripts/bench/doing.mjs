const startedAt = performance.now()

/** Logs the current step, because a benchmark may run for minutes before its first result. */
export function doing(what) {
  const seconds = Math.round((performance.now() - startedAt) / 1000)
  console.error(`  ${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}  ${what}`)
}
