import { Crown } from 'lucide-react'
import { useFlavor } from '#/core/access/flavor'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { useShortDistanceText } from '#/core/text/distance'
import { openHubSheet } from '#/games/platform/hub/hubSheet'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { NEARBY_PREVIEW_COUNT, NEARBY_TITLE_KEYS, nearbySeenLabel } from '#/games/platform/nearbyPlayers'
import { useHubList } from '#/games/platform/sampleGames'
import type { Person } from '#/people/person'
import { ToyArt } from '#/rewards/ToyArt'
import { showGoldLimit } from '#/rewards/wallet/showGoldLimit'
import { useWalletStore } from '#/rewards/walletStore'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { NearbySkeleton } from './HubBones'

/** Starts a game against any available opponent, or against a person nearby. */
export function PlayNow() {
  const { around } = useFlavor()
  return (
    <>
      <QuickPlay />
      {around && <NearbyPlayers />}
    </>
  )
}

function QuickPlay() {
  const t = useT()
  return (
    <section className="hub-banner mt-3">
      <ToyArt src="/toys/ludo.webp" size={104} fallback={null} className="-ms-2 -mt-7 -mb-1" />
      <span className="min-w-0 flex-1">
        <h2 className="h2">{t('game.quick')}</h2>
        <span className="tiny block text-balance opacity-90">{t('game.quick.sub')}</span>
      </span>
      <PlainButton
        className="h3 min-h-11 shrink-0 rounded-[15px] bg-white px-5 text-[#4f2bd6] transition-transform active:scale-95"
        feel="medium"
        onClick={() => openHubSheet({ kind: 'games', reason: 'pick' })}
      >
        {t('game.quick.cta')}
      </PlainButton>
    </section>
  )
}

const showGoldOffer = () => showGoldLimit('players')

/** Everyone sees the first few people. Seeing all of them and playing with one is for gold members, and a single button says so. */
function NearbyPlayers() {
  const t = useT()
  const num = useNum()
  const gold = useWalletStore((wallet) => wallet.gold)
  const { nearbyScope, nearbyLost } = useGamesHub()
  const nearby = useHubList('nearby')
  const people = nearby ?? []
  const loading = !nearbyLost && nearby === null
  // Nobody is there, or it isn't known whether there is anyone.
  if (!loading && !people.length) return null
  const shown = gold ? people : people.slice(0, NEARBY_PREVIEW_COUNT)
  const hidden = people.length - shown.length
  return (
    <section>
      <SectionHeader
        title={t(NEARBY_TITLE_KEYS[nearbyScope])}
        onAll={gold && !loading ? () => openHubSheet({ kind: 'nearby' }) : undefined}
      />
      <Scroller fade={false} className="-mx-4 scrollbar-none flex gap-2.5 px-4">
        {loading ? (
          <NearbySkeleton />
        ) : (
          shown.map((person) => (
            <NearbyPlayer
              key={person.id}
              person={person}
              onOpen={gold ? () => openHubSheet({ kind: 'invite', who: person }) : showGoldOffer}
            />
          ))
        )}
      </Scroller>
      {!loading && hidden > 0 && (
        <Button size="sm" block className="mt-2" icon={<Crown size={16} className="text-gold" />} onClick={showGoldOffer}>
          {t('game.nearby.gold')} <bdi dir="ltr">+{num(hidden)}</bdi>
        </Button>
      )}
    </section>
  )
}

function NearbyPlayer({ person, onOpen }: { person: Person; onOpen: () => unknown }) {
  const locale = useLocale()
  const distance = useShortDistanceText()
  return (
    <PlainButton
      className="flex w-text-19 shrink-0 flex-col items-center transition-transform active:scale-95"
      feel="select"
      onClick={onOpen}
    >
      <PersonAvatar person={person} size={50} presence />
      <PersonName person={person} className="tiny mt-1.5 font-bold" />
      <span className="tiny -mx-1 self-stretch truncate text-center text-ink-muted">
        {person.km == null ? nearbySeenLabel(person.lastSeenMin, person.online, locale) : distance(person.km)}
      </span>
    </PlainButton>
  )
}
