import { useEffect } from 'react'
import { useNavigate } from 'react-router'
import { syncCups } from '#/competitions/competitionApi'
import { useCompetitions } from '#/competitions/competitionsStore'
import { upcomingCups } from '#/competitions/cups/cupSchedule'
import { CupCarousel } from '#/competitions/widgets/CupCarousel'
import { useServerNow } from '#/core/net/useNow'
import { useT } from '#/ui/i18n/hooks'
import { EmptyState } from '#/ui/kit/EmptyState'

/** The cups in which football is played. */
export function LobbyCups({ onPlay }: { onPlay: (cup: string) => void }) {
  const t = useT()
  const navigate = useNavigate()
  const now = useServerNow(true)
  const known = useCompetitions(({ cups }) => cups)
  const cups = upcomingCups(now, known).filter(({ game }) => game === 'football')
  useEffect(() => void syncCups(), [])
  if (!cups.length)
    return <EmptyState drawing={<img src="/toys/trophy.webp" alt="" width={120} height={120} />} title={t('football.lobby.cups.none')} />
  return (
    <CupCarousel cups={cups} now={now} onOpen={({ id }) => navigate(`/cup/${encodeURIComponent(id)}`)} onPlay={({ id }) => onPlay(id)} />
  )
}
