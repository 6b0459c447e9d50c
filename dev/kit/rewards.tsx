import { Gift } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { AdCard } from '#/rewards/ads/AdCard'
import { AdDockBanner } from '#/rewards/ads/AdDockBanner'
import { AdOverlayHost } from '#/rewards/ads/AdOverlayHost'
import { AdRestSheet } from '#/rewards/ads/AdRestSheet'
import { celebrateRewardedGrant, holdForPreroll } from '#/rewards/ads/adOverlay'
import { useAdRestSheet } from '#/rewards/ads/adRest'
import { useAdsConfigStore } from '#/rewards/ads/adsConfigStore'
import { houseCreative } from '#/rewards/ads/creatives'
import { PromoArt } from '#/rewards/ads/PromoArt'
import { WheelArt } from '#/rewards/ads/scenes'
import { useRewardedAd } from '#/rewards/ads/useRewardedAd'
import { ChestArt } from '#/rewards/ChestArt'
import { ChestReveal } from '#/rewards/ChestReveal'
import { ChestSvg } from '#/rewards/ChestSvg'
import { CrownArt } from '#/rewards/CrownArt'
import { WinSheet } from '#/rewards/celebrations/WinSheet'
import { useWinStore, type WinRecord } from '#/rewards/celebrations/winStore'
import { MissionsButton } from '#/rewards/missions/MissionsButton'
import { RewardChips } from '#/rewards/RewardChips'
import { RewardTiles } from '#/rewards/RewardTiles'
import type { Reward } from '#/rewards/reward'
import type { ChestTier } from '#/rewards/toys'
import { CurrencySheet } from '#/rewards/wallet/CurrencySheet'
import { GoldLimitSheet } from '#/rewards/wallet/GoldLimitSheet'
import { showGoldLimit } from '#/rewards/wallet/showGoldLimit'
import { openStoreSheet } from '#/rewards/wallet/storeSheet'
import { flyRewards } from '#/rewards/walletFlight'
import { useWalletStore } from '#/rewards/walletStore'
import { Button } from '#/ui/kit/buttons/Button'
import { scene } from '#/ui/kit/pictures/scene'
import { CityArt, LightArt } from '#/unused/adScenes'
import { CurrencyChip } from '#/unused/CurrencyChip'
import { Example, Row } from './Example'

const TIERS: ChestTier[] = ['wood', 'silver', 'gold', 'season', 'violet']
const REWARDS: Reward[] = [
  { kind: 'coin', amount: 120 },
  { kind: 'gem', amount: 4 },
  { kind: 'goldDays', amount: 3 },
  { kind: 'boost', amount: 30 },
  { kind: 'box', ref: 'wheel.bronze' },
  { kind: 'promo', ref: 'KIVORA' },
]
const soon = Date.now() + 7 * 86_400_000
const WINS: WinRecord[] = [
  { kind: 'gift-gold', days: 7, until: soon },
  { kind: 'gift-coins', coins: 200 },
  { kind: 'coins', amount: 70 },
  { kind: 'promote', hours: 24, until: soon, postId: 1, art: scene(2) },
]

const EVERYWHERE = { enabled: { 'explore.bento': true, 'around.dock': true, 'profile.page.peers.above': true }, params: {} }

/** With `?shell` in the address, the phone stand-in plays the video. */
function Video() {
  const play = useRewardedAd('shop_freecoins')
  const coins = useWalletStore((wallet) => wallet.coins)
  useEffect(() => {
    useAdsConfigStore.getState().set({ slots: { 'shop.freecoins': { enabled: true, chain: ['adivery'] } } })
  }, [])
  const giveCoins = () => {
    useWalletStore.getState().addCoins(50)
    return true
  }
  return (
    <Button size="sm" onClick={() => play(giveCoins)}>
      a video for 50 coins (you have {coins})
    </Button>
  )
}

function Opening() {
  const [times, again] = useState(0)
  return (
    <>
      <ChestReveal key={times} tier="gold" rewards={REWARDS.slice(0, 3)} onDone={() => {}} />
      <Button size="sm" onClick={() => again(times + 1)}>
        again
      </Button>
    </>
  )
}

export default function Rewards() {
  const t = useT()
  return (
    <>
      <Example title="WinSheet, CurrencySheet, GoldLimitSheet, AdRestSheet, AdOverlayHost">
        <Row>
          {WINS.map((win) => (
            <Button key={win.kind} size="sm" onClick={() => useWinStore.getState().show(win)}>
              {win.kind}
            </Button>
          ))}
          <Button size="sm" onClick={() => openStoreSheet('coin', { kind: 'short', need: 150 })}>
            short of coins
          </Button>
          <Button size="sm" onClick={() => openStoreSheet('gem')}>
            gems
          </Button>
          <Button size="sm" onClick={() => showGoldLimit('privacy')}>
            gold limit
          </Button>
          <Button size="sm" onClick={() => useAdRestSheet.getState().show(26)}>
            ad rest
          </Button>
          <Button size="sm" onClick={() => holdForPreroll(new Promise((resolve) => setTimeout(resolve, 3000, true)))}>
            preroll
          </Button>
          <Button size="sm" onClick={celebrateRewardedGrant}>
            granted
          </Button>
          <Video />
        </Row>
        <WinSheet />
        <CurrencySheet />
        <GoldLimitSheet />
        <AdRestSheet />
        <AdOverlayHost />
      </Example>
      <Example title="RewardChips, RewardTiles" note="coins and gems fly to the balance">
        <Row>
          <RewardChips rewards={REWARDS} />
          <RewardChips rewards={REWARDS} max={6} strong />
          <span data-kv-wallet="coin">
            <CurrencyChip currency="coin" label="coins" value="1240" />
          </span>
          <span data-kv-wallet="gem">
            <CurrencyChip currency="gem" label="gems" value="35" />
          </span>
        </Row>
        <div id="tiles">
          <RewardTiles rewards={REWARDS} />
        </div>
        <Button size="sm" onClick={() => flyRewards(document.getElementById('tiles'), REWARDS)}>
          fly
        </Button>
      </Example>
      <Example title="ChestArt, ChestSvg, CrownArt, ChestReveal">
        <Row>
          {TIERS.map((tier) => (
            <ChestArt key={tier} tier={tier} />
          ))}
          {TIERS.map((tier) => (
            <ChestArt key={tier} tier={tier} open />
          ))}
          {TIERS.map((tier) => (
            <ChestSvg key={tier} tier={tier} size={40} />
          ))}
          <ChestSvg tier="gold" open size={40} />
          <CrownArt size={56} />
          <MissionsButton onOpen={() => {}} />
        </Row>
        <Opening />
      </Example>
      <Example title="AdCard, AdDockBanner">
        {Object.keys(EVERYWHERE.enabled).map((slot) => {
          const creative = houseCreative(slot, t, EVERYWHERE)!
          return creative.kind === 'card' ? (
            <AdCard key={slot} creative={creative} />
          ) : (
            <AdDockBanner key={slot} slot={slot} creative={creative} />
          )
        })}
      </Example>
      <Example title="PromoArt" note="with LightArt, WheelArt, CityArt">
        <div className="grid grid-cols-3 gap-2">
          <PromoArt art="gold" fallback={Gift} tone="gold" backdrop={<LightArt tone="gold" />} />
          <PromoArt art="spark" fallback={Gift} tone="brand" backdrop={<WheelArt />} />
          <PromoArt art="radar" fallback={Gift} tone="info" backdrop={<CityArt />} />
        </div>
      </Example>
    </>
  )
}
