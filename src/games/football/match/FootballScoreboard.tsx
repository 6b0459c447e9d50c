import { Flag } from 'lucide-react'
import type { Ref } from 'react'
import { haptic } from '#/core/device/haptics'
import { localizeDigits } from '#/core/i18n/format'
import { useNum, useT } from '#/core/i18n/hooks'
import { timerText } from '#/core/text/durations'
import { cn } from '#/ui/kit/cn'
import type { FootballSide } from '../world'
import { useMsLeft } from './useMatchClock'
import { sideColor } from './useMatchTalk'

const LAST_MS = 10_000

interface FootballScoreboardProps {
  score: Record<FootballSide, number>
  /** The sides in the order on the screen. */
  order: readonly [FootballSide, FootballSide]
  startedAt: number | null
  endsAt: number | null
  finished: boolean
  /** A single line, above a landscape pitch. */
  slim?: boolean
  code?: string
  onReport?: () => void
  /** Refers to the score's element. */
  digits: Ref<HTMLElement>
  /** Hides the score while its copy flies across the pitch. */
  away: boolean
}

/** The score and the time left in the match. */
export function FootballScoreboard(props: FootballScoreboardProps) {
  const { score, order, startedAt, endsAt, finished, slim = false, code, onReport, digits, away } = props
  const t = useT()
  const num = useNum()
  const left = useMsLeft(finished ? null : endsAt)
  const known = startedAt !== null && endsAt !== null
  const span = known ? Math.max(1000, endsAt - startedAt) : 0
  const elapsed = finished ? span : Math.min(span, Math.max(0, span - left))
  const seconds = Math.ceil((span - elapsed) / 1000)
  const time = known ? timerText(seconds, undefined, true) : '—'
  const isLate = known && !finished && left <= LAST_MS
  const [first, second] = order
  return (
    <div className={cn('fm-board', slim && 'is-slim', isLate && 'is-late')} dir={slim ? 'ltr' : undefined}>
      <b ref={digits} className="fm-score" style={{ opacity: away ? 0 : undefined }}>
        <span key={`1${score[first]}`} className="fm-digit" style={{ color: sideColor(first) }}>
          {num(score[first])}
        </span>
        <span className="fm-colon">{slim ? '–' : ':'}</span>
        <span key={`2${score[second]}`} className="fm-digit" style={{ color: sideColor(second) }}>
          {num(score[second])}
        </span>
      </b>
      <span role="timer" aria-label={t('football.match.remaining')} className="fm-time">
        {time}
      </span>
      <span className="fm-elapsed">
        <i style={{ transform: `scaleX(${known ? elapsed / span : 0})` }} />
      </span>
      {!slim && (code || onReport) && (
        <span className="fm-code">
          {code && <span dir="ltr">#{localizeDigits(code)}</span>}
          {onReport && (
            <button
              type="button"
              aria-label={t('football.match.report')}
              className="hit"
              onClick={() => {
                haptic('select')
                onReport()
              }}
            >
              <Flag size={12} />
            </button>
          )}
        </span>
      )}
    </div>
  )
}
