/*
 * Draws a city as an SVG, from back to front: blocks, parks, roads and a river. Only the blocks
 * depend on the seed, and the same seed gives the same city on every render.
 */
import { useId } from 'react'
import { mulberry32 } from '#/lib/mulberry32'
import './map.css'

/**
 * With 13 rows and 9 columns, the last block ends at 412 by 674, just beyond the view box of 400
 * by 660, so no edge stays bare.
 */
const ROWS = 13
const COLUMNS = 9

/**
 * One number per cell decides both things: below 0.12 the cell stays empty, above 0.92 it is lit.
 * `k` is kept from before the filter, so that gaps don't shift the other blocks: 10 is column 1,
 * row 1, at x 52 and y 58.
 */
function createBlocks(seed: number): { x: number; y: number; lit: boolean }[] {
  const next = mulberry32(seed * 7919 + 11)
  return Array.from({ length: ROWS * COLUMNS }, (_, k) => ({ k, drawn: next() }))
    .filter(({ drawn }) => drawn >= 0.12)
    .map(({ k, drawn }) => ({ x: (k % COLUMNS) * 46 + 6, y: Math.floor(k / COLUMNS) * 52 + 6, lit: drawn > 0.92 }))
}

/** A drawn city, shown until the map is ready, and on phones that can't render one. */
export function MapPlaceholderArt({ seed = 7 }: { seed?: number }) {
  // Ids count for the whole page, so each drawing needs its own filter id.
  const blur = useId()
  const river = 'M-30 484C60 440 130 540 224 486S372 380 444 422'
  return (
    <svg aria-hidden="true" viewBox="0 0 400 660" preserveAspectRatio="xMidYMid slice" className="city-art absolute inset-0 size-full">
      <filter id={blur} x="-20%" y="-60%" width="140%" height="220%">
        <feGaussianBlur stdDeviation="9" />
      </filter>
      <rect width="400" height="660" className="city-bg" />
      {createBlocks(seed).map(({ x, y, lit }) => (
        <rect key={`${x},${y}`} x={x} y={y} width="38" height="44" rx="6" className={lit ? 'city-lit' : 'city-building'} />
      ))}
      <rect x="18" y="578" width="96" height="60" rx="14" className="city-park" />
      <rect x="300" y="54" width="74" height="54" rx="14" className="city-park" />
      <g className="city-road">
        <path d="M-20 258H420" strokeWidth="7" />
        <path d="M62 -20C30 220 140 420 102 680" strokeWidth="8" />
        <path d="M256 -20C296 200 228 440 296 680" strokeWidth="6" />
      </g>
      <path d={river} strokeWidth="44" className="city-glow" filter={`url(#${blur})`} />
      <path d={river} strokeWidth="28" className="city-water" />
    </svg>
  )
}
