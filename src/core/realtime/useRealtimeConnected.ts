/*
 * Turns the socket module's notifications into React state, for the connection as a whole and for
 * a single channel.
 */
import { useEffect, useState } from 'react'
import { isChannelSubscribed, isRealtimeConnected, onChannelReady, onRealtimeConnection } from './socket'

export function useRealtimeConnected(): boolean {
  const [connected, setConnected] = useState(isRealtimeConnected)
  // The stop function that onRealtimeConnection returns becomes the effect's cleanup.
  useEffect(() => onRealtimeConnection(setConnected), [])
  return connected
}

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
      // Forgets the name too: after switching from a to b and back, a must be reported ready anew.
      setReady({})
    }
  }, [channel])
  return !!channel && ready.channel === channel
}
