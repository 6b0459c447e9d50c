import { useState } from 'react'
import { GAME_CATALOGUE } from '#/games/platform/gameCatalogue'
import { ActiveMatchesList } from '#/games/platform/hub/ActiveMatchesList'
import { GameArt } from '#/games/platform/hub/GameArt'
import { GamePickerSheet } from '#/games/platform/hub/GamePickerSheet'
import { RoomsList } from '#/games/platform/hub/RoomsList'
import type { RoomWire } from '#/games/platform/hub/rooms'
import { OpponentReel } from '#/games/platform/match/OpponentReel'
import { GameInvitesList } from '#/games/platform/rooms/GameInvitesList'
import { IncomingInviteSheet } from '#/games/platform/rooms/IncomingInviteSheet'
import { InviteToGameSheet } from '#/games/platform/rooms/InviteToGameSheet'
import { RoomInviteSheet } from '#/games/platform/rooms/RoomInviteSheet'
import { sampleGames } from '#/games/platform/sampleGames'
import { ActiveMatchesSheet } from '#/games/tab/hub/ActiveMatchesSheet'
import { NearbySheet } from '#/games/tab/hub/NearbySheet'
import { RoomsSheet } from '#/games/tab/hub/RoomsSheet'
import { useBotPeople } from '#/people/loadSamplePeople'
import type { ApiUser, Person } from '#/people/person'
import { Button } from '#/ui/kit/buttons/Button'
import { Example, Row } from './Example'

const noop = () => {}
const began = Date.now()
const asked = new URLSearchParams(location.search).get('open')

const SHEETS = ['invite', 'incoming', 'room', 'picker', 'matches', 'tables', 'nearby'] as const

export default function Games() {
  const people = useBotPeople(true)
  return people.length ? <Pieces people={people} /> : null
}

function Pieces({ people }: { people: readonly Person[] }) {
  const [open, setOpen] = useState<string | null>(asked)
  const [searching, setSearching] = useState(true)
  const { active, rooms } = sampleGames(people, began)
  const closeSheet = () => setOpen(null)
  const guest = people[3]!
  const user = { id: guest.id, name: guest.name, photos: guest.photos.map((url) => ({ url })), online: true } as ApiUser
  const room: RoomWire = {
    id: 1,
    game: 'football',
    code: '482913',
    host_id: user.id,
    state: 'open',
    private: true,
    match_id: null,
    expires_at: began + 600_000,
    players: [{ user }],
  }
  return (
    <>
      <Example title="InviteToGameSheet, IncomingInviteSheet, RoomInviteSheet, GamePickerSheet, …">
        <Row>
          {SHEETS.map((name) => (
            <Button key={name} size="sm" onClick={() => setOpen(name)}>
              {name}
            </Button>
          ))}
        </Row>
      </Example>
      <Example title="OpponentReel">
        <Row>
          <OpponentReel opponent={people[0]!} seed={7} spinMs={2100} waiting={searching} />
          <Button size="sm" onClick={() => setSearching(!searching)}>
            {searching ? 'found' : 'search'}
          </Button>
        </Row>
      </Example>
      <Example title="GameInvitesList">
        <GameInvitesList
          invites={[
            { id: 1, game: 'chess', from: user },
            { id: 2, game: 'monch' },
          ]}
          onAccept={noop}
          onDecline={noop}
        />
      </Example>
      <Example title="ActiveMatchesList">
        <ActiveMatchesList
          matches={active.map((match, k) => ({ ...match, myTurn: k !== 3 }))}
          hidden={3}
          now={began}
          onOpen={noop}
          onAll={noop}
        />
      </Example>
      <Example title="RoomsList">
        <RoomsList rooms={rooms.map((room, k) => ({ ...room, mine: k === 3 }))} onJoin={noop} onWatch={noop} onPerson={noop} />
      </Example>
      <Example title="GameArt" note="large, small, and of a game that isn’t known">
        <div className="grid grid-cols-3 gap-3">
          {GAME_CATALOGUE.map(({ id }) => (
            <GameArt key={id} game={id} />
          ))}
          <GameArt game="chess" size="sm" />
          <GameArt game="hokm" size="sm" />
          <GameArt game="hokm" />
        </div>
      </Example>
      <InviteToGameSheet who={open === 'invite' ? guest : null} onClose={closeSheet} />
      <IncomingInviteSheet offer={open === 'incoming' ? { who: guest, game: 'monch' } : null} onClose={closeSheet} onAccept={closeSheet} />
      <RoomInviteSheet room={open === 'room' ? room : null} onJoin={closeSheet} onClose={closeSheet} />
      <GamePickerSheet open={open === 'picker'} reason="invite" guest={guest} onClose={closeSheet} onOpen={closeSheet} />
      <ActiveMatchesSheet open={open === 'matches'} now={began} onClose={closeSheet} onPlay={closeSheet} />
      <RoomsSheet open={open === 'tables'} onClose={closeSheet} onJoin={closeSheet} onWatch={closeSheet} onPerson={closeSheet} />
      <NearbySheet open={open === 'nearby'} onClose={closeSheet} onPlay={closeSheet} />
    </>
  )
}
