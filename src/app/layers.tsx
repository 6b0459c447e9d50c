/*
 * Keeps the app's overlays and its app-wide wiring mounted beside the pages. Two tables pair the
 * dynamic import of a component with the store conditions that open it: `stacked` fills the
 * `BottomStack`, and `layers` is rendered after it. A feature therefore opens its sheet by
 * changing its own store, without importing the sheet. `Layers` gives each entry to a
 * `LayerFrame`, derives the user's activity from the address, and starts the hooks for links,
 * installation and analytics.
 */
import { useEffect, useLayoutEffect } from 'react'
import { useLocation } from 'react-router'
import { hasOldTerms } from '#/account/legal/hasOldTerms'
import { useLegalSheet } from '#/account/legal/legalSheetStore'
import { useProfileStore } from '#/account/profileStore'
import { quickStartGate, useQuickStartAhead } from '#/account/setup/quickStartGate'
import { openWarnings } from '#/core/access/accountNotices'
import { useAccountStore } from '#/core/access/accountStore'
import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { useSanctionSheet } from '#/core/access/sanctionSheet'
import { isNative } from '#/core/device/nativeShell'
import { useLinkQuestion } from '#/core/links/openUntrustedLink'
import { useLeaveQuestion } from '#/core/session/leaving'
import { useBoostLiveStore } from '#/discovery/boost/boostLiveStore'
import { useHubSheet } from '#/games/platform/hub/hubSheet'
import { useQuizShown } from '#/games/platform/hub/quizShown'
import { useWaitedMatches } from '#/games/platform/lobby/waitedMatches'
import { closeQuiz } from '#/games/quiz/closeQuiz'
import { useVoicePlayerStore } from '#/messages/voice/voicePlayerStore'
import { usePersonSheet } from '#/people/personSheetStore'
import { useUploadJobsStore } from '#/posts/compose/uploadJobsStore'
import { usePromoteSheet } from '#/posts/promoteSheetStore'
import { useFarewell } from '#/profile/settings/farewell'
import { useAdOverlay } from '#/rewards/ads/adOverlay'
import { useAdRestSheet } from '#/rewards/ads/adRest'
import { useRewardCardsStore } from '#/rewards/cards/rewardCards'
import { useWinStore } from '#/rewards/celebrations/winStore'
import { useInviteSheet } from '#/rewards/invites/inviteSheetStore'
import { useGoldLimit } from '#/rewards/wallet/showGoldLimit'
import { useStoreSheet } from '#/rewards/wallet/storeSheet'
import { currentAlert, subscribeAlert } from '#/ui/kit/notices/alertStore'
import type { UserActivity } from '#/ui/navigation/interruptions/kinds'
import { setUserActivity, useOverlayActivity, useWaitForScreen } from '#/ui/navigation/interruptions/whenFree'
import { useBundleStore } from '#/updates/bundleStore'
import { useRunningApp } from '#/updates/runningApp'
import { offerFrom } from '#/updates/updateOffer'
import '#/ui/kit/taps/nearTap'
import '#/ui/kit/taps/secondTap'
import { installAnalyticsSink } from './analyticsSink'
import { BottomStack } from './frame/BottomStack'
import { LayerFrame, type LayerProps, layer, openWhen } from './frame/layer'
import { findScreen } from './frame/screen'
import { useInstallReferrer, useInstallStamp } from './install'
import { useDeepLinks } from './links/useDeepLinks'
import { screens } from './routes'

/**
 * Takes no argument, although it serves as the condition for two stores: the offer depends on both
 * states, so it reads both itself at the moment of the call. In a browser `isNative` is false, and
 * no update is offered whatever the stores contain.
 */
const hasUpdate = () => isNative && offerFrom(useBootstrapStore.getState(), useRunningApp.getState()) !== null
/**
 * The server's data and the data about the running app can arrive in either order. With one
 * condition per store, the later arrival also leads to a new check; watching only one store could
 * miss an offer that the other completes. The pill and the sheet share this list, so they follow
 * the same rule.
 */
const updateOffered = [openWhen(useBootstrapStore, hasUpdate), openWhen(useRunningApp, hasUpdate)]

/** Elements at the bottom edge of the top page, such as uploads. The first one is the lowest. */
const stacked = [
  layer(
    async () => (await import('#/messages/voice/VoiceMiniPlayer')).VoiceMiniPlayer,
    openWhen(useVoicePlayerStore, ({ id }) => id !== null),
  ),
  layer(
    async () => (await import('#/posts/compose/UploadPill')).UploadPill,
    openWhen(useUploadJobsStore, ({ jobs }) => jobs.length > 0),
  ),
  layer(async () => (await import('#/updates/UpdateDownloadPill')).UpdateDownloadPill, ...updateOffered),
]

/**
 * Components that can cover every screen: their code, and what opens them. Later ones are above earlier ones. Each opens as soon
 * as its store says so: what the app opens by itself goes through `whenFree` first.
 */
const layers = [
  layer(async () => (await import('./links/PendingLink')).PendingLink),
  layer(
    async () => (await import('./links/LinkQuestion')).LinkQuestion,
    openWhen(useLinkQuestion, ({ route, invite }) => route !== null || invite !== null),
  ),
  layer(
    async () => (await import('#/account/signIn/LeaveQuestion')).LeaveQuestion,
    openWhen(useLeaveQuestion, ({ question }) => question !== null),
  ),
  layer(async () => (await import('#/account/setup/QuickStartOverlay')).QuickStartOverlay, quickStartGate),
  layer(async () => (await import('#/notifications/PushWiring')).PushWiring),
  layer(async () => (await import('#/notifications/AttentionPulse')).AttentionPulse),
  layer(
    async () => (await import('#/profile/people/PersonSheet')).PersonSheet,
    openWhen(usePersonSheet, ({ person }) => person !== null),
  ),
  layer(
    async () => (await import('#/discovery/boost/BoostLiveSheet')).BoostLiveSheet,
    openWhen(useBoostLiveStore, ({ open }) => open),
  ),
  layer(async () => (await import('#/account/legal/NewTermsSheet')).NewTermsSheet, openWhen(useProfileStore, hasOldTerms)),
  layer(
    async () => (await import('#/account/legal/LegalSheet')).LegalSheet,
    openWhen(useLegalSheet, ({ open }) => open !== null),
  ),
  layer(
    async () => (await import('#/posts/promotion/PromoteSheet')).PromoteSheet,
    openWhen(usePromoteSheet, ({ id }) => id !== null),
  ),
  layer(
    async () => (await import('#/rewards/invites/InviteSheet')).InviteSheet,
    openWhen(useInviteSheet, ({ open }) => open),
  ),
  {
    ...layer(
      async () => (await import('#/games/quiz/QuizOnHub')).QuizOnHub,
      openWhen(useQuizShown, ({ shown }) => shown),
    ),
    // Stands after the spread, so it takes precedence over a `giveUp` from `layer`. This entry has
    // its own way to close, because ending a quiz takes more than hiding its component.
    giveUp: () => void closeQuiz(),
  },
  layer(
    async () => (await import('#/games/tab/MatchBegunSheet')).MatchBegunSheet,
    openWhen(useWaitedMatches, ({ asked }) => asked !== null),
  ),
  layer(
    async () => (await import('#/games/tab/hub/HubSheets')).HubSheets,
    openWhen(useHubSheet, ({ sheet }) => sheet !== null),
  ),
  layer(async () => (await import('#/games/tab/GameGate')).GameGate),
  layer(async () => (await import('#/games/tab/GameExitWatch')).GameExitWatch),
  layer(async () => (await import('#/profile/gifts/GiftArrivalSheet')).GiftArrivalSheet),
  layer(async () => (await import('#/rewards/cards/RewardCardsHost')).RewardCardsHost),
  layer(
    async () => (await import('#/rewards/cards/RewardCardSheet')).RewardCardSheet,
    openWhen(useRewardCardsStore, ({ open }) => open !== null),
  ),
  layer(async () => (await import('#/rewards/badges/NewBadges')).NewBadges),
  layer(
    async () => (await import('#/rewards/celebrations/WinSheet')).WinSheet,
    openWhen(useWinStore, ({ win }) => win !== null),
  ),
  layer(
    async () => (await import('#/rewards/wallet/CurrencySheet')).CurrencySheet,
    openWhen(useStoreSheet, ({ open }) => open),
  ),
  layer(
    async () => (await import('#/rewards/ads/AdRestSheet')).AdRestSheet,
    openWhen(useAdRestSheet, ({ open }) => open),
  ),
  layer(
    async () => (await import('#/rewards/wallet/GoldLimitSheet')).GoldLimitSheet,
    openWhen(useGoldLimit, ({ open }) => open),
  ),
  layer(
    async () => (await import('#/rewards/ads/AdOverlayHost')).AdOverlayHost,
    openWhen(useAdOverlay, ({ shown }) => shown !== null),
  ),
  layer(
    async () => (await import('#/safety/standing/SanctionSheet')).SanctionSheet,
    openWhen(useSanctionSheet, ({ sanction }) => sanction !== null),
  ),
  layer(
    async () => (await import('#/safety/standing/NoticeSheet')).NoticeSheet,
    openWhen(useAccountStore, ({ notices }) => openWarnings(notices).length > 0),
  ),
  layer(async () => (await import('#/updates/UpdateSheet')).UpdateSheet, ...updateOffered),
  layer(
    async () => (await import('#/updates/BundleUpdateSheet')).BundleUpdateSheet,
    openWhen(useBundleStore, ({ pending, retired }) => retired || pending !== null),
  ),
  layer(
    async () => (await import('#/profile/settings/FarewellHost')).FarewellHost,
    openWhen(useFarewell, ({ shown }) => shown !== null),
  ),
  layer(async () => (await import('#/ui/kit/notices/Alert')).Alert, { subscribe: subscribeAlert, isOpen: () => currentAlert() !== null }),
]

/** Notices may appear over a match that the user only watches. One of them may be an invitation to the next match. */
function activityAt(pathname: string, search: string): UserActivity {
  // Two cases fall back to `read`: an address that opens no screen, and a screen that declares no
  // activity. `findScreen` remembers its latest result by table and path, so a change in the query
  // alone costs no new matching. For the same reason the query can't influence the screen found,
  // and is examined separately below.
  const activity = findScreen(screens, pathname)?.screen.activity ?? 'read'
  // Only a screen with the activity `play` can become `watch`, and only with exactly `watch=1`.
  // With `?watch=1` a game gives `watch`; with `?watch=true` it stays `play`, and a screen for
  // reading stays `read`.
  return activity === 'play' && new URLSearchParams(search).get('watch') === '1' ? 'watch' : activity
}

/* biome-ignore-start lint/suspicious/noArrayIndexKey: the lists never change */
export function Layers({ active }: LayerProps) {
  // Both parts are needed: the same path can mean playing or watching, depending on the query.
  // While `active` is true, the address isn't consulted and the activity is `browse`.
  const { pathname, search } = useLocation()
  // A layout effect, so that it runs before any layer asks to open.
  useLayoutEffect(() => setUserActivity(active ? 'browse' : activityAt(pathname, search)), [active, pathname, search])
  // Passes `null` instead of skipping the call when no first steps are ahead, because hooks must
  // run in the same order on each render.
  useOverlayActivity(useQuickStartAhead() ? 'hold' : null)
  useWaitForScreen()
  useDeepLinks()
  // Asks the store once per mount. The answer comes later and may find the user anywhere, so the
  // hook doesn't navigate: it parks the route in the pending action store and keeps the invite
  // code in the referral store.
  useInstallReferrer()
  // Has two effects: the installation is reported on mount, the account whenever `userId` changes.
  // Someone who signs in later, or switches to a second account, is thus reported without a
  // restart.
  useInstallStamp()
  useEffect(() => {
    // An error thrown in an effect would reach React, which then removes the tree up to the
    // nearest error boundary, and here that would take the overlays with it. This catches only
    // what is thrown during the call, not a promise that is rejected later.
    try {
      installAnalyticsSink()
    } catch {
      // analytics never stops the app
    }
  }, [])
  // The order of the output matters: the stack comes first, then the layers in the order of their
  // table. The index is also the identity of a frame, so a list must not be filtered here. If an
  // entry disappeared during a render, the following ones would move up and take over the state of
  // their predecessors' frames. Whether an entry shows is decided by its conditions instead.
  return (
    <>
      <BottomStack>
        {stacked.map((layer, k) => (
          <div key={k}>
            <LayerFrame layer={layer} active={active} />
          </div>
        ))}
      </BottomStack>
      {layers.map((layer, k) => (
        <LayerFrame key={k} layer={layer} active={active} />
      ))}
    </>
  )
}
/* biome-ignore-end lint/suspicious/noArrayIndexKey: the lists never change */
