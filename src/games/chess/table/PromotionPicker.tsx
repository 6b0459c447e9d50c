import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import type { ColorLetter } from '../rules/pieces'
import { PROMOTION_CHOICES, type PromotionChoice } from './chessTables'
import { PieceIcon } from './PieceIcon'

export type PromotionLabels = Partial<Record<PromotionChoice, string>>

interface PromotionPickerProps {
  color: ColorLetter
  /** Position of the column, in percent of the board's width. */
  left: number
  /** Whether the pawn has reached the upper edge of the board. */
  top: boolean
  labels?: PromotionLabels
  onPick: (kind: PromotionChoice) => void
  onCancel: () => void
}

/** Lets the user choose the promotion piece, in a column above the target square. The queen is on the square itself. */
export const PromotionPicker = ({ color, left, top, labels, onPick, onCancel }: PromotionPickerProps) => (
  <>
    <div className="chess-veil" onPointerDown={onCancel} />
    <div className={`chess-promotion ${top ? 'at-top' : 'at-bottom'}`} style={{ left: `${left}%` }}>
      {PROMOTION_CHOICES.map((kind) => (
        <PlainButton key={kind} aria-label={labels?.[kind] ?? kind} onClick={() => onPick(kind)}>
          <PieceIcon color={color} kind={kind} />
        </PlainButton>
      ))}
    </div>
  </>
)
