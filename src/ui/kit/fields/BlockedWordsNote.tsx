import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import type { useWordsCheck } from '#/core/rules/useWordsCheck'
import { langAndDir } from '#/core/text/langAndDir'

interface BlockedWordsNoteProps {
  check: ReturnType<typeof useWordsCheck>
  message?: TextKey
}

/** Shown below a field whose text contains forbidden words: the reason, and the text with these words marked. */
export function BlockedWordsNote({ check, message = 'words.blocked' }: BlockedWordsNoteProps) {
  const t = useT()
  if (!check.blocked || check.marks.length === 0) return null
  return (
    <div role="status" className="small rounded-field bg-warning-soft px-3 py-2 text-warning">
      <p>{t(message)}</p>
      <p {...langAndDir(check.text)} className="wrap-anywhere mt-0.5 text-ink">
        {markedPieces(check).map(({ start, text, marked }) =>
          marked ? (
            <mark key={start} className="rounded-sm bg-transparent font-bold text-danger underline decoration-2 underline-offset-4">
              {text}
            </mark>
          ) : (
            <span key={start}>{text}</span>
          ),
        )}
      </p>
    </div>
  )
}

/** Splits the text at its marks, which are sorted and may overlap. */
function markedPieces({ text, marks }: BlockedWordsNoteProps['check']) {
  const pieces: { start: number; text: string; marked: boolean }[] = []
  let at = 0
  const addPiece = (end: number, marked: boolean) => {
    if (end > at) pieces.push({ start: at, text: text.slice(at, end), marked })
    at = Math.max(at, end)
  }
  for (const { start, end } of marks) {
    addPiece(start, false)
    addPiece(end, true)
  }
  addPiece(text.length, false)
  return pieces
}
