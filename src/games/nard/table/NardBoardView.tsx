import { memo } from 'react'
import './nardBoard.css'

/** The static part of the board: frame, felt, points, bar and trays. */
export const NardBoardView = memo(function NardBoardView() {
  return <div aria-hidden="true" className="nard-wood" />
})
