/*
 * Draws the samples of a match as a line with a filled area below it, and marks the turning point
 * that `nardSwing` finds. `me` is used only for that search; the chances are plotted as they come,
 * with a higher `p` further up.
 */
import { useT } from '#/core/i18n/hooks'
import type { NardSide } from '../rules/nardBoard'
import { nardSwing } from './nardSwing'
import type { NardSample } from './nardTable'

const WIDTH = 300
/**
 * Chances take up 100 units with a margin of 6 above and below: 1 lies at 6, 0 at 106, and an even
 * 0.5 at 56, where the dashed line runs.
 */
const HEIGHT = 112
/** Chart of the user's chances over the course of a match. */
export function NardStoryChart({ samples, me }: { samples: readonly NardSample[]; me: NardSide }) {
  const t = useT()
  // Samples are spread evenly over the width. A single one goes in the middle, which also avoids
  // dividing by zero.
  const points = samples.map(({ p }, k) => ({
    x: samples.length > 1 ? (k / (samples.length - 1)) * WIDTH : WIDTH / 2,
    y: 6 + (1 - p) * 100,
  }))
  // Has no leading command, so both the area and the line can use it. Chances of 0.5 and 0.8 give
  // `0.0 56.0L300.0 26.0`.
  const line = points.map(({ x, y }) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L')
  // An index into `samples`, and so into `points` too. It is compared with null because 0 would be
  // a valid index.
  const swing = nardSwing(samples, me)
  return (
    <figure className="rounded-card border border-line bg-fill p-3 text-start">
      <figcaption>
        <b className="small block">{t('nard.story')}</b>
        <span className="tiny text-ink-muted">{t('nard.story.hint')}</span>
      </figcaption>
      <svg aria-hidden="true" viewBox={`0 0 ${WIDTH} ${HEIGHT}`} className="mt-2 w-full overflow-visible text-gold-metal">
        <path d={`M${points[0]?.x ?? 0} ${HEIGHT}L${line}L${points.at(-1)?.x ?? 0} ${HEIGHT}Z`} fill="currentColor" opacity=".16" />
        <path d={`M0 56H${WIDTH}`} stroke="var(--kv-line-strong)" strokeDasharray="4 4" />
        <path d={`M${line}`} fill="none" stroke="currentColor" strokeWidth="2.5" strokeLinejoin="round" strokeLinecap="round" />
        {swing !== null && (
          <circle cx={points[swing]!.x} cy={points[swing]!.y} r="4.5" fill="var(--kv-love)" stroke="var(--kv-surface)" strokeWidth="2" />
        )}
      </svg>
      {swing !== null && (
        <span className="tiny text-ink-muted">
          <span className="text-love">●</span> {t('nard.story.swing')}
        </span>
      )}
    </figure>
  )
}
