import { Lightbulb, ThumbsUp } from 'lucide-react'
import { haptic } from '#/core/device/haptics'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { NextGameArt } from '../upcoming/NextGameArt'
import { firstNextGames, type NextGame, useNextGamesStore } from '../upcoming/nextGamesStore'

/** The games in development, and those that users want most. */
export function UpcomingGames({ active }: { active: boolean }) {
  const t = useT()
  const navigate = useNavigate()
  const { rows, loaded, failed, sync } = useNextGamesStore()
  useLoad(active && (!loaded || failed) && sync, [])
  const games = firstNextGames(rows)
  if (!games.length) return null
  const openAllUpcoming = () => {
    haptic('select')
    navigate('/game/next')
  }
  return (
    <section>
      <SectionHeader title={t('next.title')} hint={t('next.hint')} onAll={() => navigate('/game/next')} />
      <Scroller fade={false} className="-mx-4 scrollbar-none flex gap-2.5 px-4">
        {games.map((game) => (
          <NextGameCard key={game.id} game={game} onOpen={openAllUpcoming} />
        ))}
        <PlainButton
          className="small flex w-text-28 shrink-0 flex-col items-center justify-center gap-2 rounded-card border border-line-strong border-dashed px-3 font-bold text-brand transition-transform active:scale-[0.97]"
          onClick={openAllUpcoming}
        >
          <Lightbulb aria-hidden="true" size={26} />
          {t('next.propose')}
        </PlainButton>
      </Scroller>
    </section>
  )
}

function NextGameCard({ game, onOpen }: { game: NextGame; onOpen: () => void }) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const { title, state, votes, coins, mine } = game
  return (
    <PlainButton
      className="w-text-37 shrink-0 overflow-hidden rounded-card bg-surface text-start shadow-elev-1 transition-transform active:scale-[0.97]"
      onClick={onOpen}
    >
      <span className="hub-art h-24! rounded-b-none! rounded-t-card!">
        <NextGameArt game={game} className="size-full" />
        {state === 'next' && (
          <span className="tiny absolute end-2 top-2 z-1 rounded-full bg-live-soft px-2 py-0.5 font-bold text-live">
            {t('next.state.next')}
          </span>
        )}
        <b className="small absolute inset-x-2 bottom-1 z-1 line-clamp-2 text-center text-white">{pick(title)}</b>
      </span>
      <span className="tiny flex items-center gap-2.5 px-3 py-2 font-bold text-ink-muted tabular-nums">
        <span className="flex items-center gap-1">
          <ThumbsUp aria-hidden="true" size={13} />
          {num(votes)}
        </span>
        <span className="flex items-center gap-1">
          <CurrencySum currency="coin" value={coins} size={14} />
        </span>
        {mine.voted && <span className="ms-auto truncate text-brand">{t('next.voted')}</span>}
      </span>
    </PlainButton>
  )
}
