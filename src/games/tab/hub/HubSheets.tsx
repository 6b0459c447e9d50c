import { useFlavor } from '#/core/access/flavor'
import { useServerNow } from '#/core/clock/useNow'
import { GamePickerSheet } from '#/games/platform/hub/GamePickerSheet'
import { GameSettingsSheet } from '#/games/platform/hub/GameSettingsSheet'
import { joinTable, playMatch, startGame, watchTable } from '#/games/platform/hub/hubRoutes'
import { closeHubSheet, type HubSheet, openHubSheet, pickGame, useHubSheet } from '#/games/platform/hub/hubSheet'
import { IncomingInviteSheet } from '#/games/platform/rooms/IncomingInviteSheet'
import { InviteToGameSheet } from '#/games/platform/rooms/InviteToGameSheet'
import { RoomInviteSheet } from '#/games/platform/rooms/RoomInviteSheet'
import { LevelSheet } from '#/games/tab/level/LevelSheet'
import type { Person } from '#/people/person'
import { levelOf, useProgressStore } from '#/rewards/level/progressStore'
import { useCloseOnLeave } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { ActiveMatchesSheet } from './ActiveMatchesSheet'
import { GameHistorySheet } from './GameHistorySheet'
import { HubNotice } from './HubNotice'
import { NearbySheet } from './NearbySheet'
import { RoomsSheet } from './RoomsSheet'

/** Closes the sheet before the selected action runs. */
const closeSheetThen =
  <Args extends unknown[]>(action: (...args: Args) => unknown) =>
  (...args: Args) => {
    closeHubSheet()
    return action(...args)
  }

/** All sheets of the games tab. Selecting something in a sheet closes it. */
export function HubSheets() {
  const navigate = useNavigate()
  const { around } = useFlavor()
  const shown = useHubSheet(({ sheet }) => sheet)
  const now = useServerNow(shown?.kind === 'matches')
  const sheetOfKind = <Kind extends HubSheet['kind']>(kind: Kind) =>
    shown?.kind === kind ? (shown as Extract<HubSheet, { kind: Kind }>) : null
  const games = sheetOfKind('games')
  const offer = sheetOfKind('offer')
  const close = closeHubSheet
  useCloseOnLeave(shown !== null, close)
  const start = closeSheetThen((game: string, opponent?: Person) => startGame(game, navigate, opponent))
  const toPerson = closeSheetThen(({ id }: { id: number }) => navigate(`/u/${id}`))
  return (
    <>
      <GameSettingsSheet open={sheetOfKind('settings') !== null} onClose={close} />
      <GameHistorySheet open={sheetOfKind('history') !== null} onClose={close} onPlay={pickGame} onPerson={toPerson} />
      <GamePickerSheet
        open={games !== null}
        reason={games?.reason}
        guest={games?.who}
        onClose={close}
        onOpen={(game) => start(game, games?.who)}
      />
      <ActiveMatchesSheet
        open={sheetOfKind('matches') !== null}
        now={now}
        onClose={close}
        onPlay={closeSheetThen((match) => playMatch(match, navigate))}
      />
      <RoomsSheet
        open={sheetOfKind('tables') !== null}
        onClose={close}
        onJoin={closeSheetThen((room) => joinTable(room, navigate))}
        onWatch={closeSheetThen((room) => watchTable(room, navigate))}
        onPerson={toPerson}
      />
      {around && (
        <NearbySheet open={sheetOfKind('nearby') !== null} onClose={close} onPlay={(who) => openHubSheet({ kind: 'invite', who })} />
      )}
      <InviteToGameSheet who={sheetOfKind('invite')?.who ?? null} onClose={close} />
      <IncomingInviteSheet offer={offer} onClose={close} onAccept={start} />
      <RoomInviteSheet
        room={sheetOfKind('table')?.room ?? null}
        onClose={close}
        onJoin={closeSheetThen(() => {
          const room = sheetOfKind('table')?.room
          if (room) void joinTable({ id: String(room.id), game: room.game, mine: false }, navigate)
        })}
      />
      <LevelSheet
        open={sheetOfKind('level') !== null}
        hail={sheetOfKind('level')?.up}
        onClose={closeLevelSheet}
        onPlay={() => {
          closeLevelSheet()
          pickGame()
        }}
        onMissions={() => {
          closeLevelSheet()
          navigate('/missions')
        }}
      />
      <HubNotice sheet={sheetOfKind('trouble')} onClose={close} />
    </>
  )
}

function closeLevelSheet(): void {
  const { xp, markLevelSeen } = useProgressStore.getState()
  markLevelSeen(levelOf(xp).level)
  closeHubSheet()
}
