/*
 * Lets the user step the stake of the next spin down or up, with its price or the word for free in
 * between. The stake comes in as a property and the buttons change it in the wheel store, from
 * where it returns through the parent.
 */
import { Minus, Plus } from 'lucide-react'
import { haptic } from '#/core/device/haptics'
import { useDir, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { useWheelStore } from './wheelStore'
import { spinGemCost, useWheelTables } from './wheelTables'

interface StakeStepperProps {
  stake: number
  isFree: boolean
  busy: boolean
}

/** Chooses how many gems the next spin costs. A higher stake makes all prizes bigger. */
export function StakeStepper({ stake, isFree, busy }: StakeStepperProps) {
  const t = useT()
  const dir = useDir()
  const tables = useWheelTables()
  // A stake is an index into the table's stakes, so with five of them the valid range is 0 to 4.
  // The buttons are disabled at both ends.
  const last = tables.stakes.length - 1
  function changeStake(by: 1 | -1): void {
    // Reaching the highest stake feels stronger than the other steps: with `last` at 4, the step
    // from 3 to 4 gives the reward haptic.
    haptic(stake + by === last ? 'reward' : 'select')
    useWheelStore.getState().stepStake(by)
  }
  // Keeps minus on the left and plus on the right in right-to-left languages too. The price inside
  // gets the direction of the interface back.
  return (
    <div dir="ltr" className="flex items-center gap-2.5">
      <PlainButton className="wheel-step" aria-label={t('wheel.stake.less')} disabled={busy || stake <= 0} onClick={() => changeStake(-1)}>
        <Minus size={20} strokeWidth={2.6} aria-hidden="true" />
      </PlainButton>
      <output dir={dir} className="wheel-stake h3 tabular-nums">
        {isFree ? (
          <span className="text-success">{t('wheel.free')}</span>
        ) : (
          <CurrencySum currency="gem" value={spinGemCost(stake, tables)} size={20} />
        )}
      </output>
      <PlainButton
        className="wheel-step"
        aria-label={t('wheel.stake.more')}
        disabled={busy || stake >= last}
        onClick={() => changeStake(1)}
      >
        <Plus size={20} strokeWidth={2.6} aria-hidden="true" />
      </PlainButton>
    </div>
  )
}
