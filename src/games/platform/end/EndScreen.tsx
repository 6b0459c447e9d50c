import { type ReactNode, useEffect, useRef } from 'react'
import { useMyStyle } from '#/rewards/style/styleStore'
import { Confetti } from '#/ui/kit/animation/Confetti'
import type { ConfettiPreset } from '#/ui/kit/animation/confettiPresets'
import { useReducedMotion } from '#/ui/kit/animation/useReducedMotion'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { focusHeading } from '#/ui/navigation/focusHeading'
import { victoryConfetti } from '../style/victoryConfetti'
import { CoinsRewardCard } from './CoinsRewardCard'
import { EndButtons, type EndChoices } from './EndButtons'
import { ResultTitle } from './ResultTitle'
import { XpRewardCard } from './XpRewardCard'
import './end.css'

interface EndScreenProps {
  /** Sets the colours of the sky and the word. A win also throws confetti. */
  outcome: 'win' | 'draw' | 'lose'
  /** `EndAvatar` or `EndToy`. */
  hero: ReactNode
  /** "You won", "First place". */
  word: string
  /** How the result came about, in one line. */
  line?: ReactNode
  coins?: number
  /** `before`: see `XpRewardCard`. */
  xp?: { before: number | null; gained: number }
  /** Replaces the victory effect that the user wears; null for none. */
  confetti?: ConfettiPreset | null
  buttons: EndChoices
  /** Shown between `line` and the rewards: `EndRows`, or other details of the game. */
  children?: ReactNode
  /** The screen's name for screen readers, if it isn't `word`. */
  label?: string
  /** Shown below the rewards: an advertisement, or the chart of the match. */
  after?: ReactNode
}

const COINS_DELAY_MS = 420
const XP_DELAY_MS = 640

/** The end of a match, as a full screen. */
export function EndScreen({ outcome, hero, word, line, coins, xp, confetti, buttons, children, label = word, after }: EndScreenProps) {
  const still = useReducedMotion()
  const look = useMyStyle()
  const screen = useRef<HTMLElement>(null)
  useEffect(() => void focusHeading(screen.current!), [])
  const thrown = confetti === undefined ? outcome === 'win' && victoryConfetti(look) : confetti
  return (
    <section
      ref={screen}
      role="dialog"
      aria-modal="true"
      aria-label={label}
      data-outcome={outcome}
      className="end fixed inset-0 z-40 flex flex-col bg-bg text-ink"
    >
      <div aria-hidden="true" className="end-sky" />
      {thrown && !still && <Confetti preset={thrown} />}
      <Scroller axis="y" className="relative min-h-0 flex-1">
        <div className="end-body mx-auto flex max-w-120 flex-col gap-4 px-4 pt-[calc(28px+var(--kv-safe-top))] pb-6">
          <header className="end-head flex flex-col items-center text-center">
            <div className="end-hero">
              {outcome === 'win' && <span aria-hidden="true" className="end-rays decor" />}
              {hero}
            </div>
            <ResultTitle lost={outcome === 'lose'} className="relative mt-3">
              {word}
            </ResultTitle>
            {line && <p className="relative text-ink-muted">{line}</p>}
          </header>
          <div className="flex flex-col gap-4">
            {children}
            <div className="end-earned flex flex-col gap-4 empty:hidden">
              {coins !== undefined && coins > 0 && <CoinsRewardCard coins={coins} delay={COINS_DELAY_MS} />}
              {xp && <XpRewardCard xpBefore={xp.before} gained={xp.gained} delay={XP_DELAY_MS} />}
            </div>
            {after}
          </div>
        </div>
      </Scroller>
      <footer className="end-foot relative mx-auto w-full max-w-120 px-4 pt-2 pb-[calc(16px+var(--kv-safe-bottom))]">
        <EndButtons {...buttons} />
      </footer>
    </section>
  )
}
