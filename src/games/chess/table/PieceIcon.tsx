/*
 * Draws chess pieces as SVG by reference: the definitions put one symbol for each colour and kind
 * into the page, and an icon only points to it with `use`. The two sides are joined by the id
 * alone, for example `ch-wn` for a white knight. Paths come from `PIECE_ART`, while gradients,
 * outlines and marks take their colours from CSS variables, so a theme can recolour the pieces
 * without new paths.
 */
import type { CSSProperties } from 'react'
import type { ColorLetter, PieceLetter } from '../rules/pieces'
import { PIECE_ART, PIECE_BASE, PIECE_KINDS } from './pieceArt'
import './chessTheme.css'

interface PieceIconProps {
  color: ColorLetter
  kind: PieceLetter
  style?: CSSProperties
}

/** A piece. Needs a board on the same page, which renders the drawings (`PieceSymbolDefs`). */
export const PieceIcon = ({ color, kind, style }: PieceIconProps) => (
  <svg viewBox="0 0 45 45" aria-hidden="true" style={style}>
    <use href={`#ch-${color}${kind}`} />
  </svg>
)

/** Defines each piece once, so that the icons can refer to it. */
export const PieceSymbolDefs = () => (
  <svg width="0" height="0" aria-hidden="true" className="absolute">
    <defs>
      <Shine color="w" middle={0.55} />
      <Shine color="b" middle={0.5} />
    </defs>
    {PIECE_KINDS.map((kind) => (
      <PieceSymbol key={kind} color="w" kind={kind} />
    ))}
    {PIECE_KINDS.map((kind) => (
      <PieceSymbol key={kind} color="b" kind={kind} />
    ))}
  </svg>
)

/** Lit from the upper left. */
const Shine = ({ color, middle }: { color: ColorLetter; middle: number }) => (
  <linearGradient id={`ch-g-${color}`} x1="0.2" y1="0" x2="0.8" y2="1">
    <stop offset="0" stopColor={`var(--ch-${color}-hi)`} />
    <stop offset={middle} stopColor={`var(--ch-${color})`} />
    <stop offset="1" stopColor={`var(--ch-${color}-lo)`} />
  </linearGradient>
)

function PieceSymbol({ color, kind }: { color: ColorLetter; kind: PieceLetter }) {
  const { body, detail } = PIECE_ART[kind]
  // The base comes first, so the body is painted over it, and the detail is drawn last as bare
  // lines on top. Each path string is also its React key, so a piece must not contain the same
  // path twice.
  return (
    <symbol id={`ch-${color}${kind}`} viewBox="0 0 45 45" strokeLinejoin="round" strokeLinecap="round">
      <g fill={`url(#ch-g-${color})`} stroke={`var(--ch-${color}-line)`} strokeWidth="1.35">
        {[PIECE_BASE, ...body].map((shape) => (
          <path key={shape} d={shape} />
        ))}
      </g>
      {detail && <path d={detail} fill="none" stroke={`var(--ch-${color}-mark)`} strokeWidth={kind === 'n' ? 1.6 : 1.4} />}
    </symbol>
  )
}
