import { onNotification } from '#/notifications/onNotification'
import { loadUnseenGifts } from '#/rewards/gifts/giftInventory'

/** Gifts that come while the app is open are announced as notifications. The answer ends the watch. */
export const watchGiftArrivals = (): (() => void) => onNotification('gift.received', () => loadUnseenGifts(true))
