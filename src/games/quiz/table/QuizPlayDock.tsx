import { ChartNoAxesColumn, Lightbulb, type LucideIcon, Scissors, SkipForward, Timer } from 'lucide-react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { playSfx } from '#/core/sound/sfx'
import { useWalletStore } from '#/rewards/walletStore'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { CoinArt } from '#/ui/kit/currency/CurrencyArt'
import { FacesBar } from '../../platform/reactions/FacesBar'
import { audienceOf } from '../rules/questionBank'
import { lifelinePrice, type QuizMatch } from '../rules/quizMatch'
import { LIFELINES, type Lifeline, type LifelineId } from '../rules/quizRules'
import { useQuizStore } from '../store/quizStore'

const LOOKS: Record<LifelineId, [Icon: LucideIcon, color: string]> = {
  time: [Timer, '#3f8cff'],
  cut2: [Scissors, '#ff6a4d'],
  solve: [Lightbulb, '#f2a41c'],
  skip: [SkipForward, '#2fb56d'],
  poll: [ChartNoAxesColumn, '#a04df0'],
}

interface QuizPlayDockProps {
  match: QuizMatch
  onSend: (face: string, from: HTMLElement) => void
  onShop: () => void
}

/** Lifelines to buy, and reactions to send. */
export const QuizPlayDock = ({ match, onSend, onShop }: QuizPlayDockProps) => (
  <footer className="quiz-dock mx-auto w-full max-w-120 px-3 pt-5 pb-[calc(10px+var(--kv-safe-bottom))]">
    <div className="flex justify-between">
      {LIFELINES.map((lifeline) => (
        <LifelineButton key={lifeline.id} lifeline={lifeline} match={match} />
      ))}
    </div>
    <div className="quiz-glass mt-3.5 rounded-[22px] px-2">
      <FacesBar onSend={onSend} onShop={onShop} />
    </div>
  </footer>
)

/** Whether too few people have answered this question for a poll. */
const hasNoAudience = ({ roundAnswers, questionIds, round }: QuizMatch) =>
  typeof roundAnswers === 'number' ? roundAnswers < 50 : !audienceOf(questionIds[round]!)

function LifelineButton({ lifeline, match }: { lifeline: Lifeline; match: QuizMatch }) {
  const { id, cap } = lifeline
  const price = lifelinePrice(match, lifeline)
  const t = useT()
  const num = useNum()
  const affordable = useWalletStore(({ coins }) => coins >= price)
  const left = Math.max(0, cap - (match.used[id] ?? 0))
  const isSpent = !left || !affordable || (id === 'poll' && hasNoAudience(match))
  const [Icon, color] = LOOKS[id]
  const label = t(`quiz.line.${id}`)
  return (
    <PlainButton
      aria-label={`${label} — ${num(left)} · ${t('reward.unit.coin', { n: num(price) })}`}
      disabled={isSpent || match.revealing || !!match.mine[match.round]}
      // After an answer, the buttons don't work but keep their look, to avoid flicker.
      className={cn('quiz-lifeline', isSpent && 'is-spent')}
      style={{ '--key': color } as React.CSSProperties}
      onClick={() => {
        const taken = useQuizStore.getState().takeLifeline(id)
        haptic(taken ? 'success' : 'warning')
        if (taken) playSfx('unlock')
      }}
    >
      <span className="quiz-key">
        <Icon size={24} strokeWidth={2.3} aria-hidden="true" />
        {left > 0 && (
          <b className="tiny -end-1 -top-1.5 absolute grid size-5 place-items-center rounded-full bg-white text-[#2b1560]">{num(left)}</b>
        )}
      </span>
      {label}
      <span className="-mt-1 flex items-center gap-1">
        <CoinArt size={12} />
        {num(price)}
      </span>
    </PlainButton>
  )
}
