import { useNum, useT } from '#/core/i18n/hooks'
import {
  FOOTBALL_GOAL_CAP,
  FOOTBALL_POINTS_DRAW,
  FOOTBALL_POINTS_GOAL,
  FOOTBALL_POINTS_WIN,
  LUDO_POINTS_HOME,
  LUDO_POINTS_WIN,
  maxPointsOf,
  POINTS_CORRECT,
  POINTS_SPEED,
  POINTS_WIN,
} from '#/core/rules/cups'
import { gameOf } from '#/games/platform/games'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { RuleList } from '../RuleList'
import { CUP_QUESTIONS, type Cup } from './cup'

export const isLudoCup = ({ game }: Pick<Cup, 'game'>): boolean => gameOf(game)?.calls === 'ludo'

/** How a match is scored. Empty for a game without cups. */
function useGameRules(game: string): string[] {
  const t = useT()
  const num = useNum()
  const max = num(maxPointsOf(game, CUP_QUESTIONS))
  if (game === 'quiz')
    return [t('cup.rule.points', { c: num(POINTS_CORRECT), s: num(POINTS_SPEED), w: num(POINTS_WIN), max }), t('cup.rule.away')]
  if (game === 'football') {
    const points = { w: num(FOOTBALL_POINTS_WIN), d: num(FOOTBALL_POINTS_DRAW), g: num(FOOTBALL_POINTS_GOAL), c: num(FOOTBALL_GOAL_CAP) }
    return [t('cup.rule.football.points', { ...points, max }), t('cup.rule.football.away'), t('cup.rule.football.minutes')]
  }
  if (!isLudoCup({ game })) return []
  return [
    t('cup.rule.ludo.points', { w: num(LUDO_POINTS_WIN), h: num(LUDO_POINTS_HOME), max }),
    t('cup.rule.ludo.away'),
    t('cup.rule.ludo.surrender'),
  ]
}

interface CupRulesSheetProps {
  cup: Cup
  open: boolean
  onClose: () => void
}

export function CupRulesSheet({ cup, open, onClose }: CupRulesSheetProps) {
  const t = useT()
  const num = useNum()
  const ofGame = useGameRules(cup.game)
  const rules = [
    t('cup.rule.entry', { n: num(cup.entryCoins) }),
    t('cup.rule.best', { m: num(cup.maxMatches), n: num(cup.counted) }),
    t('cup.rule.end'),
    ...ofGame,
    t('cup.rule.equal'),
    ...(cup.bands.length ? [t('cup.rule.judging')] : []),
    t('cup.rule.one'),
  ]
  return (
    <Sheet open={open} onClose={onClose} title={t('cup.rules')}>
      <RuleList rules={rules} />
    </Sheet>
  )
}
