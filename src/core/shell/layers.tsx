import { useEffect, useLayoutEffect } from 'react'
import { useLocation } from 'react-router'
import { useLegalSheet } from '#/account/legal/legalSheetStore'
import { quickStartGate, useQuickStartAhead } from '#/account/setup/quickStartGate'
import { isNative } from '#/core/device/nativeShell'
import { setDoing, useSheetLock } from '#/core/interruptions/turns'
import { openWarnings } from '#/core/net/accountNotices'
import { useAccountStore } from '#/core/net/accountStore'
import { useBootstrapStore } from '#/core/net/bootstrapStore'
import { useLeaveQuestion } from '#/core/net/leaving'
import { useLinkQuestion } from '#/core/net/openFromOutside'
import { useSanctionSheet } from '#/core/net/sanctionSheet'
import { useBundleStore } from '#/core/updates/bundleStore'
import { useRunningApp } from '#/core/updates/runningApp'
import { offerFrom } from '#/core/updates/updateOffer'
import { useBoostLiveStore } from '#/discovery/boost/boostLiveStore'
import { useHubSheet } from '#/games/platform/hub/hubSheet'
import { useQuizShown } from '#/games/platform/hub/quizShown'
import { useMatchBegun } from '#/games/platform/lobby/matchBegunStore'
import { quitQuiz } from '#/games/quiz/quitQuiz'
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
import { currentAlert, subscribeAlert } from '#/ui/kit/alertStore'
import '#/ui/kit/nearTap'
import '#/ui/kit/secondTap'
import { installAnalyticsSink } from './analyticsSink'
import { BottomStack } from './BottomStack'
import { useInstallReferrer, useInstallStamp } from './install'
import { LayerFrame, type LayerProps, layerAtOnce, when } from './layer'
import { layerWhenFree } from './layerWhenFree'
import { screens } from './routes'
import { findScreen } from './screen'
import { useDeepLinks } from './useDeepLinks'

const hasUpdate = () => isNative && offerFrom(useBootstrapStore.getState(), useRunningApp.getState()) !== null
const updateOffered = [when(useBootstrapStore, hasUpdate), when(useRunningApp, hasUpdate)]

/** Elements at the bottom edge of the top page, such as uploads. The first one is the lowest. */
const stacked = [
  layerAtOnce(
    async () => (await import('#/messages/voice/VoiceMiniPlayer')).VoiceMiniPlayer,
    when(useVoicePlayerStore, ({ id }) => id !== null),
  ),
  layerAtOnce(
    async () => (await import('#/posts/compose/UploadPill')).UploadPill,
    when(useUploadJobsStore, ({ jobs }) => jobs.length > 0),
  ),
  layerAtOnce(async () => (await import('#/core/updates/UpdateDownloadPill')).UpdateDownloadPill, ...updateOffered),
]

/**
 * Components that can cover every screen: their code, and what opens them. Later ones are above earlier ones. `layerAtOnce` is for what has
 * no output, what the user waits for, and what has rules of its own for when it appears.
 */
const layers = [
  layerAtOnce(async () => (await import('./HeldLink')).HeldLink),
  layerAtOnce(
    async () => (await import('./LinkQuestion')).LinkQuestion,
    when(useLinkQuestion, ({ route, invite }) => route !== null || invite !== null),
  ),
  layerAtOnce(
    async () => (await import('#/account/signIn/LeaveQuestion')).LeaveQuestion,
    when(useLeaveQuestion, ({ asked }) => asked !== null),
  ),
  layerAtOnce(async () => (await import('#/account/setup/QuickStartOverlay')).QuickStartOverlay, quickStartGate),
  layerAtOnce(async () => (await import('#/notifications/PushWiring')).PushWiring),
  layerAtOnce(async () => (await import('#/notifications/AttentionPulse')).AttentionPulse),
  layerWhenFree(
    async () => (await import('#/profile/people/PersonSheet')).PersonSheet,
    when(usePersonSheet, ({ person }) => person !== null),
  ),
  layerWhenFree(
    async () => (await import('#/discovery/boost/BoostLiveSheet')).BoostLiveSheet,
    when(useBoostLiveStore, ({ open }) => open),
  ),
  layerWhenFree(
    async () => (await import('#/account/legal/LegalSheet')).LegalSheet,
    when(useLegalSheet, ({ open }) => open !== null),
  ),
  layerWhenFree(
    async () => (await import('#/posts/promotion/PromoteSheet')).PromoteSheet,
    when(usePromoteSheet, ({ id }) => id !== null),
  ),
  layerWhenFree(
    async () => (await import('#/rewards/invites/InviteSheet')).InviteSheet,
    when(useInviteSheet, ({ open }) => open),
  ),
  {
    ...layerAtOnce(
      async () => (await import('#/games/quiz/QuizOnHub')).QuizOnHub,
      when(useQuizShown, ({ shown }) => shown),
    ),
    giveUp: () => void quitQuiz(),
  },
  layerAtOnce(
    async () => (await import('#/games/tab/MatchBegunSheet')).MatchBegunSheet,
    when(useMatchBegun, ({ match }) => match !== null),
  ),
  layerWhenFree(
    async () => (await import('#/games/tab/hub/HubSheets')).HubSheets,
    when(useHubSheet, ({ sheet }) => sheet !== null),
  ),
  layerAtOnce(async () => (await import('#/games/tab/GameGate')).GameGate),
  layerAtOnce(async () => (await import('#/games/tab/GameExitWatch')).GameExitWatch),
  layerAtOnce(async () => (await import('#/profile/gifts/GiftArrivalSheet')).GiftArrivalSheet),
  layerAtOnce(async () => (await import('#/rewards/cards/RewardCardsHost')).RewardCardsHost),
  layerWhenFree(
    async () => (await import('#/rewards/cards/RewardCardSheet')).RewardCardSheet,
    when(useRewardCardsStore, ({ open }) => open !== null),
  ),
  layerAtOnce(async () => (await import('#/rewards/badges/NewBadges')).NewBadges),
  layerWhenFree(
    async () => (await import('#/rewards/celebrations/WinSheet')).WinSheet,
    when(useWinStore, ({ win }) => win !== null),
  ),
  layerWhenFree(
    async () => (await import('#/rewards/wallet/CurrencySheet')).CurrencySheet,
    when(useStoreSheet, ({ open }) => open),
  ),
  layerWhenFree(
    async () => (await import('#/rewards/ads/AdRestSheet')).AdRestSheet,
    when(useAdRestSheet, ({ open }) => open),
  ),
  layerWhenFree(
    async () => (await import('#/rewards/wallet/GoldLimitSheet')).GoldLimitSheet,
    when(useGoldLimit, ({ open }) => open),
  ),
  layerAtOnce(
    async () => (await import('#/rewards/ads/AdOverlayHost')).AdOverlayHost,
    when(useAdOverlay, ({ shown }) => shown !== null),
  ),
  layerAtOnce(
    async () => (await import('#/safety/standing/SanctionSheet')).SanctionSheet,
    when(useSanctionSheet, ({ sanction }) => sanction !== null),
  ),
  layerAtOnce(
    async () => (await import('#/safety/standing/NoticeSheet')).NoticeSheet,
    when(useAccountStore, ({ notices }) => openWarnings(notices).length > 0),
  ),
  layerAtOnce(async () => (await import('#/core/updates/UpdateSheet')).UpdateSheet, ...updateOffered),
  layerAtOnce(
    async () => (await import('#/core/updates/BundleUpdateSheet')).BundleUpdateSheet,
    when(useBundleStore, ({ pending, retired }) => retired || pending !== null),
  ),
  layerAtOnce(
    async () => (await import('#/profile/settings/FarewellHost')).FarewellHost,
    when(useFarewell, ({ shown }) => shown !== null),
  ),
  layerAtOnce(async () => (await import('#/ui/kit/Alert')).Alert, { subscribe: subscribeAlert, isOpen: () => currentAlert() !== null }),
]

/* biome-ignore-start lint/suspicious/noArrayIndexKey: the lists never change */
export function Layers({ active }: LayerProps) {
  const { pathname } = useLocation()
  // A layout effect, so that it runs before any layer asks to open.
  useLayoutEffect(() => setDoing(active ? 'browse' : (findScreen(screens, pathname)?.screen.doing ?? 'read')), [active, pathname])
  useSheetLock(useQuickStartAhead())
  useDeepLinks()
  useInstallReferrer()
  useInstallStamp()
  useEffect(() => {
    try {
      installAnalyticsSink()
    } catch {
      // analytics never stops the app
    }
  }, [])
  return (
    <>
      <BottomStack>
        {stacked.map((line, k) => (
          <div key={k}>
            <LayerFrame line={line} active={active} />
          </div>
        ))}
      </BottomStack>
      {layers.map((line, k) => (
        <LayerFrame key={k} line={line} active={active} />
      ))}
    </>
  )
}
/* biome-ignore-end lint/suspicious/noArrayIndexKey: the lists never change */
