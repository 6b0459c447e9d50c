import { Trophy } from 'lucide-react'
import { useState } from 'react'
import { useIsMe } from '#/account/ownIdentity'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { TROPHY_ART } from '#/rewards/competitionArt'
import { ToyArt } from '#/rewards/ToyArt'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import type { MonthChampion } from '../rankingBoard'
import { HonourFrame } from './HonourFrame'
import { monthLabel } from './periods'
import './ranking.css'

interface HallOfFameProps {
  /** The latest first. */
  months: readonly MonthChampion[]
  onMeet: (person: Person) => void
}

/** The winners of past months. */
export function HallOfFame({ months, onMeet }: HallOfFameProps) {
  const t = useT()
  const [opened, setOpened] = useState<MonthChampion | null>(null)
  if (!months.length) return null
  return (
    <section>
      <SectionHeader title={t('rank.hall')} />
      <Scroller className="-mx-4 flex gap-2 px-4">
        {months.map((month) => (
          <ChampionTile key={month.key} month={month} onOpen={setOpened} />
        ))}
      </Scroller>
      <MonthSheet month={opened} onClose={() => setOpened(null)} onMeet={onMeet} />
    </section>
  )
}

export function ChampionTile({ month, onOpen }: { month: MonthChampion; onOpen: (month: MonthChampion) => void }) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const { champion, jy, jm, wins } = month
  return (
    <PlainButton
      className="flex w-text-26 shrink-0 flex-col items-center rounded-card border border-line bg-surface px-1.5 pt-1.5 pb-2.5 text-center shadow-elev-1 transition duration-150 ease-kv active:scale-[0.97]"
      feel="select"
      onClick={() => onOpen(month)}
    >
      <HonourFrame place={1} size={44}>
        <PersonAvatar person={champion} />
      </HonourFrame>
      <PersonName person={champion} seal={false} className="small font-bold" />
      <span className="tiny text-ink-muted">{monthLabel({ y: jy, m: jm }, locale)}</span>
      <span className="tiny text-gold tabular-nums">{t('rank.wins', { n: num(wins) })}</span>
    </PlainButton>
  )
}

/** The trophy's picture. */
export const TrophyArt = () => (
  <span className="rank-trophy">
    <ToyArt src={TROPHY_ART} size={72} eager fallback={<Trophy size={40} aria-hidden="true" className="text-gold" />} />
  </span>
)

interface MonthSheetProps {
  month: MonthChampion | null
  onClose: () => void
  onMeet: (person: Person) => void
}

/** The best three of a past month, and a button to play against the winner. */
function MonthSheet({ month, onClose, onMeet }: MonthSheetProps) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const isMe = useIsMe()
  return (
    <Sheet open={month !== null} onClose={onClose} title={month ? monthLabel({ y: month.jy, m: month.jm }, locale) : undefined}>
      {month && (
        <div className="flex flex-col items-center gap-4">
          <TrophyArt />
          <ol className="flex w-full flex-col gap-2">
            {month.podium?.map(({ person, wins }, k) => (
              <li key={person.id} data-place={k + 1} className="rank-winner">
                <span className="rank-number">{num(k + 1)}</span>
                <PersonAvatar person={person} />
                <PersonName person={person} className="h3 flex-1" />
                <span className="small shrink-0 tabular-nums">{t('rank.wins', { n: num(wins) })}</span>
              </li>
            ))}
          </ol>
          {!isMe(month.champion.id) && (
            <Button
              variant="primary"
              size="lg"
              block
              onClick={() => {
                onClose()
                onMeet(month.champion)
              }}
            >
              {t('rank.hall.play', { name: month.champion.name })}
            </Button>
          )}
        </div>
      )}
    </Sheet>
  )
}
