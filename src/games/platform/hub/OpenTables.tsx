import { Users } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { useTokenStore } from '#/core/net/tokens'
import { useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { Card } from '#/ui/kit/Card'
import { IconTile } from '#/ui/kit/IconTile'
import { SectionHeader } from '#/ui/kit/SectionHeader'
import { firstTables, type GameRoom } from '../tables'
import { RoomsSkeleton } from './HubBones'
import { joinTable, watchTable } from './hubRoutes'
import { openHubSheet, pickGame } from './hubSheet'
import { useGamesHub } from './hubStore'
import { MoreLink } from './MoreLink'
import { RoomsList } from './RoomsList'
import { useOneAtATime } from './useOneAtATime'
import { useTables } from './useTables'

/** Tables where one may sit down or watch. */
export function OpenTables() {
  const t = useT()
  const navigate = useNavigate()
  const signedIn = useTokenStore(({ has }) => has)
  const unknown = useGamesHub(({ rooms }) => rooms === null) && signedIn
  const loading = useGamesHub(({ failed }) => !failed) && unknown
  const tables = useTables()
  const [before, setBefore] = useState<readonly GameRoom[]>([])
  const shown = firstTables(tables, before)
  if (String(shown.map(({ id }) => id)) !== String(before.map(({ id }) => id))) setBefore(shown)
  const [joining, run] = useOneAtATime<string>()
  const all = () => openHubSheet({ kind: 'tables' })
  // Nobody knows whether there are any.
  if (unknown && !loading) return null
  return (
    <section>
      <SectionHeader title={t('game.rooms')} onAll={!loading && shown.length ? all : undefined} />
      {loading ? (
        <RoomsSkeleton />
      ) : shown.length ? (
        <>
          <RoomsList
            rooms={shown}
            joining={joining}
            onJoin={(room) => run(room.id, () => joinTable(room, navigate))}
            onWatch={(room) => watchTable(room, navigate)}
            onPerson={({ id }) => navigate(`/u/${id}`)}
          />
          <MoreLink hidden={tables.length - shown.length} onAll={all} />
        </>
      ) : (
        <Card className="flex items-center gap-3 p-3">
          <IconTile>
            <Users size={20} />
          </IconTile>
          <p className="small min-w-0 flex-1 text-ink-muted">{t('game.rooms.none')}</p>
          <Button size="sm" onClick={pickGame}>
            {t('game.rooms.open')}
          </Button>
        </Card>
      )}
    </section>
  )
}
