import { onRealtimeEvent } from '#/core/realtime/socket'
import { fieldsOf } from '#/lib/readFields'
import { loadUnseenGifts } from './giftInventory'

/** Gifts that come while the app is open are announced as notifications. The answer ends the watch. */
export function watchGiftArrivals(): () => void {
  return onRealtimeEvent((_, { name, data }) => {
    const { type } = fieldsOf(fieldsOf(data).notification)
    if (name === 'notification.new' && type === 'gift.received') void loadUnseenGifts(true)
  })
}
