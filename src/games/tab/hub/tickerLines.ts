/** What a ticker shows of its lines: none empty, none twice in a row, also not from the last to the first. */
export function tickerLines(lines: readonly string[]): string[] {
  const shown = lines
    .map((line) => line.trim())
    .filter(Boolean)
    .filter((line, k, all) => line !== all[k - 1])
  if (shown.length > 2 && shown.at(-1) === shown[0]) shown.pop()
  return shown
}
