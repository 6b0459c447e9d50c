import { MENTION } from '#/core/text/linkTokens'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'

const MENTIONS = new RegExp(`(${MENTION})`, 'i')

interface MentionTextProps {
  text: string
  /** Makes the mentions tappable. Receives the username without its @. */
  onProfile?: (username: string) => void
}

/** A text with coloured mentions. */
export function MentionText({ text, onProfile }: MentionTextProps) {
  return text.split(MENTIONS).map((piece, k) => {
    const key = `${k}${piece}`
    if (k % 2 === 0) return <span key={key}>{piece}</span>
    // Must take the same room as plain text, because it lies exactly below the letters of a field.
    if (!onProfile)
      return (
        <span key={key} className="text-brand-strong">
          {piece}
        </span>
      )
    return (
      <PlainButton
        key={key}
        dir="ltr"
        className="inline font-bold text-brand-strong"
        feel="light"
        onClick={() => onProfile(piece.slice(1))}
      >
        {piece}
      </PlainButton>
    )
  })
}
