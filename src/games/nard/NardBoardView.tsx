import { memo } from 'react'
import './nardBoard.css'

/** The board itself: frame, felt, points, bar and trays. Nothing of it ever changes. */
export const NardBoardView = memo(function NardBoardView() {
  return <div aria-hidden="true" className="nard-wood" />
})
