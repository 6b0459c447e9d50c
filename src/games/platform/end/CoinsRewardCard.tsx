import { type CSSProperties, useEffect, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { playSfx } from '#/core/sound/sfx'
import { CountUp } from '#/rewards/CountUp'
import { TOY_ART } from '#/rewards/toys'
import { useReducedMotion } from '#/ui/kit/animation/useReducedMotion'
import { WALLET_ART } from '#/ui/kit/currency/walletArt'
import { slideIn } from './slideIn'
import './end.css'

const COUNT_MS = 900
/** The coins burst out just before the number stops counting. */
const BURST_MS = 780
/** Where each coin flies, in px. */
const FLIGHTS = [
  [-70, -64],
  [-38, -96],
  [-8, -72],
  [22, -108],
  [52, -78],
  [86, -98],
  [118, -58],
] as const

interface CoinsRewardCardProps {
  coins: number
  /** Delay in ms before the number starts counting. */
  delay: number
}

/** The coins earned in a match. */
export function CoinsRewardCard({ coins, delay }: CoinsRewardCardProps) {
  const t = useT()
  const still = useReducedMotion()
  const [bursts, setBursts] = useState(false)
  useEffect(() => {
    if (still) return
    const timer = setTimeout(() => {
      setBursts(true)
      haptic('reward')
      playSfx('coin')
    }, delay + BURST_MS)
    return () => clearTimeout(timer)
  }, [delay, still])
  return (
    <div {...slideIn(delay)}>
      <div className="end-coins">
        <img src={TOY_ART.coins} alt="" width={92} height={92} draggable={false} className="-ms-3 -mt-8 -mb-4 shrink-0 object-contain" />
        <b dir="ltr" className="text-[28px] leading-10">
          +<CountUp to={coins} ms={COUNT_MS} delay={delay} />
        </b>
        <span className="font-medium">{t('quiz.coin', { n: coins })}</span>
        {bursts &&
          !still &&
          FLIGHTS.map(([x, y], k) => (
            <span
              key={x}
              aria-hidden="true"
              className="end-coin"
              style={{ '--x': `calc(${x}px * var(--kv-mirror))`, '--y': `${y}px`, animationDelay: `${k * 18}ms` } as CSSProperties}
            >
              <img src={WALLET_ART.coin} alt="" width={22} height={22} style={{ animationDelay: `${k * 18}ms` }} />
            </span>
          ))}
      </div>
    </div>
  )
}
