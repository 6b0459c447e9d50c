import { useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { joinTable, watchTable } from '#/games/platform/hub/hubRoutes'
import { openHubSheet, pickGame } from '#/games/platform/hub/hubSheet'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { MoreLink } from '#/games/platform/hub/MoreLink'
import { NoTables } from '#/games/platform/hub/NoTables'
import { RoomsList } from '#/games/platform/hub/RoomsList'
import { useOneAtATime } from '#/games/platform/hub/useOneAtATime'
import { useHubList } from '#/games/platform/sampleGames'
import { firstTables, type GameRoom } from '#/games/platform/tables'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { RoomsSkeleton } from './HubBones'
import { useTables } from './useTables'

/** Tables that the user can join or watch. */
export function OpenTables() {
  const t = useT()
  const navigate = useNavigate()
  const unknown = useHubList('rooms') === null
  const loading = useGamesHub(({ failed }) => !failed) && unknown
  const tables = useTables()
  const [before, setBefore] = useState<readonly GameRoom[]>([])
  const shown = firstTables(tables, before)
  if (String(shown.map(({ id }) => id)) !== String(before.map(({ id }) => id))) setBefore(shown)
  const [joining, runAction] = useOneAtATime<string>()
  const openAllTables = () => openHubSheet({ kind: 'tables' })
  // It isn't known whether there are any.
  if (unknown && !loading) return null
  return (
    <section>
      <SectionHeader title={t('game.rooms')} onAll={!loading && shown.length ? openAllTables : undefined} />
      {loading ? (
        <RoomsSkeleton />
      ) : shown.length ? (
        <>
          <RoomsList
            rooms={shown}
            joining={joining}
            onJoin={(room) => runAction(room.id, () => joinTable(room, navigate))}
            onWatch={(room) => watchTable(room, navigate)}
            onPerson={({ id }) => navigate(`/u/${id}`)}
          />
          <MoreLink hidden={tables.length - shown.length} onAll={openAllTables} />
        </>
      ) : (
        <NoTables onOpen={pickGame} />
      )}
    </section>
  )
}
