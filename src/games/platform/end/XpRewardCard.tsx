import { useEffect, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { playSfx } from '#/core/sound/sfx'
import { CountUp } from '#/rewards/CountUp'
import { levelOf, TOP_XP, useProgressStore } from '#/rewards/level/progressStore'
import { refreshHoldings } from '#/rewards/refreshHoldings'
import { useReducedMotion } from '#/ui/kit/animation/useReducedMotion'
import { LevelCard } from './LevelCard'
import { slideIn } from './slideIn'

const GAIN_MS = 1100
/** When a level is reached, the bar fills up, pauses, and continues in the next level. */
const UP_MS = 850
const REST_MS = 260
const ON_MS = 800

const levelProgress = (xp: number) => {
  const { level, into, need } = levelOf(xp)
  return { level, share: into / need }
}

/**
 * The XP before and after the match. The phone may have read the account's XP before or after the server paid the reward. So it is read
 * again, and `assumed` counts until then.
 */
function useXpSpan(assumed: number | null, gained: number): [from: number, to: number] {
  const current = useProgressStore(({ xp }) => xp)
  const [known, setKnown] = useState<number | null>(null)
  useEffect(() => {
    void refreshHoldings().then((isRead) => isRead && setKnown(Math.max(0, useProgressStore.getState().xp - gained)))
  }, [gained])
  if (assumed === null) return [current, current]
  // At the top level, the account's XP no longer grows.
  if (assumed >= TOP_XP) return [assumed, assumed]
  const from = known ?? assumed
  return [from, from + gained]
}

interface XpRewardCardProps {
  /**
   * The phone's estimate. With an account, the server's XP replaces it. Null for an earlier match: the user may have earned more since, so
   * the card claims no new level.
   */
  xpBefore: number | null
  gained: number
  /** Delay in ms before the number and the bar start. */
  delay: number
  /** Without its own card, for use inside another one. */
  bare?: boolean
}

/** The experience earned in a match, and the resulting level. */
export function XpRewardCard({ xpBefore: assumed, gained, delay, bare }: XpRewardCardProps) {
  const still = useReducedMotion()
  const [xpBefore, xp] = useXpSpan(assumed, gained)
  const [shown, setShown] = useState({ ...levelProgress(xpBefore), ms: 0 })
  const reached = levelProgress(xp).level > levelProgress(xpBefore).level

  useEffect(() => {
    if (still) return
    const [from, to] = [levelProgress(xpBefore), levelProgress(xp)]
    setShown({ ...from, ms: 0 })
    const rises = to.level > from.level
    const steps: [at: number, step: () => void][] = rises
      ? [
          [delay, () => setShown({ level: from.level, share: 1, ms: UP_MS })],
          [
            delay + UP_MS,
            () => {
              haptic('success')
              playSfx('unlock')
              setShown({ level: to.level, share: 0, ms: 0 })
            },
          ],
          [delay + UP_MS + REST_MS, () => setShown({ ...to, ms: ON_MS })],
        ]
      : [[delay, () => setShown({ ...to, ms: GAIN_MS })]]
    const timers = steps.map(([at, step]) => setTimeout(step, at))
    return () => timers.forEach(clearTimeout)
  }, [xpBefore, xp, delay, still])

  return (
    <div {...slideIn(delay)}>
      <LevelCard
        xp={xp}
        reached={reached}
        shown={still ? undefined : shown}
        bare={bare}
        gain={
          <b dir="ltr" className="h1 text-live">
            +<CountUp to={gained} ms={GAIN_MS} delay={delay} />
          </b>
        }
      />
    </div>
  )
}
