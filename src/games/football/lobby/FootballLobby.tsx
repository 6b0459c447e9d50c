import { lazy, Suspense, useEffect, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { useStore } from 'zustand'
import { useBackClose } from '#/core/device/backStack'
import { useSanctionGuard } from '#/core/net/sanctionSheet'
import { serverNow } from '#/core/net/serverClock'
import { useTokenStore } from '#/core/net/tokens'
import { useServerNow } from '#/core/net/useServerNow'
import { useMyAvatar, useMyName, useMyUserId } from '#/people/ownIdentity'
import { toPersonCached } from '#/people/toPersonCached'
import { WalletBalances } from '#/rewards/WalletBalances'
import { useT } from '#/ui/i18n/hooks'
import { leaveTo, useCoverShell } from '#/ui/kit/navigation'
import { Screen } from '#/ui/kit/Screen'
import { Segmented } from '#/ui/kit/Segmented'
import { Spinner } from '#/ui/kit/Spinner'
import { matchPath } from '../../platform/gamePaths'
import { useGamesHub } from '../../platform/hub/hubStore'
import { GameHeaderCard } from '../../platform/reviews/GameHeaderCard'
import { RoomInviteSheet } from '../../platform/rooms/RoomInviteSheet'
import { stillRunning } from '../../platform/tables'
import { useFootballStore } from '../footballStore'
import { setFootballPreload } from '../match/footballCalls'
import { FootballVsOverlay } from './FootballVsOverlay'
import { FootballWarmup, needsWarmup } from './FootballWarmup'
import { FriendRoomTicketSheet } from './FriendRoomTicketSheet'
import { FriendTableSheet } from './FriendTableSheet'
import { createFootballLobby } from './footballLobby'
import { watchFriendTables } from './friendMatch'
import { LobbyPage } from './LobbyPage'
import { LOBBY_TABS, type LobbyTab, readLobbyAddress } from './lobbyAddress'
import { PlayDock } from './PlayDock'
import { PracticeOfferSheet } from './PracticeOfferSheet'
import { SearchSheet } from './SearchSheet'
import { SettingSheet } from './SettingSheet'
import { chooseSetting, readSettings, type Setting } from './settings'
import { TableCodeSheet } from './TableCodeSheet'

const KitShop = lazy(async () => ({ default: (await import('./KitShop')).KitShop }))
const LobbyCups = lazy(async () => ({ default: (await import('./LobbyCups')).LobbyCups }))
const RankingScreen = lazy(async () => ({ default: (await import('#/competitions/ranking/RankingScreen')).RankingScreen }))

/** From here one gets to a football match: against anyone, or with a friend. */
export function FootballLobby() {
  const { search, key } = useLocation()
  // Another address is another lobby.
  return <Lobby key={search} search={search} entry={key} />
}

function Lobby({ search, entry }: { search: string; entry: string }) {
  const t = useT()
  const navigate = useNavigate()
  const signedIn = useTokenStore(({ has }) => has)
  const [address] = useState(() => readLobbyAddress(search))
  const [lobby] = useState(() => createFootballLobby(address, entry, navigate))
  const { mode, folded, since, cutOff, roomId, ticket, cupId, found, drawn, asked, entering, codeError, notice } = useStore(lobby.store)
  const [warm, setWarm] = useState(needsWarmup)
  const [tab, setTab] = useState<LobbyTab>(address.shop ? 'shop' : 'lobby')
  const [setting, setSetting] = useState<Setting | null>(null)
  const [offer, setOffer] = useState(false)
  const searching = mode === 'queue'

  useCoverShell()
  useSanctionGuard('game', () => leaveTo(navigate, '/game'))
  useEffect(watchFriendTables, [])
  useEffect(() => {
    if (!signedIn) return
    void readSettings().catch(() => {})
    return lobby.open()
  }, [signedIn, lobby])

  // Sheets claim the back button by themselves.
  useBackClose(tab !== 'lobby', () => setTab('lobby'))
  useBackClose(searching && folded, lobby.stopSearch)
  useBackClose(found !== null, () => {})

  const ball = useFootballStore(({ kit }) => kit.ball)
  const me = { id: useMyUserId(), name: useMyName(), face: useMyAvatar() }
  const room = useGamesHub(({ roomsWire }) => (roomId === null ? undefined : roomsWire[roomId]))
  const held = useFootballStore(({ friendRoom }) => (friendRoom?.id === roomId ? friendRoom : null))
  const code = room?.code || held?.code || null
  const until = room?.expires_at || held?.until || null
  const now = useServerNow(mode === 'room' && until !== null)
  const secondsLeft = until === null ? null : Math.max(0, Math.ceil((until - now) / 1000))
  const friend = room?.players.find(({ user }) => user.id !== me.id)

  function play(): void {
    const [running] = stillRunning(useGamesHub.getState().active ?? [], serverNow()).filter(({ game }) => game === 'football')
    const { practiceDone, practiceOffered, markPracticeOffered } = useFootballStore.getState()
    if (running) navigate(matchPath('football', running.id))
    else if (practiceDone || practiceOffered) lobby.search()
    else {
      markPracticeOffered()
      setOffer(true)
    }
  }
  function toShop(): void {
    setSetting(null)
    setTab('shop')
  }

  return (
    <>
      <Screen
        header={
          <>
            <h1 className="h2 truncate leading-6">{t('football.lobby.title')}</h1>
            <GameHeaderCard game="football" />
          </>
        }
        action={<WalletBalances />}
        bar={
          <Segmented
            value={tab}
            onChange={setTab}
            label={t('football.lobby.title')}
            options={LOBBY_TABS.map((value) => ({ value, label: t(`football.lobby.tab.${value}`) }))}
          />
        }
        footer={
          (tab === 'lobby' || mode !== 'idle') && (
            <PlayDock
              plays={tab === 'lobby'}
              notice={notice}
              cup={cupId !== null}
              since={searching ? since : null}
              table={mode === 'room' ? { code, secondsLeft } : null}
              onPlay={play}
              onUnfold={lobby.unfold}
              onCancel={lobby.stopSearch}
              onLeave={lobby.leaveTable}
            />
          )
        }
      >
        {tab === 'lobby' ? (
          <LobbyPage lobby={lobby} rematch={address.rematch} onTab={setTab} onSetting={setSetting} />
        ) : (
          <Suspense
            fallback={
              <span className="grid justify-center py-24 text-ink-faint">
                <Spinner size={26} />
              </span>
            }
          >
            {tab === 'shop' && <KitShop />}
            {tab === 'ranking' && <RankingScreen embedded initialGame="football" />}
            {tab === 'cups' && (
              <LobbyCups
                onPlay={(cup) => {
                  lobby.playCup(cup)
                  setTab('lobby')
                }}
              />
            )}
          </Suspense>
        )}
      </Screen>

      <SearchSheet open={searching && !folded} since={since} cutOff={cutOff} ball={ball} onFold={lobby.fold} onCancel={lobby.stopSearch} />
      <FriendTableSheet
        open={mode === 'room' && !folded && !ticket}
        code={code}
        secondsLeft={secondsLeft}
        friend={toPersonCached(friend?.user)}
        onFold={lobby.fold}
        onLeave={lobby.leaveTable}
      />
      <FriendRoomTicketSheet
        open={mode === 'room' && !folded && ticket}
        code={code}
        secondsLeft={secondsLeft}
        hostName={me.name}
        hostFace={me.face}
        onClose={lobby.fold}
      />
      <TableCodeSheet open={entering} trouble={codeError} onClose={lobby.closeCode} onGo={lobby.findTable} />
      <RoomInviteSheet room={asked} onJoin={() => asked && lobby.join(asked.id)} onClose={lobby.closeAsked} />
      <SettingSheet
        setting={found ? null : setting}
        onClose={() => setSetting(null)}
        onShop={toShop}
        onChoose={(chosen, value) => {
          setSetting(null)
          void chooseSetting(chosen, value).then((trouble) => trouble && lobby.say(trouble))
        }}
      />
      <PracticeOfferSheet
        open={offer}
        onClose={() => setOffer(false)}
        onPlay={() => {
          setOffer(false)
          lobby.search()
        }}
        onPractice={() => {
          setOffer(false)
          navigate('/football/practice')
        }}
      />

      {found && (
        <FootballVsOverlay
          match={found}
          myId={me.id}
          drawn={drawn}
          onDone={() => {
            setFootballPreload(found)
            navigate(matchPath('football', found.id), { replace: true })
          }}
        />
      )}
      {warm && <FootballWarmup onDone={() => setWarm(false)} />}
    </>
  )
}
