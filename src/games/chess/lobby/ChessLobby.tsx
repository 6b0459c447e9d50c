/*
 * Composes the chess lobby from the platform's shared lobby, which learns about chess through
 * SETUP, and from chess's own picker, running games and bot card. The time control lives in the
 * chess store. Choosing one changes the store first and then the running search, while an effect
 * saves it to the server as soon as no open table depends on the old one. The notice about a
 * locked bot level is local state, apart from the notice of the shared lobby.
 */
import { Hash, Search, Users } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { builtKey } from '#/core/i18n/translate'
import { useLoad } from '#/core/net/reading/useLoad'
import { useHasSession } from '#/core/session/tokens'
import { MINUTE } from '#/lib/time'
import { Button } from '#/ui/kit/buttons/Button'
import { Screen } from '#/ui/kit/screens/Screen'
import { refreshGamesHub } from '../../platform/hub/refreshHub'
import { useLobbyDock } from '../../platform/lobby/LobbyDock'
import { LobbySheets } from '../../platform/lobby/LobbySheets'
import type { LobbySetup } from '../../platform/lobby/lobby'
import { useLobby } from '../../platform/lobby/useLobby'
import { useWaitedMatches } from '../../platform/lobby/waitedMatches'
import { joinChessQueue, parseChessBoard, saveChessTc } from '../online/chessApi'
import { CHESS_TC_IDS, type ChessTimeControl, useChessStore } from '../table/chessSettingsStore'
import { BotCard } from './BotCard'
import { LobbyHero } from './LobbyHero'
import { RunningChessGames } from './RunningChessGames'
import { TimeControlPicker, tcName } from './TimeControlPicker'
import './lobby.css'

const SETUP: LobbySetup = {
  game: 'chess',
  toy: '/game/chess/king.webp',
  // Reads the store when it is called, because SETUP is made once: a value taken at that time
  // would miss later choices.
  requestMatch: () => joinChessQueue(useChessStore.getState().tc),
  saveMatchKind: () => saveChessTc(useChessStore.getState().tc),
  // A match with the daily time control isn't wanted here, while a bullet one is.
  isWanted: ({ board }) => parseChessBoard(board).tc !== 'daily',
  longestMs: 3 * MINUTE,
}

/** Whether a friend may still join a chess table of the user. After a restart, the tables aren't loaded yet, but their kinds are known. */
function hasOpenTable({ kinds, tables }: ReturnType<typeof useWaitedMatches.getState>): boolean {
  // The end of a table is compared with the server's clock, so a wrong clock on the device doesn't
  // matter. Kinds that aren't chess time controls are passed over, so a table of another game
  // doesn't hold up saving.
  return Object.entries(kinds).some(([id, kind]) => CHESS_TC_IDS.some((tc) => tc === kind) && (tables[Number(id)] ?? 0) > serverNow())
}

/** Where the user finds an opponent: anyone, a friend, or the computer. */
export function ChessLobby() {
  const t = useT()
  const num = useNum()
  const lobby = useLobby(SETUP)
  const tc = useChessStore((chess) => chess.tc)
  const signedIn = useHasSession()
  // The highest open bot level, shown after a tap on a locked one; null hides the notice.
  const [locked, setLocked] = useState<number | null>(null)
  const isSaved = useChessStore((chess) => chess.isTcSaved)
  // Either sign is enough: the table mode while there is no table yet, or a table that exists in
  // another mode.
  const isWaiting = useStore(lobby.store, ({ mode, table }) => mode === 'table' || table !== null)
  // A friend who joins an open table would get the new time control, so it is saved once the table has closed.
  const isDue = useWaitedMatches((waited) => !hasOpenTable(waited)) && !isWaiting && !isSaved && signedIn
  const isDaily = tc === 'daily'
  useLoad(signedIn && refreshGamesHub, [])
  useEffect(() => {
    // If the user changes the time control while saving is held back, only the latest one is sent
    // when isDue turns true.
    if (isDue) void saveChessTc(tc)
  }, [isDue, tc])

  function chooseTimeControl(chosen: ChessTimeControl): void {
    haptic('select')
    setLocked(null)
    lobby.showNotice(null)
    // Must come before the search restarts, because requestMatch reads the time control from the
    // store.
    useChessStore.getState().setTc(chosen)
    // Daily games are for friends.
    if (chosen === 'daily') lobby.stopSearch()
    lobby.restartSearch()
  }
  return (
    <Screen title={t('chess.title')} hint={t('chess.sub')} footer={useLobbyDock(lobby)}>
      <LobbyHero />
      <section className="grid gap-3">
        <TimeControlPicker value={tc} onChange={chooseTimeControl} />
        {isDaily ? (
          <p className="small px-1 text-pretty text-ink-muted">{t('chess.daily.hint')}</p>
        ) : (
          <Button variant="primary" size="lg" block icon={<Search size={19} />} onClick={lobby.search}>
            {t('chess.find')}
          </Button>
        )}
        <div className="flex gap-2.5">
          <Button
            variant={isDaily ? 'primary' : 'secondary'}
            size="lg"
            className="h3 min-w-0 flex-1 px-2"
            icon={<Users size={18} />}
            onClick={() => void lobby.openTable()}
          >
            {t('chess.friend')}
          </Button>
          <Button size="lg" className="h3 min-w-0 flex-1 px-2" icon={<Hash size={18} />} onClick={lobby.enterCode}>
            {t('chess.code')}
          </Button>
        </div>
        {locked !== null && (
          <p role="alert" className="small text-center font-medium text-danger">
            {t('chess.bot.locked', { n: num(locked) })}
          </p>
        )}
      </section>
      <RunningChessGames />
      <BotCard
        onLocked={(highest) => {
          // Clears the lobby's own notice, so that it doesn't stand beside the one about the
          // level.
          lobby.showNotice(null)
          setLocked(highest)
        }}
      />
      <LobbySheets lobby={lobby} hint={t(tcName(tc))} kindOf={(saved) => t(builtKey(`chess.tc.${saved}`))} />
    </Screen>
  )
}
