/** The lines that a ticker shows: none is empty, and none follows an equal one. This includes the change from the last to the first. */
export function tickerLines(lines: readonly string[]): string[] {
  const shown = lines
    .map((line) => line.trim())
    .filter(Boolean)
    .filter((line, k, all) => line !== all[k - 1])
  if (shown.length > 2 && shown.at(-1) === shown[0]) shown.pop()
  return shown
}
