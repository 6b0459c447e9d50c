const MAX_LINES = 6

/** The lines of release notes, without bullets and blank lines. */
export const releaseNoteLines = (text: string): string[] =>
  text
    .split(/\r?\n/)
    .map((line) => line.replace(/^\s*[-–•*·]\s*/, '').trim())
    .filter(Boolean)
    .slice(0, MAX_LINES)
