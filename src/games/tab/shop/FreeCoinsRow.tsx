/*
 * Offers coins for a watched video while the ad settings have an offer for this slot. A tap runs
 * `watchVideo`, which plays the ad and passes `grantCoins` along as the step that rewards it. That
 * step checks the daily limit, then either adds the coins on the phone, for users without an
 * account, or waits to hear whether the server has paid, and counts the video. The stored count
 * decides about a grant, while the copy in state only redraws the row.
 */
import { useEffect, useState } from 'react'
import { useServerDay } from '#/core/clock/useNow'
import { useNum, useT } from '#/core/i18n/hooks'
import { useHasSession } from '#/core/session/tokens'
import { useAdsConfig } from '#/rewards/ads/adsConfig'
import { playableUnits, warmRewarded } from '#/rewards/ads/adUnits'
import { useRewardedAd } from '#/rewards/ads/useRewardedAd'
import { ToyArt } from '#/rewards/ToyArt'
import { useWalletStore } from '#/rewards/walletStore'
import { CoinArt } from '#/ui/kit/currency/CurrencyArt'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { followVideo, freeCoinsToday, setFreeCoinsToday } from './freeCoins'

const SLOT = 'shop.freecoins'

/** Coins for watching a video, a few times a day. Renders nothing while this isn't offered. */
export function FreeCoinsRow() {
  const t = useT()
  const num = useNum()
  const { enabled, rewards } = useAdsConfig()
  const offer = enabled[SLOT] ? rewards[SLOT] : undefined
  const playRewardedAd = useRewardedAd('shop_freecoins')
  const today = useServerDay()
  // The count is kept with its day, so that it stops applying when the server's day changes while
  // the row is open.
  const [watched, setWatched] = useState(() => ({ on: today, count: freeCoinsToday() }))
  const [playing, setPlaying] = useState(false)
  useEffect(() => warmRewarded(), [])
  const hasAccount = useHasSession()
  // The server pays only for videos that are reported to it, and without an ad network there are none.
  if (!offer || (hasAccount && !playableUnits().length)) return null

  const { reward, dailyCap } = offer
  // Null means that there is no limit. With a limit of 3 and one video watched today, 2 are left;
  // on the next day the old count is ignored and it is 3 again. The count can exceed a lowered
  // limit, hence the floor of 0.
  const left = dailyCap === null ? null : Math.max(0, dailyCap - (watched.on === today ? watched.count : 0))

  /** Reads the count again, because other screens count the same videos. */
  async function grantCoins(isVideoPaid: () => Promise<boolean>): Promise<boolean | null> {
    const before = freeCoinsToday()
    if (dailyCap !== null && before >= dailyCap) return false
    // Without an account there is nobody to wait for, so the video counts as paid at once.
    const isPaid = !hasAccount || (await isVideoPaid())
    // Coins that the server pays arrive with the balances.
    if (!hasAccount) useWalletStore.getState().addCoins(reward)
    const count = before + 1
    setFreeCoinsToday(count)
    setWatched({ on: today, count })
    if (isPaid) return true
    pushAlert({ id: 'free-coins', title: t('store.free.late'), body: t('store.free.late.body') })
    // The result has three values: true for paid, false for a limit already reached, and null for
    // a video that was counted but whose payment isn't confirmed yet.
    return null
  }
  async function watchVideo(): Promise<void> {
    setPlaying(true)
    // Called before the ad starts, so that this video is the one being followed.
    const isVideoPaid = followVideo()
    await playRewardedAd(() => grantCoins(isVideoPaid)).finally(() => setPlaying(false))
  }

  const [title, hint] =
    left === 0
      ? [t('store.free.done'), t('store.free.tomorrow')]
      : [t('store.free.title', { n: num(reward) }), left === null ? t('store.free.sub.unlimited') : t('store.free.sub', { n: num(left) })]
  return (
    <ListGroup>
      <ListRow
        lead={left === 0 ? <CoinArt size={44} /> : <ToyArt src="/toys/video.webp" size={44} fallback={<CoinArt size={44} />} />}
        title={title}
        hint={hint}
        disabled={playing}
        onClick={left === 0 ? undefined : watchVideo}
      />
    </ListGroup>
  )
}
