/*
 * Stores the name of the channel that became ready rather than a boolean, and compares it with the
 * current argument at render.
 */
import { useEffect, useState } from 'react'
import { isChannelSubscribed, onChannelReady, onRealtimeConnection } from './socket'

/** Whether a channel's events arrive: it is subscribed, and the connection works. */
export function useChannelReady(channel: string | null | undefined): boolean {
  const [ready, setReady] = useState<{ channel?: string | null }>(() => (channel && isChannelSubscribed(channel) ? { channel } : {}))
  useEffect(() => {
    if (!channel) return
    const stopReady = onChannelReady(() => setReady({ channel }), channel)
    const stopConnection = onRealtimeConnection((connected) => {
      if (!connected) setReady({})
    })
    return () => {
      stopReady()
      stopConnection()
      setReady({})
    }
  }, [channel])
  // On a change from a to b, state still holds a, so this is false before the effects have run.
  return !!channel && ready.channel === channel
}
