import { useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { playSfx } from '#/core/sound/sfx'
import { orElse } from '#/lib/rethrowBug'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { recheckPurchase } from '../recheckPurchase'
import { type BuyOutcome, MARKET_ERROR_KEYS } from './stall'

interface Standing {
  phase: 'idle' | 'busy' | 'done'
  /** Why the last action failed. */
  error?: (typeof MARKET_ERROR_KEYS)[keyof typeof MARKET_ERROR_KEYS]
}
const FRESH: Standing = { phase: 'idle' }

/**
 * Runs the actions of a sheet's button, which has to ignore taps while `phase` is `busy`. `pick` is the item on sale; each opening of the
 * sheet passes a new object, which resets the state. `runPurchase` resolves to true if the action has succeeded and the sheet is still open.
 * `onShort`: the user sees how much is missing, so the sheet can close.
 */
export function usePurchase<Pick>(pick: Pick, onShort: () => void) {
  const t = useT()
  const [state, setState] = useState({ pick, standing: FRESH })
  const { phase, error } = state.pick === pick ? state.standing : FRESH
  /** Also null once the user has left the screen. */
  const shown = useRef<Pick | null>(null)
  useEffect(() => {
    shown.current = pick
    return () => {
      shown.current = null
    }
  }, [pick])

  async function runPurchase(action: 'buy' | 'wear', act: () => Promise<BuyOutcome>): Promise<boolean> {
    const showStanding = (standing: Standing) => shown.current === pick && setState({ pick, standing })
    showStanding({ phase: 'busy' })
    const outcome = await act().catch(orElse<BuyOutcome>({ ok: false, why: action === 'buy' ? 'unsure' : 'failed' }))
    const isOpen = shown.current === pick
    if (outcome.ok) {
      haptic('success')
      if (action === 'buy') playSfx('buy')
      showStanding({ phase: action === 'buy' ? 'done' : 'idle' })
      return isOpen
    }
    const { why } = outcome
    if (why !== 'left') haptic('warning')
    if (why === 'left' || why === 'short') {
      showStanding(FRESH)
      if (why === 'short') onShort()
      return false
    }
    if (why === 'unsure' || why === 'owned') void recheckPurchase()
    const errorKey = MARKET_ERROR_KEYS[action === 'wear' && (why === 'failed' || why === 'refused') ? 'wear' : why]
    showStanding({ phase: 'idle', error: errorKey })
    if (!isOpen) whenFree('result', () => pushAlert({ id: 'market', title: t(errorKey), tone: 'warning' }))
    return false
  }
  return { phase, error, isUnsure: error === MARKET_ERROR_KEYS.unsure, runPurchase }
}
