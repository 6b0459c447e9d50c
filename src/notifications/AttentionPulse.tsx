import { useEffect } from 'react'
import { useAttentionStore, watchPermissions } from '#/core/device/attentionStore'
import { useAttention } from './attention'
import { useAttentionMark } from './attentionMark'

/** As long as a badge pings for a new reason. */
const PING_MS = 3400

/** Draws nothing: it tells the tab bar, and remembers which reasons have pinged. */
export function AttentionPulse() {
  const { act, sig } = useAttention()
  useEffect(watchPermissions, [])
  useEffect(() => useAttentionMark.setState({ act }), [act])
  useEffect(() => {
    if (!sig) return
    const timer = setTimeout(() => useAttentionStore.getState().pulse(sig), PING_MS)
    return () => clearTimeout(timer)
  }, [sig])
  return null
}
