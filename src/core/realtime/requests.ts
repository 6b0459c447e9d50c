import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { getSocketId } from '#/core/net/request/socketId'
import { newId } from '#/lib/newId'
import { forceReconnect, isChannelSubscribed, onChannelReady, onRealtimeReply, type RealtimeReply, sendFrame } from './socket'

const RESEND_MS = 3500
const GIVE_UP_MS = 15_000

/** Sends a message of any game, which the server calls `kv:ludo`. Returns false if its channel isn't subscribed, and then nothing was sent. */
export const sendClientEvent = (channel: string, data: object): boolean =>
  isChannelSubscribed(channel) && sendFrame('kv:ludo', data, channel)

const settlers = new Map<string, (reply: RealtimeReply) => void>()
onRealtimeReply((reply) => settlers.get(String(reply.request_id))?.(reply))

/**
 * Sends a request over the socket. It is repeated every few seconds and after a reconnect, so the server recognises it by its `request_id`.
 * Rejects with `socket_not_ready`, `socket_timeout` or the server's own error.
 */
export function socketRequest(channel: string, frame: object): Promise<RealtimeReply> {
  const id = newId()
  const data = { ...frame, request_id: id }
  const startedAt = serverNow()
  return new Promise((resolve, reject) => {
    if (!isChannelSubscribed(channel)) return reject(new Error('socket_not_ready'))
    let timer: ReturnType<typeof setTimeout> | undefined
    let sentOn: string | null = null
    let stopListening = () => {}
    const endRequest = () => {
      clearTimeout(timer)
      settlers.delete(id)
      stopListening()
    }
    const sendAttempt = () => {
      clearTimeout(timer)
      if (elapsedSince(startedAt) >= GIVE_UP_MS) {
        endRequest()
        reject(new Error('socket_timeout'))
        // Closes the silent connection, unless there is a newer one, or only this channel was lost.
        if (isChannelSubscribed(channel) && sentOn === getSocketId()) forceReconnect()
        return
      }
      if (sendClientEvent(channel, data)) sentOn = getSocketId()
      timer = setTimeout(sendAttempt, RESEND_MS)
    }
    settlers.set(id, (reply) => {
      endRequest()
      if (reply.error) reject(new Error(String(reply.error)))
      else resolve(reply)
    })
    // Runs at once, because the channel is subscribed, and again after every reconnect.
    stopListening = onChannelReady(sendAttempt, channel)
  })
}
