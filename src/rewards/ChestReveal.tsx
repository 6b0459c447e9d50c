/*
 * Plays the opening of a chest: it shakes, opens with a haptic and stars, shows the sorted rewards
 * and finally reports through `onDone`. Two timers started together drive this, and `open` decides
 * what is rendered. In lite mode the chest is open from the first render, without shaking or
 * stars.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { usePerfMode } from '#/core/device/perfMode'
import { celebrate } from '#/ui/kit/animation/celebrate'
import { ChestArt } from './ChestArt'
import { CountUp } from './CountUp'
import { RewardChip, RewardIcon } from './RewardChip'
import { type Reward, sortRewards } from './reward'
import type { ChestTier } from './toys'
import './celebrations/celebrations.css'

const SHAKE_MS = 180
/**
 * Measured from the start, not from the opening. In full mode 900 - 180 = 720 ms remain for the
 * open chest.
 */
const DONE_MS = { full: 900, lite: 260 }

interface ChestRevealProps {
  tier: ChestTier
  rewards: readonly Reward[]
  onDone: () => void
}

/** A chest that opens and shows its contents. */
export function ChestReveal({ tier, rewards, onDone }: ChestRevealProps) {
  const perf = usePerfMode()
  const [open, setOpen] = useState(perf === 'lite')
  const chest = useRef<HTMLDivElement>(null)
  // Keeps the latest `onDone` out of the effect's dependencies. Otherwise a parent that passes a
  // new function on each render would restart both timers.
  const done = useEffectEvent(onDone)

  useEffect(() => {
    let stop: (() => void) | undefined
    const opening = setTimeout(
      () => {
        setOpen(true)
        haptic('reward')
        if (perf === 'full') stop = celebrate('stars', { at: chest.current })
      },
      perf === 'full' ? SHAKE_MS : 0,
    )
    const end = setTimeout(() => done(), DONE_MS[perf])
    // After unmounting, neither timer may fire. `stop` is set only once the stars have started,
    // hence the optional call.
    return () => {
      clearTimeout(opening)
      clearTimeout(end)
      stop?.()
    }
  }, [perf])

  return (
    <div className="flex flex-col items-center gap-3">
      <div ref={chest} className={open ? undefined : 'chest-shake'}>
        <ChestArt tier={tier} open={open} size={tier === 'season' ? 96 : 72} />
      </div>
      <ul className="flex min-h-8 flex-wrap justify-center gap-x-4 gap-y-2">
        {open &&
          sortRewards(rewards).map((reward, k) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two rewards may be equal
            <li key={k} className="chest-loot flex items-center gap-1.5" style={{ animationDelay: `${200 + 80 * k}ms` }}>
              {reward.kind === 'coin' || reward.kind === 'gem' ? (
                <>
                  <RewardIcon kind={reward.kind} size={22} />
                  <span className="h3">
                    <CountUp to={reward.amount ?? 0} />
                  </span>
                </>
              ) : (
                <RewardChip reward={reward} size={22} strong />
              )}
            </li>
          ))}
      </ul>
    </div>
  )
}
