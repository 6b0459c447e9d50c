import type { CSSProperties } from 'react'
import type { ColourLetter, PieceLetter } from '../rules/pieces'
import { PIECE_ART, PIECE_BASE, PIECE_KINDS } from './pieceArt'
import './chessTheme.css'

interface PieceIconProps {
  colour: ColourLetter
  kind: PieceLetter
  style?: CSSProperties
}

/** A piece. Needs a board on the same page, which renders the drawings (`PieceSymbolDefs`). */
export const PieceIcon = ({ colour, kind, style }: PieceIconProps) => (
  <svg viewBox="0 0 45 45" aria-hidden="true" style={style}>
    <use href={`#ch-${colour}${kind}`} />
  </svg>
)

/** Defines each piece once, so that the icons can refer to it. */
export const PieceSymbolDefs = () => (
  <svg width="0" height="0" aria-hidden="true" className="absolute">
    <defs>
      <Shine colour="w" middle={0.55} />
      <Shine colour="b" middle={0.5} />
    </defs>
    {PIECE_KINDS.map((kind) => (
      <PieceSymbol key={kind} colour="w" kind={kind} />
    ))}
    {PIECE_KINDS.map((kind) => (
      <PieceSymbol key={kind} colour="b" kind={kind} />
    ))}
  </svg>
)

/** Lit from the upper left. */
const Shine = ({ colour, middle }: { colour: ColourLetter; middle: number }) => (
  <linearGradient id={`ch-g-${colour}`} x1="0.2" y1="0" x2="0.8" y2="1">
    <stop offset="0" stopColor={`var(--ch-${colour}-hi)`} />
    <stop offset={middle} stopColor={`var(--ch-${colour})`} />
    <stop offset="1" stopColor={`var(--ch-${colour}-lo)`} />
  </linearGradient>
)

function PieceSymbol({ colour, kind }: { colour: ColourLetter; kind: PieceLetter }) {
  const { body, detail } = PIECE_ART[kind]
  return (
    <symbol id={`ch-${colour}${kind}`} viewBox="0 0 45 45" strokeLinejoin="round" strokeLinecap="round">
      <g fill={`url(#ch-g-${colour})`} stroke={`var(--ch-${colour}-line)`} strokeWidth="1.35">
        {[PIECE_BASE, ...body].map((shape) => (
          <path key={shape} d={shape} />
        ))}
      </g>
      {detail && <path d={detail} fill="none" stroke={`var(--ch-${colour}-mark)`} strokeWidth={kind === 'n' ? 1.6 : 1.4} />}
    </symbol>
  )
}
