import { useNum, useT } from '#/core/i18n/hooks'
import { LEAGUE_BANDS, LEAGUE_PLAY, LEAGUE_STREAK, LEAGUE_WIN, type LeagueTier, STREAK_CAP } from '#/core/rules/leagues'
import { useHasSession } from '#/core/session/tokens'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { PrizeLines } from '../PrizeLines'
import { RuleList } from '../RuleList'
import { leagueTierKey } from '../widgets/leagueLook'
import type { LeagueCut } from './league'

interface LeagueRulesSheetProps {
  tier: LeagueTier
  cut: LeagueCut
  open: boolean
  onClose: () => void
}

export function LeagueRulesSheet({ tier, cut, open, onClose }: LeagueRulesSheetProps) {
  const t = useT()
  const num = useNum()
  const hasAccount = useHasSession()
  const rules = [
    t('league.rule.free'),
    t('league.rule.group', { n: num(cut.size) }),
    t('league.rule.points', {
      w: num(LEAGUE_WIN),
      p: num(LEAGUE_PLAY),
      s: num(LEAGUE_STREAK),
      max: num(LEAGUE_STREAK * STREAK_CAP),
    }),
    t('league.rule.equal'),
    // Without an account, every game counts.
    ...(hasAccount ? [t('league.rule.count')] : []),
    ...(tier === 'legend' ? [] : [t('league.rule.up', { n: num(cut.promote) })]),
    ...(tier === 'bronze' || !cut.relegate ? [] : [t('league.rule.down', { n: num(cut.relegate) })]),
    t('league.rule.prize'),
    t('league.rule.week'),
  ]
  return (
    <Sheet open={open} onClose={onClose} title={t('league.rules')}>
      <RuleList rules={rules} />
      <h3 className="h3 mt-6">{t('league.prizes', { tier: t(leagueTierKey(tier)) })}</h3>
      <p className="small mb-3 text-ink-muted">{t('league.prizes.sub')}</p>
      <PrizeLines lines={LEAGUE_BANDS[tier].map(({ from, to, prize }) => ({ from, to, ...prize }))} />
    </Sheet>
  )
}
