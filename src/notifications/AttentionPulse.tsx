import { useEffect } from 'react'
import { useAttentionStore, watchPermissions } from '#/core/device/attentionStore'
import { useAttention } from './attention'
import { useAttentionMark } from './attentionMark'

/** How long a badge pulses for a new reason. */
const PING_MS = 3400

/**
 * Renders nothing. It updates the badge on the tab bar, and remembers for which reasons the badge has already been animated. `active`: the
 * badge is on screen.
 */
export function AttentionPulse({ active }: { active: boolean }) {
  const { act, sig } = useAttention()
  useEffect(watchPermissions, [])
  useEffect(() => useAttentionMark.setState({ act }), [act])
  useEffect(() => {
    if (!sig || !active) return
    const timer = setTimeout(() => document.hidden || useAttentionStore.getState().pulse(sig), PING_MS)
    return () => clearTimeout(timer)
  }, [sig, active])
  return null
}
