/*
 * Draws the design tokens as a page of samples: a night skyline, text colours on backgrounds,
 * tones on their soft versions, text styles, fills and level badges. The lists of names drive most
 * of it, each name being turned into a CSS variable or a class and also printed as its own label.
 * One sentence in the current language fills both the skyline and the text styles, so the styles
 * can be compared on the same words.
 */
import { Heart } from 'lucide-react'
import { useLocale } from '#/core/i18n/hooks'
import { LevelBadge } from '#/ui/kit/pictures/LevelBadge'
import { Example } from './Example'

/**
 * Each name completes a variable, so 'surface-2' becomes var(--kv-surface-2). A name without a
 * matching variable leaves its panel without a background and raises no error.
 */
const GROUNDS = ['bg', 'surface', 'surface-2', 'surface-3'] as const
/**
 * Every ink is drawn on every ground, 4 × 3 = 12 pairs, so a colour that is hard to read on one
 * background shows up here.
 */
const INKS = ['ink', 'ink-muted', 'ink-faint'] as const
/**
 * Each tone needs two variables: 'gold' reads --kv-gold for the text and --kv-gold-soft for the
 * ground behind it. Eight tones fill two rows of the four-column grid.
 */
const TONES = ['brand', 'love', 'gold', 'diamond', 'live', 'warning', 'danger', 'info'] as const
/**
 * These index a map of literal class names further down, so a style added here needs an entry
 * there too, or the type check fails.
 */
const STYLES = ['h1', 'h2', 'h3', 'body', 'small', 'tiny'] as const
/**
 * Keyed by locale, so a new language needs a sentence here before the lookup in the component can
 * find one.
 */
const WORDS = { fa: 'شب‌های شهر روشن است', en: 'The city glows at night' }

/** Every token in use: text on its background, tones on their soft tones. */
export default function Theme() {
  const words = WORDS[useLocale()]
  // The skyline path must close on its own box: its horizontal steps add up to 358, the viewBox
  // width, and its vertical steps return to 176, the bottom edge. The slice setting scales the
  // drawing to cover the panel and crops the excess, with YMax keeping the buildings on the lower
  // edge. Token colours are set through inline styles because their names are put together at run
  // time, where Tailwind can't find them as classes.
  return (
    <>
      <Example title="Night over the city" note="the brand, and what it lifts">
        <div className="relative h-44 w-full overflow-hidden rounded-sheet bg-cosmic shadow-glow-brand">
          <svg viewBox="0 0 358 176" preserveAspectRatio="xMidYMax slice" aria-hidden="true" className="mirror absolute inset-0 size-full">
            <circle cx="286" cy="44" r="18" fill="#fff3d6" />
            <g fill="#fff" opacity=".8">
              <circle cx="26" cy="74" r="1.6" />
              <circle cx="96" cy="66" r="1.2" />
              <circle cx="196" cy="60" r="1.8" />
              <circle cx="240" cy="78" r="1.2" />
              <circle cx="330" cy="92" r="1.5" />
            </g>
            <path
              d="M0 176v-40h30v-22h26v32h22v-54h28v40h24v-26h34v34h26v-58h30v44h32v-28h26v36h30v-24h24v26h26v40z"
              fill="#1b1147"
              opacity=".72"
            />
          </svg>
          <b className="h1 absolute start-5 top-4 text-white">{words}</b>
        </div>
      </Example>
      <Example title="Grounds and inks">
        <div className="grid w-full grid-cols-2 gap-3">
          {GROUNDS.map((ground) => (
            <div key={ground} className="rounded-card border border-line p-3" style={{ background: `var(--kv-${ground})` }}>
              {INKS.map((ink) => (
                <div key={ink} className="small" style={{ color: `var(--kv-${ink})` }}>
                  {ink}
                </div>
              ))}
              <div className="tiny mt-1 text-ink-muted">{ground}</div>
            </div>
          ))}
        </div>
      </Example>
      <Example title="Tones" note="each on its soft ground">
        <div className="grid w-full grid-cols-4 gap-2">
          {TONES.map((tone) => (
            <div
              key={tone}
              className="small grid h-16 place-items-center rounded-field font-bold"
              style={{ background: `var(--kv-${tone}-soft)`, color: `var(--kv-${tone})` }}
            >
              {tone}
            </div>
          ))}
        </div>
      </Example>
      <Example title="Text styles">
        <div className="w-full rounded-card bg-surface p-4 shadow-elev-1">
          {STYLES.map((style) => (
            <p key={style} className={{ h1: 'h1', h2: 'h2', h3: 'h3', body: 'body', small: 'small', tiny: 'tiny' }[style]}>
              {words} <span className="text-ink-faint">{style}</span>
            </p>
          ))}
        </div>
      </Example>
      <Example title="Fills, elevations, radii">
        <div className="grid w-full grid-cols-3 gap-3 text-center">
          <div className="small rounded-field bg-cosmic py-5 text-white">cosmic</div>
          <div className="small rounded-field bg-gold-fill py-5 text-on-gold shadow-glow-gold">gold</div>
          <div className="grid place-items-center rounded-field bg-love-fill text-white">
            <Heart aria-label="love" fill="currentColor" />
          </div>
          <div className="small rounded-field bg-surface py-5 shadow-elev-1">elev-1 · field</div>
          <div className="small rounded-card bg-surface py-5 shadow-elev-2">elev-2 · card</div>
          <div className="small edge-active rounded-sheet bg-surface py-5">active · sheet</div>
        </div>
      </Example>
      <Example title="Level stones">
        <div className="flex w-full flex-wrap justify-between gap-y-3">
          {[4, 14, 24, 34, 44, 54, 64, 74, 84].map((level) => (
            <LevelBadge key={level} level={level} size={38} />
          ))}
        </div>
      </Example>
    </>
  )
}
