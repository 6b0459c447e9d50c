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
    // Must take the same room as plain text, because it lies exactly below the letters of a field. `bdi` leaves the field's direction to
    // the other words, as in the published comment.
    if (!onProfile)
      return (
        <bdi key={key} className="text-brand-strong [unicode-bidi:normal]">
          {piece}
        </bdi>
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
