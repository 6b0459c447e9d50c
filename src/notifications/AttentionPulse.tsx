import { useEffect } from 'react'
import { useAttentionStore, watchPermissions } from '#/core/device/attentionStore'
import { useAttention } from './attention'
import { useAttentionMark } from './attentionMark'

/** How long a badge pulses for a new reason. */
const PING_MS = 3400

/** Draws nothing: it tells the tab bar, and remembers which reasons have pinged. `active`: the badge is on screen. */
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
