import { routeForLink, safeRoute } from '#/core/links/deepLinks'

/** The data of a push message. All fields are strings. */
type PushPayload = Partial<
  Record<
    'title' | 'body' | 'avatar' | 'picture' | 'tag' | 'type' | 'alertOnce' | 'groupAlert' | 'style' | 'at' | 'link' | 'params' | 'actions',
    string
  >
>

/** Data for when the notification is tapped. */
export interface NotificationData {
  link: string
  type: string
  params: string
  tag: string
}

const ACTION_LABEL: Record<string, string> = {
  reply: 'پاسخ',
  markRead: 'خواندم',
  accept: 'قبول',
  decline: 'رد',
  roll: 'انداختن تاس',
  claim: 'دریافت',
}

/** There is only space for two buttons. */
export function buildActions(ids = ''): { action: string; title: string }[] {
  const actions = ids
    .split(',')
    .map((id) => id.trim())
    .filter((id) => Object.hasOwn(ACTION_LABEL, id))
  return actions.slice(0, 2).map((action) => ({ action, title: ACTION_LABEL[action]! }))
}

/** Push messages may only open links and paths of the app. */
const innerLink = (link: string) => (routeForLink(link) ? link : safeRoute(link))

/** Converts a push message to a notification. */
export function notificationOf(push: PushPayload) {
  const { type = '', params = '', tag = '' } = push
  return {
    title: push.title || 'کیورا',
    options: {
      body: push.body ?? '',
      badge: '/icons/notif-badge.png',
      icon: push.avatar || '/icons/icon-192.png',
      image: push.picture,
      tag: tag || type || 'kv',
      renotify: push.alertOnce !== '1',
      silent: push.groupAlert === 'summary',
      requireInteraction: push.style === 'progress',
      timestamp: Number(push.at) || Date.now(),
      data: { link: innerLink(push.link ?? '/'), type, params, tag } satisfies NotificationData,
      actions: buildActions(push.actions),
    },
  }
}
