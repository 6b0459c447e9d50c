import { useEffect, useState } from 'react'
import { serverMsUntil } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { FOUND_HOLD_MS, READY_SECONDS } from '#/core/rules/quizTiming'
import { Glare } from '#/ui/kit/animation/Glare'
import { SlidingNumber } from '#/ui/kit/animation/SlidingNumber'
import { SparklesCore } from '#/ui/kit/animation/SparklesCore'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'

const PRESS_MS = 260

interface QuizReadyButtonProps {
  /**
   * Whether an opponent is being searched for. The button fills until the time `until`, or while the opponent who was found is presented.
   */
  searching: boolean
  until?: number
  /** Seconds until the match begins automatically. */
  left: number
  onReady: () => void
}

/** Shows that the search is running, then asks whether the user is ready. */
export function QuizReadyButton({ searching, until, left, onReady }: QuizReadyButtonProps) {
  const t = useT()
  const [pressed, setPressed] = useState(false)
  useEffect(() => {
    if (!searching && !pressed && left <= 3) haptic('light')
  }, [searching, pressed, left])
  return (
    <PlainButton
      disabled={searching || pressed}
      className={cn('quiz-ready', !searching && 'is-ready', pressed && 'opacity-70')}
      feel="medium"
      onClick={() => {
        setPressed(true)
        setTimeout(onReady, PRESS_MS)
      }}
    >
      <Band key={`${searching} ${until}`} ms={searching ? FOUND_HOLD_MS : READY_SECONDS * 1000} until={until} />
      {searching ? <SparklesCore count={18} life={2.2} className="decor" /> : <Glare duration={620} />}
      <span className={cn('quiz-label', !searching && 'opacity-0')} aria-hidden={!searching}>
        {t('quiz.lobby.finding')}
      </span>
      <span className={cn('quiz-label', searching && 'opacity-0')} aria-hidden={searching}>
        {pressed ? (
          t('quiz.lobby.waiting')
        ) : (
          <>
            {t('quiz.lobby.readyPrefix')}
            <SlidingNumber value={left} />
          </>
        )}
      </span>
    </PlainButton>
  )
}

function Band({ ms, until }: { ms: number; until?: number }) {
  const [duration] = useState(() => (until ? serverMsUntil(until) : ms))
  return <span className="quiz-band keeps-time" style={{ animationDuration: `${duration}ms` }} />
}
