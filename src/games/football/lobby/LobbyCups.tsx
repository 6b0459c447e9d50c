/*
 * Lists the football cups that are not yet done in a carousel, from which a cup can be opened on
 * its own page or played. The cups come from combining the server time with the competitions
 * store, and a sync is requested when the list mounts. Missing lists and an empty list lead to two
 * different screens.
 */
import { syncCups } from '#/competitions/competitionApi'
import { useCompetitions, useMissingLists } from '#/competitions/competitionsStore'
import { allCups } from '#/competitions/cups/cupSchedule'
import { CupCarousel } from '#/competitions/widgets/CupCarousel'
import { CupsUnavailable } from '#/competitions/widgets/CupsUnavailable'
import { useServerNow } from '#/core/clock/useNow'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { cupStatus } from '#/core/rules/cups'
import { useHasSession } from '#/core/session/tokens'
import { ToyArt } from '#/rewards/ToyArt'
import { TOY_ART } from '#/rewards/toys'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { useNavigate } from '#/ui/navigation/useNavigate'

/** The football cups, until their results are judged. */
export function LobbyCups({ onPlay }: { onPlay: (cup: string) => void }) {
  const t = useT()
  const navigate = useNavigate()
  // One reading of the server time builds the schedule, filters it and feeds the carousel, so the
  // three agree on which cups are running.
  const now = useServerNow(true)
  const cups = allCups(
    now,
    useCompetitions((all) => all.cups),
  ).filter((cup) => cup.game === 'football' && cupStatus(cup, now) !== 'done')
  // Picks the sentence of the empty screen: with a session it says there are no cups, without one
  // it speaks of the account.
  const hasAccount = useHasSession()
  const isMissing = useMissingLists()
  useLoad(syncCups, [])
  // Must come before the check for an empty list, or a list that is missing would be shown as if
  // there were no cups. Both returns stand below the hooks, which React needs to run in the same
  // order on each render.
  if (isMissing.cups) return <CupsUnavailable />
  if (!cups.length)
    return (
      <EmptyState
        drawing={<ToyArt src={TOY_ART.trophy} size={132} fallback={null} />}
        title={t(hasAccount ? 'football.lobby.cups.none' : 'football.lobby.cups.account')}
      />
    )
  // The id is encoded because it becomes one segment of a path; a slash in it would otherwise
  // split the route. Playing passes the plain id to the caller.
  return (
    <CupCarousel cups={cups} now={now} onOpen={({ id }) => navigate(`/cup/${encodeURIComponent(id)}`)} onPlay={({ id }) => onPlay(id)} />
  )
}
