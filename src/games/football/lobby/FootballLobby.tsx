/*
 * Draws the screen where a football match is started, with tabs for the lobby, shop, ranking and
 * cups. The search state comes from the store behind useLobby, while the tab, the open sheet and
 * the warm-up are local state. Pressing Play leads to a running match, to a search or to an offer
 * of practice. When the store holds a found match, the versus overlay appears, and its end enters
 * that match.
 */
import { lazy, Suspense, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useStore } from 'zustand'
import { useMyUserId } from '#/account/ownIdentity'
import { serverNow } from '#/core/clock/serverClock'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { useHasSession } from '#/core/session/tokens'
import { MINUTE } from '#/lib/time'
import { WalletBalances } from '#/rewards/WalletBalances'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { Screen } from '#/ui/kit/screens/Screen'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { useBackClose } from '#/ui/navigation/backStack'
import { useCoverShell } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { matchPath } from '../../platform/gamePaths'
import { enterMatch } from '../../platform/hub/hubRoutes'
import { useGamesHub } from '../../platform/hub/hubStore'
import { useLobbyDock } from '../../platform/lobby/LobbyDock'
import { LobbySheets } from '../../platform/lobby/LobbySheets'
import type { LobbySetup } from '../../platform/lobby/lobby'
import { useLobby } from '../../platform/lobby/useLobby'
import { GameHeaderCard } from '../../platform/reviews/GameHeaderCard'
import { stillRunning } from '../../platform/tables'
import { useFootballStore } from '../footballStore'
import { joinFootballQueue } from '../match/footballCalls'
import { FootballVsOverlay } from './FootballVsOverlay'
import { FootballWarmup, needsWarmup } from './FootballWarmup'
import { KeepyUppy } from './KeepyUppy'
import { LOBBY_TABS, LobbyPage, type LobbyTab } from './LobbyPage'
import { PlayButton } from './PlayButton'
import { PracticeOfferSheet } from './PracticeOfferSheet'
import { SettingSheet } from './SettingSheet'
import { chooseSetting, fetchSettings, type Setting, sendSettings } from './settings'

/**
 * React's lazy needs a module with a default export, so the named export is wrapped in one. The
 * code for this tab is loaded when the tab is first drawn, and the Suspense below shows a spinner
 * until then.
 */
const KitShop = lazy(async () => ({ default: (await import('./KitShop')).KitShop }))
const LobbyCups = lazy(async () => ({ default: (await import('./LobbyCups')).LobbyCups }))
const RankingScreen = lazy(async () => ({ default: (await import('#/competitions/ranking/RankingScreen')).RankingScreen }))

/**
 * Lives outside the component, so useLobby gets the same object on every render.
 */
const SETUP: LobbySetup = {
  game: 'football',
  toy: '/game/football/ball/classic.webp',
  // The order matters: the settings are sent first, and a null answer throws before the queue is
  // joined.
  requestMatch: async (cupId) => {
    // Until the length is saved, the match would have another one. The search shows that it can't continue, and tries again.
    if ((await sendSettings()) === null) throw new Error('the length of the match isn’t saved yet')
    return joinFootballQueue(cupId)
  },
  saveMatchKind: sendSettings,
  longestMs: 3 * MINUTE,
}

/** Where football matches start, against anyone or a friend. */
export function FootballLobby() {
  const t = useT()
  const navigate = useNavigate()
  const [query] = useSearchParams()
  const signedIn = useHasSession()
  const lobby = useLobby(SETUP, false)
  const { mode, cupId, found, drawn } = useStore(lobby.store)
  // The function itself is passed, so React calls it on the first render alone. A later change of
  // its answer doesn't bring the warm-up back while this screen stays mounted.
  const [warm, setWarm] = useState(needsWarmup)
  // The address is read once, for the first tab. With ?tab=shop the shop opens, and any other
  // value or none gives the lobby. Later tab changes aren't written back to the address.
  const [tab, setTab] = useState<LobbyTab>(query.get('tab') === 'shop' ? 'shop' : 'lobby')
  // The setting whose sheet is open, or null for none. A found match also closes the sheet,
  // because null is passed to it then.
  const [setting, setSetting] = useState<Setting | null>(null)
  const [offer, setOffer] = useState(false)
  const ball = useFootballStore(({ kit }) => kit.ball)
  const myId = useMyUserId()

  useCoverShell()
  // Without a session false is passed instead of the loader, so the settings aren't fetched for a
  // signed-out user.
  useLoad(signedIn && fetchSettings, [])
  // From another tab, going back returns to the lobby tab instead of leaving the screen.
  useBackClose(tab !== 'lobby', () => setTab('lobby'))
  // While a match is found, going back is caught by a handler that does nothing, so the user can't
  // step out between the find and the entry.
  useBackClose(found !== null, () => {})

  // Checks in order of urgency. A running football match wins over everything, then a user who has
  // practised or already had the offer goes straight to the search, and the rest get the offer.
  function searchOrOfferPractice(): void {
    // The list may not be there yet, and then counts as empty. Server time is used, so a wrong
    // clock on the device doesn't change which tables still run. If several football matches run,
    // the first one is taken.
    const [running] = stillRunning(useGamesHub.getState().active ?? [], serverNow()).filter(({ game }) => game === 'football')
    // Read at the moment of the press, without a subscription, since nothing drawn here depends on
    // these values.
    const { practiceDone, practiceOffered, markPracticeOffered } = useFootballStore.getState()
    if (running) navigate(matchPath('football', running.id))
    else if (practiceDone || practiceOffered) lobby.search()
    else {
      // Marked when the offer is shown, not when it is answered. Closing the sheet without a
      // choice therefore counts too, and the next press searches at once.
      markPracticeOffered()
      setOffer(true)
    }
  }
  // Used by the setting sheet. It closes that sheet first, as it would otherwise stay open over
  // the shop.
  function toShop(): void {
    setSetting(null)
    setTab('shop')
  }

  // The footer calls useLobbyDock inside the markup. That is still a hook, so it has to run on
  // every render, and the other tabs pass false to it instead of leaving the call out.
  return (
    <>
      <Screen
        title={t('football.lobby.title')}
        hint={<GameHeaderCard game="football" />}
        action={<WalletBalances />}
        bar={
          <Segmented
            value={tab}
            onChange={setTab}
            label={t('football.lobby.title')}
            options={LOBBY_TABS.map((value) => ({ value, label: t(`football.lobby.tab.${value}`) }))}
          />
        }
        footer={useLobbyDock(lobby, tab === 'lobby' && <PlayButton cup={cupId !== null} onPlay={searchOrOfferPractice} />)}
      >
        {tab === 'lobby' ? (
          <LobbyPage lobby={lobby} onTab={setTab} onSetting={setSetting} />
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
                  // Starts the cup's search, then shows the lobby tab, where the dock has its Play
                  // button again.
                  lobby.playCup(cup)
                  setTab('lobby')
                }}
              />
            )}
          </Suspense>
        )}
      </Screen>

      <LobbySheets lobby={lobby} hint={t('football.lobby.find.sub')}>
        <KeepyUppy active={mode === 'queue'} ball={ball} />
      </LobbySheets>
      <SettingSheet
        setting={found ? null : setting}
        onClose={() => setSetting(null)}
        onShop={toShop}
        onChoose={(chosen, value) => {
          // The sheet closes before the answer is there. If the choice fails, the resulting error
          // is shown as a notice of the lobby, and a result without an error shows nothing.
          setSetting(null)
          void chooseSetting(chosen, value).then((error) => error && lobby.showNotice(error))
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
          myId={myId}
          drawn={drawn}
          onDone={() => void enterMatch(found, (path) => navigate(path, { replace: true }))}
        />
      )}
      {warm && <FootballWarmup onDone={() => setWarm(false)} />}
    </>
  )
}
