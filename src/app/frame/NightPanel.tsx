/*
 * Draws a centred panel with an inline picture, so it needs no image file that could fail to load.
 * The optional icon lies over the picture, with the title and the caller's children below it.
 */
import type { LucideIcon } from 'lucide-react'
import { type ReactNode, useId } from 'react'

/** A full page for an empty or failed state: a picture of the city at night, an explanation, and actions. */
export function NightPanel({ icon: Icon, title, children }: { icon?: LucideIcon; title: string; children?: ReactNode }) {
  // Ids in an SVG are shared by the whole document. With a separate prefix for each panel,
  // `url(#…)` finds its own gradient and clip path even when several panels are mounted.
  const id = useId()
  // The clip path makes the square drawing round: a circle of radius 80 around 88 leaves 8 units
  // free on each side of the 176. It also trims the skyline, which runs on to x = 192.
  return (
    <div className="flex min-h-full flex-col items-center justify-center gap-5 px-8 py-6 text-center">
      <div className="relative grid size-44 place-items-center">
        <svg viewBox="0 0 176 176" aria-hidden="true" className="absolute inset-0">
          <defs>
            <linearGradient id={`${id}sky`} x1="0" y1="0" x2=".7" y2="1">
              <stop stopColor="#1652f0" />
              <stop offset=".5" stopColor="#6a3df0" />
              <stop offset="1" stopColor="#a13ce0" />
            </linearGradient>
            <clipPath id={`${id}round`}>
              <circle cx="88" cy="88" r="80" />
            </clipPath>
          </defs>
          <g clipPath={`url(#${id}round)`}>
            <rect width="176" height="176" fill={`url(#${id}sky)`} />
            <circle cx="124" cy="48" r="13" fill="#fff3d6" />
            <g fill="#fff" opacity=".75">
              <circle cx="42" cy="44" r="1.6" />
              <circle cx="74" cy="30" r="1.2" />
              <circle cx="94" cy="56" r="1" />
              <circle cx="34" cy="78" r="1.2" />
              <circle cx="146" cy="82" r="1.4" />
            </g>
            <path d="M0 150V118h22v-16h20v24h16v-38h22v30h14v-18h24v26h16v-34h20v24h22v60H0z" fill="#1b1147" opacity=".72" />
          </g>
        </svg>
        {Icon && <Icon aria-hidden="true" size={40} strokeWidth={1.75} className="relative -top-6 text-white drop-shadow" />}
      </div>
      <h1 className="h1">{title}</h1>
      {children}
    </div>
  )
}
