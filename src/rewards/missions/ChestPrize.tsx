import { useEffect, useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { getPerfMode } from '#/core/device/perfMode'
import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { useBackClose } from '#/ui/navigation/backStack'
import { useOverlayActivity } from '#/ui/navigation/interruptions/whenFree'
import { ChestReveal } from '../ChestReveal'
import type { Reward } from '../reward'
import type { ChestTier } from '../toys'
import { flyRewards } from '../walletFlight'

interface ChestPrizeProps {
  tier: ChestTier
  rewards: readonly Reward[]
  onDone: () => void
}

/** Shows the opening of the daily chest on the whole screen. Other celebrations wait. */
export function ChestPrize({ tier, rewards, onDone }: ChestPrizeProps) {
  const t = useT()
  const box = useRef<HTMLDivElement>(null)
  const button = useRef<HTMLButtonElement>(null)
  useOverlayActivity('hold')
  function collectPrize(): void {
    haptic('select')
    flyRewards(box.current, rewards, getPerfMode() === 'lite')
    onDone()
  }
  useBackClose(true, collectPrize)
  useEffect(() => button.current?.focus({ preventScroll: true }), [])
  return (
    <div role="dialog" aria-modal="true" aria-label={t('missions.chest.prize')} data-theme="dark" className="mission-prize">
      <div ref={box} className="mission-loot">
        <ChestReveal tier={tier} rewards={rewards} onDone={() => {}} />
      </div>
      <h2 className="h1">{t('missions.chest.prize')}</h2>
      <Button ref={button} variant="gold" size="lg" className="w-full max-w-80" onClick={collectPrize}>
        {t('missions.done')}
      </Button>
    </div>
  )
}
