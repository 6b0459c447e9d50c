import { useT } from '#/core/i18n/hooks'
import { PLACE_CUPS } from '#/rewards/competitionArt'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import type { PrizeTable } from '../rankingBoard'
import { PrizeLine } from './PrizeParts'
import { bandFor, hasPrize } from './prizes'
import './ranking.css'

/** The prizes of the first three places, each beside its cup. */
export function TopPrizes({ prizes }: { prizes: PrizeTable }) {
  const t = useT()
  const won = ([1, 2, 3] as const).flatMap((place) => {
    const prize = bandFor(prizes, place)
    return hasPrize(prize) ? [{ place, prize }] : []
  })
  if (!won.length) return null
  return (
    <section>
      <SectionHeader title={t('rank.prize.top')} />
      <ol className="mt-5 flex gap-1.5">
        {won.map(({ place, prize }) => (
          <li key={place} data-place={place} className="rank-prize">
            <img src={PLACE_CUPS[place - 1]} alt="" width={56} height={56} draggable={false} />
            <span className="rank-place tiny font-bold">{t(`rank.place.${place}`)}</span>
            <PrizeLine prize={prize} size={15} tight className="flex-col items-start gap-y-1 pt-0.5" />
          </li>
        ))}
      </ol>
    </section>
  )
}
