/*
 * Draws the top of the cup screen from the cup, its status and the current time, all of which come
 * from the caller. The clock therefore moves only when a new `now` is passed in. The leaders are
 * the exception: they are worked out from the competitions store.
 */
import { Users } from 'lucide-react'
import type { CSSProperties } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import type { CupStatus } from '#/core/rules/cups'
import { GAME_TINTS } from '#/games/platform/gameCatalogue'
import type { Person } from '#/people/person'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { useCompetitions } from '../competitionsStore'
import { CupArt } from '../widgets/CupArt'
import { CupLeaders } from '../widgets/CupLeaders'
import { CupStatePill } from '../widgets/CupStatePill'
import { formatCupClock } from '../widgets/cupWords'
import type { Cup } from './cup'
import { cupLeaders } from './cupSchedule'
import '../widgets/widgets.css'

interface CupHeroProps {
  cup: Cup
  status: CupStatus
  now: number
  onOpenPerson: (person: Person) => void
}

/** The cup's header: remaining time, players, and the first prize. */
export function CupHero({ cup, status, now, onOpenPerson }: CupHeroProps) {
  const t = useT()
  const num = useNum()
  // Without a selector, this subscribes to the whole store, so the header renders again after any
  // change in it.
  const leaders = cupLeaders(cup, useCompetitions())
  // The cast allows a lookup with a game that has no tint, which then gets the brand colour
  // instead of undefined.
  const tint = (GAME_TINTS as Record<string, string>)[cup.game] ?? 'var(--kv-brand)'
  // `CSSProperties` doesn't know custom properties such as `--tint`, hence the cast. A cup without
  // prize bands leaves out the first prize below, and one without leaders shows a line of text in
  // their place.
  return (
    <section data-theme="dark" className="cup-slide w-full! pb-0!" style={{ '--tint': tint } as CSSProperties}>
      <div className="cup-slide-toy pointer-events-none">
        <CupArt game={cup.game} kind={cup.kind} size={112} />
      </div>
      <div className="flex min-h-22 flex-col items-start gap-1 pe-28">
        <CupStatePill status={status} />
        <p className="h1 text-balance leading-snug">{formatCupClock(cup, now, num, t)}</p>
        <p className="small inline-flex items-center gap-1.5 opacity-85">
          <Users size={15} aria-hidden="true" />
          {t('cup.entrants', { n: num(cup.entrants) })}
        </p>
      </div>
      {cup.bands[0] && (
        <p className="mt-2 flex items-center justify-between gap-3 rounded-field bg-black/25 px-3 py-1.5">
          <span className="small">{t('cup.topPrize')}</span>
          <b className="h2 inline-flex items-center gap-1.5 tabular-nums">
            <CurrencySum currency="gem" value={cup.bands[0].gems} size={22} after />
          </b>
        </p>
      )}
      <section aria-label={t('cup.leaders')} className="mt-3">
        {leaders.length ? (
          <CupLeaders people={leaders} size={56} onOpen={onOpenPerson} />
        ) : (
          <p className="small pb-4 text-center opacity-85">{t('cup.leaders.none')}</p>
        )}
      </section>
    </section>
  )
}
