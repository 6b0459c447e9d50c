import type { ReactNode } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { Progress } from '#/ui/kit/screens/Progress'
import type { YahtzeeAdvice } from '../advice/yahtzeeAdvice'
import { LOWER_BOXES, UPPER_BONUS, UPPER_BOXES, UPPER_TARGET, upperSum, type YahtzeeBox, type YahtzeeCard } from '../rules/yahtzeeScore'
import type { YahtzeeRound } from '../rules/yahtzeeSeat'
import { YahtzeeScoreRow } from './YahtzeeScoreRow'

interface YahtzeeScoreSheetProps {
  card: YahtzeeCard
  log: readonly YahtzeeRound[]
  dice: readonly number[] | null
  live: boolean
  odds: Partial<Record<YahtzeeBox, number>> | null
  advice: YahtzeeAdvice | null
  /** The opponent's card, as far as it may be shown. */
  theirs?: YahtzeeCard
  onPick: (box: YahtzeeBox) => unknown
}

/** The whole card, with upper boxes beside lower ones. */
export function YahtzeeScoreSheet({ card, log, dice, live, odds, advice, theirs, onPick }: YahtzeeScoreSheetProps) {
  const t = useT()
  const scoreRow = (box: YahtzeeBox) => (
    <YahtzeeScoreRow
      key={box}
      box={box}
      card={card}
      entry={log.find((round) => round.box === box)}
      dice={dice}
      live={live}
      odds={odds?.[box]}
      best={advice?.box === box}
      theirs={theirs?.[box]}
      onPick={onPick}
    />
  )
  return (
    <div className="yz-sheet">
      <ScoreColumn title={t('yz.upper')}>
        {UPPER_BOXES.map(scoreRow)}
        <UpperBonusMeter card={card} />
      </ScoreColumn>
      <ScoreColumn title={t('yz.lower')}>{LOWER_BOXES.map(scoreRow)}</ScoreColumn>
    </div>
  )
}

const ScoreColumn = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title} className="yz-column">
    <p aria-hidden="true" className="yz-title">
      {title}
    </p>
    {children}
  </section>
)

/** How much the upper boxes still need for their bonus. */
function UpperBonusMeter({ card }: { card: YahtzeeCard }) {
  const t = useT()
  const num = useNum()
  const sum = upperSum(card)
  const earned = sum >= UPPER_TARGET
  const note = earned ? t('yz.bonusDone') : t('yz.bonusLeft', { n: num(UPPER_TARGET - sum) })
  return (
    <div className={cn('yz-bonus', earned && 'text-gold')}>
      <span className="flex items-baseline justify-between gap-1">
        <span className="yz-name">{t('yz.bonus')}</span>
        <bdi dir="ltr" className="small font-bold">
          {earned ? `+${num(UPPER_BONUS)}` : `${num(sum)}/${num(UPPER_TARGET)}`}
        </bdi>
      </span>
      <Progress value={sum} max={UPPER_TARGET} tone="gold" className="h-1" aria-label={note} />
      <span aria-hidden="true" className="yz-note">
        {note}
      </span>
    </div>
  )
}
