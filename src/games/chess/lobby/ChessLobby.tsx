import { Hash, Search, Users } from 'lucide-react'
import { useState } from 'react'
import { useBackClose } from '#/core/device/backStack'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { Screen } from '#/ui/kit/Screen'
import { BotCard } from './BotCard'
import { FriendRoomSheet } from './FriendRoomSheet'
import { LobbyHero } from './LobbyHero'
import { RoomCodeSheet } from './RoomCodeSheet'
import { RunningChessGames } from './RunningChessGames'
import { SearchBar } from './SearchBar'
import { TimeControlPicker } from './TimeControlPicker'
import { useChessLobby } from './useChessLobby'
import './lobby.css'

/** From here one finds somebody to play chess with: anyone, a friend, or the computer. */
export function ChessLobby() {
  const t = useT()
  const num = useNum()
  const lobby = useChessLobby()
  const { doing, tc } = lobby
  const [codeOpen, setCodeOpen] = useState(false)
  const [locked, setLocked] = useState<number | null>(null)
  const searching = doing.mode === 'queue'
  const isDaily = tc === 'daily'
  useBackClose(searching, lobby.cancelChessSearch)

  const trouble = lobby.message ? t(lobby.message) : locked !== null && t('chess.bot.locked', { n: num(locked) })
  return (
    <Screen
      header={
        <>
          <h1 className="h2 truncate leading-6">{t('chess.title')}</h1>
          <p className="tiny truncate text-ink-muted">{t('chess.sub')}</p>
        </>
      }
      footer={searching && <SearchBar since={doing.since} tc={tc} onCancel={lobby.cancelChessSearch} />}
    >
      <LobbyHero />
      <section className="grid gap-3">
        <TimeControlPicker
          value={tc}
          onChange={(chosen) => {
            setLocked(null)
            lobby.chooseTimeControl(chosen)
          }}
        />
        {isDaily ? (
          <p className="small px-1 text-pretty text-ink-muted">{t('chess.daily.hint')}</p>
        ) : (
          <Button variant="primary" size="lg" block loading={searching} icon={<Search size={19} />} onClick={lobby.startChessSearch}>
            {t('chess.find')}
          </Button>
        )}
        <div className="flex gap-2.5">
          <Button
            variant={isDaily ? 'primary' : 'secondary'}
            size="lg"
            className="h3 min-w-0 flex-1 px-2"
            icon={<Users size={18} />}
            onClick={() => void lobby.openFriendRoom()}
          >
            {t('chess.friend')}
          </Button>
          <Button
            size="lg"
            className="h3 min-w-0 flex-1 px-2"
            icon={<Hash size={18} />}
            onClick={() => {
              haptic('select')
              setCodeOpen(true)
            }}
          >
            {t('chess.code')}
          </Button>
        </div>
        {trouble && (
          <p role="alert" className="small text-center font-medium text-danger">
            {trouble}
          </p>
        )}
      </section>
      <RunningChessGames />
      <BotCard
        onLocked={(highest) => {
          lobby.setMessage(null)
          setLocked(highest)
        }}
      />
      <FriendRoomSheet
        open={doing.mode === 'room'}
        code={doing.mode === 'room' ? doing.code : ''}
        tc={tc}
        onClose={lobby.closeFriendRoom}
      />
      <RoomCodeSheet open={codeOpen} onClose={() => setCodeOpen(false)} onJoin={lobby.joinByCode} />
    </Screen>
  )
}
