import type { ColourLetter } from '../rules/pieces'
import { PROMOTION_CHOICES, type PromotionChoice } from './chessTables'
import { PieceIcon } from './PieceIcon'

export type PromotionLabels = Partial<Record<PromotionChoice, string>>

interface PromotionPickerProps {
  colour: ColourLetter
  /** Of the column, in percent of the board. */
  left: number
  /** Whether the pawn arrives at the board's upper edge. */
  top: boolean
  labels?: PromotionLabels
  onPick: (kind: PromotionChoice) => void
  onCancel: () => void
}

/** What the pawn becomes: a column over its last square, with the queen on it. */
export const PromotionPicker = ({ colour, left, top, labels, onPick, onCancel }: PromotionPickerProps) => (
  <>
    <div className="chess-veil" onPointerDown={onCancel} />
    <div className={`chess-promotion ${top ? 'at-top' : 'at-bottom'}`} style={{ left: `${left}%` }}>
      {PROMOTION_CHOICES.map((kind) => (
        <button key={kind} type="button" aria-label={labels?.[kind] ?? kind} onClick={() => onPick(kind)}>
          <PieceIcon colour={colour} kind={kind} />
        </button>
      ))}
    </div>
  </>
)
