import { ScrollText } from 'lucide-react'
import { useState } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { openPersonSheet } from '#/people/personSheetStore'
import { Button } from '#/ui/kit/buttons/Button'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { Card } from '#/ui/kit/Card'
import { StatRow } from '#/ui/kit/lists/StatRow'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { formatCupTimeLeft } from '../widgets/cupWords'
import { LeagueBadge } from '../widgets/LeagueBadge'
import { LeagueLadder } from '../widgets/LeagueLadder'
import { leagueTierKey } from '../widgets/leagueLook'
import { LeagueCutHint } from './LeagueCutHint'
import { LeagueGroupList } from './LeagueGroupList'
import { LeagueRulesSheet } from './LeagueRulesSheet'
import { LeagueZonePill } from './LeagueZonePill'
import type { LeagueKey } from './seasons'
import { type League, useLeague } from './useLeague'

interface LeagueCardProps {
  game: LeagueKey
  now: number
  /** Starts a match that counts for the league. */
  onPlay: () => void
  onOpenPerson?: (person: Person) => void
}

/** The user's weekly league in one game. */
export function LeagueCard({ game, now, onPlay, onOpenPerson = openPersonSheet }: LeagueCardProps) {
  const t = useT()
  const num = useNum()
  const league = useLeague(game, now)
  const [rulesOpen, setRulesOpen] = useState(false)
  const { season, row, joined, cut } = league
  const msLeft = season.endsAt - now
  return (
    <>
      <Card className="flex flex-col gap-4 overflow-hidden p-4">
        <header className="flex items-center gap-3">
          <LeagueBadge tier={row.tier} size={56} />
          <div className="min-w-0 flex-1">
            <h3 className="h2 truncate">{t('league.of', { tier: t(leagueTierKey(row.tier)) })}</h3>
            <p className="small text-ink-muted">
              {msLeft > 0 ? t('league.ends', { time: formatCupTimeLeft(msLeft, num, t) }) : t('league.ended')}
            </p>
          </div>
          <IconButton label={t('league.rules')} onClick={() => setRulesOpen(true)}>
            <ScrollText size={19} />
          </IconButton>
        </header>
        <LeagueLadder tier={row.tier} />
        {joined ? <Joined league={league} onOpenPerson={onOpenPerson} /> : <Invitation game={game} onPlay={onPlay} />}
      </Card>
      <LeagueRulesSheet key={season.id} tier={row.tier} cut={cut} open={rulesOpen} onClose={() => setRulesOpen(false)} />
    </>
  )
}

function Invitation({ game, onPlay }: Pick<LeagueCardProps, 'game' | 'onPlay'>) {
  const t = useT()
  return (
    <div className="flex flex-col items-center rounded-field bg-fill p-4 text-center">
      <p className="h3">{t('league.join.head')}</p>
      <p className="small mt-0.5 mb-3 text-ink-muted">{t('league.join.sub', { game: t(`game.${game}`) })}</p>
      <Button variant="primary" onClick={onPlay}>
        {t('league.join.cta')}
      </Button>
    </div>
  )
}

/** Minimum number of rows below the promotion line. */
const BELOW_LINE = 3

function Joined({ league, onOpenPerson }: { league: League; onOpenPerson: (person: Person) => void }) {
  const t = useT()
  const num = useNum()
  const [groupOpen, setGroupOpen] = useState(false)
  const { row, board, at, cut, zone } = league
  const group = { board, at, cut, tier: row.tier }
  return (
    <>
      <StatRow
        stats={[
          { label: t('league.rank'), value: at < 0 ? '—' : num(at + 1) },
          { label: t('league.points'), value: num(row.points) },
          { label: t('league.played'), value: num(row.played) },
        ]}
      />
      {at >= 0 && (
        <p className="small flex flex-wrap items-center justify-center gap-x-2 gap-y-1 text-ink-muted">
          <LeagueZonePill zone={zone} />
          <LeagueCutHint {...league} />
        </p>
      )}
      <LeagueGroupList {...group} to={Math.max(cut.promote + BELOW_LINE, Math.min(board.length, at + 2))} onOpenPerson={onOpenPerson} />
      <Button block onClick={() => setGroupOpen(true)}>
        {t('league.group')}
      </Button>
      <Sheet open={groupOpen} onClose={() => setGroupOpen(false)} title={t('league.group')} tall>
        <LeagueGroupList
          {...group}
          onOpenPerson={(person) => {
            setGroupOpen(false)
            onOpenPerson(person)
          }}
        />
      </Sheet>
    </>
  )
}
