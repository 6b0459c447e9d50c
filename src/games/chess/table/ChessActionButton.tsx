import type { ReactNode } from 'react'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import './chessChrome.css'

interface ChessActionButtonProps {
  icon: ReactNode
  label: string
  onClick: () => void
  disabled?: boolean
  tone?: 'plain' | 'brand' | 'danger'
  /** A small number in the upper corner. */
  badge?: ReactNode
}

/** A button below the board. All buttons of a row have the same width. */
export const ChessActionButton = ({ icon, label, onClick, disabled = false, tone = 'plain', badge }: ChessActionButtonProps) => (
  <PlainButton disabled={disabled} className="chess-action" data-tone={tone} feel="select" onClick={() => onClick()}>
    <span className="chess-key">
      {icon}
      {badge != null && (
        <b className="tiny absolute -end-1.5 -top-1.5 grid min-h-5 min-w-5 place-items-center rounded-full bg-count px-1.5 text-white">
          {badge}
        </b>
      )}
    </span>
    {label}
  </PlainButton>
)
