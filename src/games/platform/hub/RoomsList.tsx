import { Eye, Plus } from 'lucide-react'
import type { ReactNode } from 'react'
import { useFaceOf } from '#/account/ownIdentity'
import { useTickUntil } from '#/core/clock/useNow'
import { useNum, useT } from '#/core/i18n/hooks'
import { DAY, MINUTE } from '#/lib/time'
import type { Person } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { Button } from '#/ui/kit/buttons/Button'
import { Chip } from '#/ui/kit/buttons/Chip'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { LevelBadge } from '#/ui/kit/pictures/LevelBadge'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { seatsFor } from '../gameCatalogue'
import { gameOf } from '../games'
import { freeSeats, type GameRoom, isRoomFull } from '../tables'
import { GameArt } from './GameArt'

interface RoomsListProps {
  rooms: readonly GameRoom[]
  /** The id of the table that the user is joining. */
  joining?: string | null
  onJoin: (room: GameRoom) => unknown
  onWatch: (room: GameRoom) => unknown
  onPerson: (person: Person) => unknown
}

/** Tables with their players. The user can join an open one, and watch a running match. */
export const RoomsList = ({ rooms, joining = null, ...on }: RoomsListProps) => (
  <div className="grid grid-cols-1 gap-3">
    {rooms.map((room) => (
      <RoomCard key={room.id} room={room} joining={joining === room.id} {...on} />
    ))}
  </div>
)

interface RoomCardProps extends Omit<RoomsListProps, 'rooms' | 'joining'> {
  room: GameRoom
  joining: boolean
}

function RoomCard({ room, joining, onJoin, onWatch, onPerson }: RoomCardProps) {
  const t = useT()
  const num = useNum()
  const full = room.playing ?? isRoomFull(room)
  const free = full ? 0 : freeSeats(room)
  return (
    <Card data-row={`table-${room.id}`} className="kv-focusable p-3">
      <header className="flex min-h-9 flex-wrap items-center gap-2">
        <GameArt game={room.game} size="sm" className="size-7 rounded-lg" />
        <h3 className="h3 min-w-[3lh] flex-1 truncate">{t(gameOf(room.game)?.name ?? 'game.one')}</h3>
        {full ? (
          <>
            <Playing startedAt={room.live?.startedAt ?? null} />
            <Button variant="tonal" size="sm" icon={<Eye aria-hidden="true" size={16} />} onClick={() => onWatch(room)}>
              {t('game.watch')}
            </Button>
          </>
        ) : room.mine ? (
          <Chip active onClick={() => onJoin(room)}>
            {t('game.rooms.mine')}
          </Chip>
        ) : (
          <span className="small text-ink-muted">
            <bdi dir="ltr" className="tabular-nums">
              {num(room.players.length)}/{num(seatsFor(room.game))}
            </bdi>{' '}
            {t('game.seats')}
          </span>
        )}
      </header>
      <div className="mt-3 flex justify-around gap-1">
        {room.players.map((person) => (
          <Seated key={person.id} person={person} onPerson={onPerson}>
            {room.live?.home[person.id] !== undefined && <PawnsHome home={room.live.home[person.id]!} of={room.live.pawns} />}
          </Seated>
        ))}
        {Array.from({ length: free }, (_, k) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: empty seats are alike
          <FreeSeat key={k} busy={joining && k === 0} onJoin={room.mine ? undefined : () => onJoin(room)} />
        ))}
      </div>
    </Card>
  )
}

/** How long the match has been running, in minutes. */
function Playing({ startedAt }: { startedAt: number | null }) {
  const t = useT()
  const num = useNum()
  const now = useTickUntil(startedAt && startedAt + DAY, true)
  const minutes = startedAt && Math.max(0, Math.floor((now - startedAt) / MINUTE))
  return (
    <span className="small text-ink-muted">
      {minutes === null ? t('game.rooms.playing') : minutes ? t('game.rooms.minute', { n: num(minutes) }) : t('game.rooms.fresh')}
    </span>
  )
}

const SEAT = 'flex min-w-0 max-w-36 flex-1 flex-col items-center gap-1.5'

function Seated({ person, onPerson, children }: { person: Person; onPerson: (person: Person) => unknown; children: ReactNode }) {
  const { src, fallback } = useFaceOf()(person)
  return (
    <PlainButton className={SEAT} feel="select" onClick={() => onPerson(person)}>
      <span className="relative">
        <PersonAvatar person={{ ...person, photo: src, photos: [], fallback }} size={48} presence />
        {person.level !== undefined && <LevelBadge level={person.level} size={26} className="-end-1.5 -top-1.5 absolute" />}
      </span>
      <PersonName person={person.username ? { ...person, name: `@${person.username}` } : person} className="tiny text-ink-muted" />
      {children}
    </PlainButton>
  )
}

const PawnsHome = ({ home, of }: { home: number; of: number }) => (
  <span aria-hidden="true" className="flex gap-1">
    {Array.from({ length: of }, (_, k) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: dots are alike
      <i key={k} className={cn('size-1.5 rounded-full', k < home ? 'bg-brand' : 'bg-line-strong')} />
    ))}
  </span>
)

/** At the user's own table, a free seat is for others, so it isn't a button. */
function FreeSeat({ busy, onJoin }: { busy: boolean; onJoin?: () => unknown }) {
  const t = useT()
  const circle = (
    <>
      <span className="grid size-12 place-items-center rounded-full border-2 border-brand/45 border-dashed text-brand">
        {busy ? <Spinner size={18} /> : onJoin && <Plus aria-hidden="true" size={20} />}
      </span>
      <span className={cn('tiny truncate', onJoin ? 'font-medium text-brand' : 'text-ink-faint')}>
        {t(onJoin ? 'game.rooms.free' : 'game.rooms.empty')}
      </span>
    </>
  )
  if (!onJoin) return <span className={SEAT}>{circle}</span>
  return (
    <PlainButton aria-label={t('game.join')} className={cn(SEAT, 'transition-transform active:scale-95')} feel="medium" onClick={onJoin}>
      {circle}
    </PlainButton>
  )
}
