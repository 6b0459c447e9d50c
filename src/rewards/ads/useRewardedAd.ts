import { playAd } from '#/core/device/adNetworks'
import { haptic } from '#/core/device/haptics'
import { type Translate, useT } from '#/core/i18n/hooks'
import { playSfx } from '#/core/sound/sfx'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { recordAdEvent } from './adEvents'
import { celebrateRewardedGrant, holdForPreroll } from './adOverlay'
import { useAdsConfig } from './adsConfig'
import { playableUnits, preloadRewarded, slotKeyOf } from './adUnits'

/** Places where the user can watch a video for a reward. */
type RewardedPlacement =
  'deck_exhausted_rewarded' | 'msg_cap_rewarded' | 'wheel_result_upgrade' | 'wheel_extraspin' | 'missions_ad_daily' | 'shop_freecoins'

/**
 * Gives the reward. Returns false if its limit is reached, and null if giving it failed and the user has been told. It may run long after
 * the tap, because a notice lets the user restart a video that they closed early.
 */
type Grant = () => boolean | null | Promise<boolean | null>

/** `left`: closed early. `unfilled`: no ad network had a video. */
type Outcome = 'watched' | 'left' | 'unfilled'

/** Tries one ad network after another until one plays a video. */
export async function playRewardedWaterfall(placement: RewardedPlacement): Promise<Outcome> {
  const slot = slotKeyOf(placement)
  const units = playableUnits()
  if (!units.length) return 'watched'
  for (const { network, id } of units) {
    // biome-ignore lint/plugin: a notice with a way back covers the page until the video starts
    const { completed, reason } = await playAd(id, true, network)
    if (completed || !reason) {
      recordAdEvent(slot, completed ? 'complete' : 'left', network, id)
      return completed ? 'watched' : 'left'
    }
    recordAdEvent(slot, 'no_fill', network, id)
    console.info(`[ads] ${placement} · ${network}: ${reason}`)
    // The user has waited for more than a minute, and another video would surprise them.
    if (reason === 'timeout') break
  }
  return 'unfilled'
}

export const toastNoAd = (t: Translate): void =>
  pushAlert({ id: 'rewarded-none', title: t('ads.rewarded.none.title'), body: t('ads.rewarded.none.body'), ms: 4000 })

/** Tells the user that a watched video earned nothing, because a limit is reached. */
const toastSpent = (t: Translate): void =>
  pushAlert({ id: 'rewarded-spent', title: t('ads.rewarded.spent.title'), body: t('ads.rewarded.spent.body'), ms: 4000 })

let playing = false
/** Allows one video at a time. A second tap must neither start another nor give the reward twice. */
async function runExclusively(play: () => Promise<boolean>): Promise<boolean> {
  if (playing) return false
  playing = true
  return play().finally(() => {
    playing = false
  })
}

/**
 * Usage: `const playOffered = useOfferedAd('wheel_extraspin')`, then `await playOffered(() => addSpin())`. Shows a video and, if the user
 * watches it to the end, gives and celebrates the reward. Otherwise the user is told what went wrong. Resolves to true if the reward was
 * given. Returns null while the server offers no videos here, so that the button can be left out.
 */
export function useOfferedAd(placement: RewardedPlacement): ((grant: Grant) => Promise<boolean>) | null {
  const t = useT()
  const { enabled } = useAdsConfig()

  async function watchVideo(grant: Grant): Promise<boolean> {
    const isReady = await holdForPreroll(preloadRewarded())
    if (isReady === false) {
      recordAdEvent(slotKeyOf(placement), 'no_fill')
      toastNoAd(t)
    }
    if (!isReady) return false
    const outcome = await playRewardedWaterfall(placement)
    if (outcome === 'unfilled') toastNoAd(t)
    if (outcome === 'left')
      pushAlert({
        id: `rewarded-left-${placement}`,
        title: t('ads.rewarded.left.title'),
        body: t('ads.rewarded.left.body'),
        tone: 'gold',
        ms: 6000,
        onPress: () => void playOffered(grant),
      })
    if (outcome !== 'watched') return false
    const given = await grant()
    if (!given) {
      if (given === false) toastSpent(t)
      return false
    }
    haptic('reward')
    playSfx('reward')
    celebrateRewardedGrant()
    return true
  }

  const playOffered = async (grant: Grant) => runExclusively(() => watchVideo(grant))
  return enabled[slotKeyOf(placement)] ? playOffered : null
}

const playNothing = async () => false

/** Like `useOfferedAd`, for places that look themselves whether videos are offered. */
export const useRewardedAd = (placement: RewardedPlacement): ((grant: Grant) => Promise<boolean>) => useOfferedAd(placement) ?? playNothing
