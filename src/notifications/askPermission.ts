import { elapsedSince } from '#/core/clock/serverClock'
import { trackEvent } from '#/lib/analytics'
import { DAY } from '#/lib/time'
import { useOutbox } from '#/messages/store/send/outboxStore'
import { useLikesStore } from '#/people/likesStore'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { useNotificationsStore } from './notificationsStore'
import { pushPlugin, registerForPushes } from './pushPlugin'
import { registerServiceWorker, webPushSupported } from './serviceWorker'

/** `prompt`: the user hasn't been asked yet. `unknown`: the state can't be read. */
export type NotificationPermissionState = 'granted' | 'denied' | 'prompt' | 'unknown'
/**
 * The trigger of the permission prompt: the list of conversations or a written message, a like, a held place in a queue, or a button in the
 * settings. The first steps don't ask, because the user hasn't met anybody yet.
 */
type AskMoment = 'first-message' | 'first-like' | 'held-place' | 'profile-done' | 'manual'

const MAX_SOFT_DECLINES = 2
const MAX_ASKS = 2
const ASK_INTERVAL_MS = 7 * DAY

export function webNotificationPermission(): NotificationPermissionState | 'unsupported' {
  if (!webPushSupported()) return 'unsupported'
  return Notification.permission === 'default' ? 'prompt' : Notification.permission
}

const stateOf = (answer: string): NotificationPermissionState => (answer === 'granted' || answer === 'denied' ? answer : 'prompt')

/** Never asks the user and never fails. */
export async function notificationPermission(): Promise<NotificationPermissionState> {
  const plugin = pushPlugin()
  if (!plugin) {
    const state = webNotificationPermission()
    return state === 'unsupported' ? 'unknown' : state
  }
  try {
    return stateOf((await plugin.checkPermissions()).receive)
  } catch {
    return 'unknown'
  }
}

/** Whether the app may ask by itself: at most twice, a week apart. */
export async function shouldAskNotifications(moment: AskMoment): Promise<boolean> {
  if (moment === 'manual') return false
  const state = await notificationPermission()
  // The count may move to a new phone with a backup, and must not keep the app from asking there.
  if (state === 'granted') useNotificationsStore.getState().forgetAsks()
  if (state !== 'prompt') return false
  const { asked, lastAt, declinedSoft } = useNotificationsStore.getState().permission
  if (declinedSoft >= MAX_SOFT_DECLINES || asked >= MAX_ASKS) return false
  return asked === 0 || elapsedSince(lastAt) >= ASK_INTERVAL_MS
}

/** Asks by itself, when no other interruption is open. */
export async function offerNotifications(moment: AskMoment): Promise<void> {
  if (await shouldAskNotifications(moment)) whenFree('permission', () => askNotificationPermission(moment))
}

/** Also asks whoever has written to somebody or liked them. They wait for an answer, and may never open the inbox. */
export function watchFirstContacts(): void {
  useOutbox.subscribe(({ entries }, before) => entries.length > before.entries.length && void offerNotifications('first-message'))
  useLikesStore.subscribe(({ ids }, before) => ids.length > before.ids.length && void offerNotifications('first-like'))
}

/** Shows the system's dialog. `unknown`: that wasn't possible. */
export async function askNotificationPermission(moment: AskMoment): Promise<NotificationPermissionState> {
  const plugin = pushPlugin()
  if (!plugin) {
    const answer = await askWebNotificationPermission(moment)
    return answer === 'unsupported' ? 'unknown' : answer
  }
  useNotificationsStore.getState().noteAsk()
  trackEvent('notification_permission_ask', { moment })
  const result = await plugin.requestPermissions().then(
    ({ receive }) => stateOf(receive),
    () => 'unknown' as const,
  )
  trackEvent('notification_permission_result', { moment, result })
  if (result === 'granted') void registerForPushes()
  return result
}

export async function askWebNotificationPermission(moment: AskMoment): Promise<NotificationPermissionState | 'unsupported'> {
  if (!webPushSupported()) return 'unsupported'
  useNotificationsStore.getState().noteAsk()
  trackEvent('notification_permission_ask', { moment, surface: 'web' })
  let result: NotificationPermissionState
  try {
    // The user may close the question without a choice.
    result = stateOf(await Notification.requestPermission())
  } catch {
    return 'denied'
  }
  trackEvent('notification_permission_result', { moment, result, surface: 'web' })
  if (result === 'granted') await registerServiceWorker()
  return result
}
