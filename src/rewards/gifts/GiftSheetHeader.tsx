import { useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useMediaQuery } from '#/core/device/mediaQueries'
import { getPerfMode } from '#/core/device/perfMode'
import { useT } from '#/core/i18n/hooks'
import type { GiftDef } from '#/core/rules/giftTiers'
import { useBalances } from '#/rewards/walletStore'
import { Avatar } from '#/ui/identity/Avatar'
import { flyTo } from '#/ui/kit/animation/flyTo'
import { SlidingNumber } from '#/ui/kit/animation/SlidingNumber'
import { cn } from '#/ui/kit/cn'
import { CoinArt, DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { imageDecoded } from '../imageDecoded'
import { GiftTile } from './GiftTile'
import { giftArtUrl } from './gifts'
import { GIFT_TIER_BG } from './tierLooks'

export interface GiftChoice {
  gift: GiftDef
  /** The tapped picture, which flies to the header. Without it, the gift appears there at once. */
  picture?: Element
}

interface GiftSheetHeaderProps {
  choice: GiftChoice | null
  /** The recipient. */
  name: string
  photo?: string | null
  avatar?: string | null
  title: string
  /** An error, shown in place of the title. */
  trouble: string | null
}

/** The user's balances, the recipient's photo with the chosen gift over it, and the title. */
export function GiftSheetHeader({ choice, name, photo, avatar, title, trouble }: GiftSheetHeaderProps) {
  const t = useT()
  const { coin: coins, gem: gems } = useBalances()
  const stage = useRef<HTMLDivElement>(null)
  const landed = useGiftOnStage(choice, stage)
  /** The screen is low, so the header is smaller, to leave room for the gifts. */
  const low = useMediaQuery('(max-height: 700px)')
  const size = low ? 48 : 104

  return (
    <div className={cn('flex items-center gap-x-3 gap-y-2 px-5 pb-3', low ? 'flex-wrap' : 'flex-col')}>
      <div
        className={cn(
          'relative flex items-center gap-2 rounded-full bg-surface-2 px-3 py-1.5 small font-bold',
          low && 'order-last ms-auto',
        )}
      >
        <span className="sr-only">{t('wallet.gem')}</span>
        <DiamondArt size={16} />
        <SlidingNumber value={gems} />
        <span className="mx-1 h-3.5 w-px bg-line-strong" />
        <span className="sr-only">{t('wallet.coin')}</span>
        <CoinArt size={16} />
        <SlidingNumber value={coins} />
      </div>
      <div ref={stage} className="relative grid place-items-center" style={{ width: size, height: size }}>
        <span className={cn('transition-opacity duration-200', landed && 'opacity-0')}>
          <Avatar src={photo} fallback={avatar} name={name} size={size} eager />
        </span>
        {landed && (
          <span key={landed.id} className="absolute inset-0">
            <GiftTile gift={landed} size={size} radius={low ? 16 : 28} eager />
          </span>
        )}
      </div>
      <h2
        role={trouble ? 'alert' : undefined}
        className={cn(
          // With large text, the balances move below the title.
          low ? 'h3 min-w-0 flex-[1_1_3.6lh]' : 'h2 flex min-h-[2lh] items-center text-balance text-center',
          trouble ? 'text-danger' : low && 'line-clamp-2',
          // Beside the balances the text would be cut off.
          trouble && low && 'small order-last basis-full text-center',
        )}
      >
        {trouble ?? title}
      </h2>
    </div>
  )
}

/** The gift shown on the stage. It changes when the picture of the chosen gift has arrived there. */
function useGiftOnStage(choice: GiftChoice | null, stage: { current: HTMLElement | null }): GiftDef | null {
  const [landed, setLanded] = useState(choice?.gift ?? null)
  useEffect(() => {
    let isChosen = true
    const showLanded = () => isChosen && setLanded(choice?.gift ?? null)
    async function flyGift({ gift, picture }: GiftChoice): Promise<void> {
      const src = giftArtUrl(gift.id)
      if (!picture || !src || getPerfMode() === 'lite') return
      const copy = Object.assign(new Image(), { src, alt: '' })
      await imageDecoded(copy)
      if (!isChosen) return
      await flyTo(
        picture,
        stage.current,
        (tile) => {
          tile.style.cssText += `;display:grid;place-items:center;border-radius:20px;background:${GIFT_TIER_BG[gift.tier]}`
          copy.style.cssText = 'width:76%;height:76%;object-fit:contain'
          tile.append(copy)
        },
        // In the same frame in which the flying copy is removed, so that nothing flickers.
        { onLand: () => flushSync(showLanded) },
      )
    }
    if (choice) void flyGift(choice).then(showLanded)
    else showLanded()
    return () => {
      isChosen = false
    }
  }, [choice, stage])
  return landed
}
