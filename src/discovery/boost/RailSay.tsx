/*
 * Shows the remaining time on a rail button and, beside it, a bubble that opens and folds away by
 * itself. The countdown decides which of the two bubbles is due, and the impression hook on the
 * clock opens it. Opening takes the shared hold from railBubbles, so bubbles of other buttons wait
 * until this one has folded and released it. The set of keys already said outlives the component,
 * so a remount doesn't repeat a bubble.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { MINUTE } from '#/lib/time'
import { cn } from '#/ui/kit/cn'
import { useImpression } from '#/ui/kit/scrolling/useImpression'
import { formatBoostSpan } from './boostTime'
import { LAST_STRETCH, useCountdownMs, useCountdownText } from './countdown'
import { OdometerText } from './OdometerText'
import { holdRail, releaseRail, saidOnRail, useRailSayStore } from './railBubbles'
import './boost.css'

const OPEN_MS = 3500
const FOLD_MS = 720

interface RailSayProps {
  sayKey: string
  endsAt: number
  icon: ReactNode
  value: string
  label: string
}

/** Rounds to full hours, and below two hours to at most one. */
function roundMinutes(minutes: number): number {
  // For example, 150 minutes become 180, 119 become 60, and 45 stay 45.
  if (minutes >= 120) return Math.round(minutes / 60) * 60
  return Math.min(minutes, 60)
}

/** The time remaining on a rail button, with a bubble that opens twice: at the start, and near the end. */
export function RailSay({ sayKey, endsAt, icon, value, label }: RailSayProps) {
  const t = useT()
  const num = useNum()
  const msLeft = useCountdownMs(endsAt)
  const text = useCountdownText()(msLeft)
  const free = useRailSayStore(({ holder }) => holder === null)
  const [state, setState] = useState<'rest' | 'open' | 'fold'>('rest')
  const [lastWords, setLastWords] = useState(false)
  const last = msLeft > 0 && msLeft <= LAST_STRETCH
  // The first bubble takes precedence, and the last one becomes due only within the last stretch.
  // After the end nothing is due.
  const due = msLeft <= 0 ? null : !saidOnRail.has(`${sayKey}:first`) ? 'first' : last && !saidOnRail.has(`${sayKey}:last`) ? 'last' : null
  const waits = due !== null && state === 'rest' && free

  const clock = useRef<HTMLSpanElement>(null)
  useImpression(clock, waits ? `${sayKey}:${due}` : null, () => {
    // Another bubble may have taken the hold since this render. Nothing is marked as said then, so
    // this one stays due.
    if (!holdRail(sayKey)) return
    saidOnRail.add(`${sayKey}:${due}`)
    // A first bubble that opens within the last stretch counts as both, otherwise a second would
    // follow right after it.
    if (last) saidOnRail.add(`${sayKey}:last`)
    // Kept from the moment of opening, so the wording doesn't change while the bubble is visible.
    setLastWords(last)
    setState('open')
  })
  useEffect(() => {
    if (state === 'rest') return
    const timer = setTimeout(
      () => {
        setState(state === 'open' ? 'fold' : 'rest')
        // Released only after the fold, so two bubbles don't overlap.
        if (state === 'fold') releaseRail(sayKey)
      },
      state === 'open' ? OPEN_MS : FOLD_MS,
    )
    return () => clearTimeout(timer)
  }, [state, sayKey])
  // An unmount cancels the timer, so the hold must be given up here or it would block the other
  // bubbles.
  useEffect(() => () => releaseRail(sayKey), [sayKey])

  if (msLeft <= 0) return null
  const minutes = Math.ceil(msLeft / MINUTE)
  return (
    <>
      {state !== 'rest' && (
        <span
          role="status"
          className={cn(
            'glass absolute start-full top-1/2 ms-2 flex w-max -translate-y-1/2 items-center gap-2 rounded-card px-3 py-2 text-start text-ink transition-opacity duration-500',
            state === 'fold' && 'opacity-0',
          )}
        >
          <span className="text-gold">{icon}</span>
          <span>
            <b className="small block">
              <span className="text-gold">{value}</span> {label}
            </b>
            <span className="tiny block text-ink-muted">
              {lastWords
                ? t('rail.say.last', { n: num(Math.min(10, minutes)) })
                : t('rail.say.left', { span: formatBoostSpan(roundMinutes(minutes), num, t) })}
            </span>
          </span>
        </span>
      )}
      <span
        ref={clock}
        dir={last ? 'ltr' : undefined}
        className={cn(
          'tiny absolute -bottom-2 left-1/2 -translate-x-1/2 whitespace-nowrap rounded-full px-1.5 font-bold',
          state === 'rest' && due === null ? 'bg-gold-bright text-on-gold' : 'bg-surface text-ink-muted',
        )}
      >
        <OdometerText text={text} />
      </span>
    </>
  )
}
