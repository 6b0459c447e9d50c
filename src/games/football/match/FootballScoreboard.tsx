import { Flag } from 'lucide-react'
import { useStore } from 'zustand'
import { localizeDigits } from '#/core/i18n/format'
import { useNum, useT } from '#/core/i18n/hooks'
import { timerText } from '#/core/text/durations'
import { clamp } from '#/lib/clamp'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useMatch } from './matchTools'
import { useMsLeft } from './useMatchClock'
import { sideColor } from './useMatchTalk'

const LAST_MS = 10_000

/** The score and the time left in the match. In landscape, it is a single line above the pitch. */
export function FootballScoreboard() {
  const { effects, view, code, wide, finished, order, opponent, openSheet } = useMatch()
  const { score, startedAt, endsAt } = view
  /** The score is hidden while its copy flies across the pitch. */
  const isAway = useStore(effects.moments, ({ goal }) => goal !== null)
  const t = useT()
  const num = useNum()
  const left = useMsLeft(finished ? null : endsAt)
  const known = startedAt !== null && endsAt !== null
  const span = known ? Math.max(1000, endsAt - startedAt) : 0
  const elapsed = finished ? span : clamp(span - left, 0, span)
  const seconds = Math.ceil((span - elapsed) / 1000)
  const time = known ? timerText(seconds, undefined, true) : '—'
  const isLate = known && !finished && left <= LAST_MS
  const [first, second] = order
  return (
    <div className={cn('fm-board', wide && 'is-slim', isLate && 'is-late')} dir={wide ? 'ltr' : undefined}>
      <b ref={effects.digits} className="fm-score" style={{ opacity: isAway ? 0 : undefined }}>
        <span key={`1${score[first]}`} className="fm-digit" style={{ color: sideColor(first) }}>
          {num(score[first])}
        </span>
        <span className="fm-colon">{wide ? '–' : ':'}</span>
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
      {!wide && (code || opponent) && (
        <span className="fm-code">
          {code && <span dir="ltr">#{localizeDigits(code)}</span>}
          {opponent && (
            <PlainButton
              aria-label={t('football.match.report')}
              className="hit"
              feel="select"
              onClick={() => openSheet({ kind: 'report' })}
            >
              <Flag size={12} />
            </PlainButton>
          )}
        </span>
      )}
    </div>
  )
}
