import { haptic } from '#/core/device/haptics'
import { trackEvent } from '#/lib/analytics'
import { numberOf } from '#/lib/readFields'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { getLocale } from '#/ui/i18n/locale'
import { type TextKey, type TextValues, translate } from '#/ui/i18n/translate'
import { clearAlert, pushAlert } from '#/ui/kit/alertStore'
import { destinationOf, routeOf } from './destination'
import { navigateTo } from './navigateTo'
import type { NotificationItem } from './notificationItem'
import { seeNotifications } from './notificationsApi'
import { useNotificationsStore } from './notificationsStore'
import { notificationText, sayLine } from './notificationText'
import { markRouteDot, routeOwns, routeRoot } from './ownership'
import { isKnownType, notificationSpec } from './registry'

/** For code outside the screens. */
export const translateNow = (key: TextKey, values?: TextValues): string => translate(getLocale(), key, values)

/** Tells the person of something while the app is open: as loudly as it deserves, and not at all where they see it already. */
export function presentNotification(item: NotificationItem): void {
  useNotificationsStore.getState().receive([item])
  const { id, type } = item
  if (!isKnownType(type)) return
  const { channel, tier, alsoOwns } = notificationSpec(type)
  const route = routeOf(item)
  trackEvent('notification_receive', { type, channel, tier })
  if (!route) return
  if (routeOwns(route, alsoOwns)) clearAlert(id)
  else if (tier === 'pulse') markRouteDot(routeRoot(route))
  // The texts may still be on their way when the app has just come to the front.
  else if (tier === 'toast') loadTexts().then(() => show(item), console.warn)
}

function show(item: NotificationItem): void {
  const { id, type, params } = item
  const locale = getLocale()
  const { title, body, vars, tone, avatar, name } = notificationText(item, locale)
  const threadId = numberOf(Number(params.threadId))
  haptic(type === 'message.new' ? 'message' : tone === 'love' ? 'success' : 'light')
  pushAlert({
    id,
    title: sayLine(locale, title, vars),
    body: body && sayLine(locale, body, vars),
    avatar,
    name,
    tone,
    replyLabel: translateNow('chat.act.reply'),
    sendLabel: translateNow('msg.composer.send'),
    onPress: async () => {
      trackEvent('notification_open', { type, surface: 'pill' })
      seeNotifications([id])
      const place = await destinationOf(item)
      if (place) navigateTo(place)
    },
    reply:
      type === 'message.new' && threadId
        ? (text) => {
            trackEvent('notification_reply', { type, surface: 'pill' })
            seeNotifications([id])
            void answer(threadId, text)
          }
        : undefined,
  })
}

async function answer(threadId: number, text: string): Promise<void> {
  const [{ ensureThread }, { useMessages }, outbox] = await Promise.all([
    import('#/messages/store/sync'),
    import('#/messages/store/messagesStore'),
    import('#/messages/store/outbox'),
  ])
  if (await ensureThread(threadId)) return useMessages.getState().send(threadId, text)
  // It waits in its conversation, and goes as soon as it can.
  outbox.post(threadId, text, {})
  pushAlert({
    id: `reply.${threadId}`,
    title: translateNow('chat.state.failed'),
    body: text,
    tone: 'warning',
    onPress: () => navigateTo(`/messages/${threadId}`),
  })
}
