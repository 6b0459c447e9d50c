import { haptic } from '#/core/device/haptics'

const MENTION = /(@[A-Za-z0-9._]+)/

interface MentionTextProps {
  text: string
  /** With it a mention can be tapped; it gets the name without its @. */
  onProfile?: (username: string) => void
}

/** What somebody wrote, with the names in it coloured. */
export function MentionText({ text, onProfile }: MentionTextProps) {
  return text.split(MENTION).map((piece, k) => {
    const key = `${k}${piece}`
    if (k % 2 === 0) return <span key={key}>{piece}</span>
    // No bolder than the rest and in no box: it lies under the letters of a field.
    if (!onProfile)
      return (
        <span key={key} className="text-brand-strong">
          {piece}
        </span>
      )
    return (
      <button
        key={key}
        type="button"
        dir="ltr"
        className="inline font-bold text-brand-strong"
        onClick={() => {
          haptic('light')
          onProfile(piece.slice(1))
        }}
      >
        {piece}
      </button>
    )
  })
}
