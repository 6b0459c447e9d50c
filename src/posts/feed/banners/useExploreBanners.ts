import { useFlavor } from '#/core/access/flavor'
import { useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { useHasSession } from '#/core/session/tokens'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { refreshNearbyPlayers, refreshRooms } from '#/games/platform/hub/refreshHub'
import { useHubList } from '#/games/platform/sampleGames'
import { type GameRoom, isRoomFull } from '#/games/platform/tables'
import { usePeopleList, usePeopleListsStore } from '#/people/peopleListsStore'
import type { Person } from '#/people/person'
import { useWalletStore } from '#/rewards/walletStore'

const BANNER_FACES = 3
/** The games of the tables that the ludo banner leads to. */
export const BANNER_GAMES = ['monch2', 'monch'] as const

export interface ExploreBanner {
  key: 'gold' | 'ludo'
  /** Where a tap leads. */
  run: 'views' | 'ludo'
  tone: 'gold' | 'diamond'
  /** The current activity: the number of views, or of open tables. */
  now: { text: string; kind: 'seen' | 'people' } | null
  title: string
  sub: string
  cta: string
  faces: readonly Person[]
}
export type BannerRun = ExploreBanner['run']

/** Banners for other parts of the app: the user's visitors for gold members, and the ludo tables for everybody. */
export function useExploreBanners(active: boolean): ExploreBanner[] {
  const t = useT()
  const num = useNum()
  const signedIn = useHasSession()
  const gold = useWalletStore((wallet) => wallet.gold)
  const { people, total } = usePeopleList('views')
  const rooms = useHubList('rooms') ?? []
  const nearby = useHubList('nearby') ?? []

  const { around } = useFlavor()

  const isLive = active && signedIn
  useLoad(isLive && (() => usePeopleListsStore.getState().load('views')), [])
  useLoad(isLive && around && (() => !!useGamesHub.getState().nearby || refreshNearbyPlayers()), [])
  // No event says that a table has expired.
  useLoad(isLive && refreshRooms, [], { refreshes: true })

  const seen = total ?? 0
  const isOfLudo = ({ game }: GameRoom) => BANNER_GAMES.some((id) => id === game)
  const open = rooms.filter((room) => isOfLudo(room) && !room.mine && !room.playing && !isRoomFull(room)).length
  const visitors: ExploreBanner = {
    key: 'gold',
    run: 'views',
    tone: 'gold',
    now: seen > 0 ? { text: t('explore.banner.now.people', { n: num(seen) }), kind: 'seen' } : null,
    title: t('explore.banner.gold.mine'),
    sub: t(seen > 0 ? 'explore.banner.gold.mine.sub' : 'explore.banner.gold.sub'),
    cta: t('explore.banner.gold.mine.cta'),
    faces: people.slice(0, BANNER_FACES),
  }
  const ludo: ExploreBanner = {
    key: 'ludo',
    run: 'ludo',
    tone: 'diamond',
    now: open > 0 ? { text: t('explore.banner.ludo.open', { n: num(open) }), kind: 'people' } : null,
    title: t('explore.banner.ludo'),
    sub: t('explore.banner.ludo.sub'),
    cta: t('explore.banner.ludo.cta'),
    faces: nearby.slice(0, BANNER_FACES),
  }
  // Without Around, no page lists the visitors.
  return gold && around ? [visitors, ludo] : [ludo]
}
