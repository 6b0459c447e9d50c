import { create } from 'zustand'
import { routeForLink } from '#/core/links/deepLinks'
import { resetPerUser } from '#/core/storage/persistedStore'
import { isPathWithin } from '#/lib/isPathWithin'
import { textOf } from '#/lib/readFields'
import type { NotificationItem } from './notificationItem'
import { useNotificationsStore } from './notificationsStore'
import { type PushMessage, pushPlugin } from './pushPlugin'
import { isKnownType, notificationSpec, parseTag } from './registry'

/** The path of the current screen. */
export const useCurrentPath = create<{ path: string }>()(() => ({ path: '/' }))

const pathOf = (route: string) => route.split('?')[0]!

/** The tab or area that a route belongs to. */
export const routeRoot = (route: string): string => `/${pathOf(route).split('/')[1] ?? ''}`

/**
 * Whether the screen at `at` already shows what a route leads to. The home screen never counts, because it shows a little of everything. A
 * conversation doesn't show the others.
 */
export function routeOwns(route: string, alsoOwns: readonly string[] = [], at = useCurrentPath.getState().path): boolean {
  const [place, here] = [pathOf(route), pathOf(at)]
  const isShown = place === '/messages' ? here === place : place !== '/' && isPathWithin(here, place)
  return isShown || alsoOwns.some((owner) => isPathWithin(here, owner))
}

/** Areas with something new since the user was last there. */
export const useRouteDots = create<{ roots: readonly string[] }>()(() => ({ roots: [] }))
resetPerUser(useRouteDots)

export const markRouteDot = (root: string): void =>
  useRouteDots.setState((dots) => (dots.roots.includes(root) ? dots : { roots: [...dots.roots, root] }))
export const clearRouteDot = (root: string): void =>
  useRouteDots.setState((dots) => (dots.roots.includes(root) ? { roots: dots.roots.filter((marked) => marked !== root) } : dots))

/** The type and link of a notification in the tray. Android returns those that it has shown itself without their data. */
function subjectOf({ tag, data }: PushMessage) {
  if (isKnownType(data?.type)) return { type: data.type, link: textOf(data.link) }
  const known = !data?.type && tag ? parseTag(tag) : null
  return known && { type: known.type, link: notificationSpec(known.type).link(known.params) }
}

/** Removes the phone's notifications about what the user is about to see. */
export const clearOwnedDelivered = (entered: string): Promise<void> =>
  clearDelivered((message) => {
    const subject = subjectOf(message)
    const route = routeForLink(subject?.link ?? '')
    return subject !== null && route !== null && routeOwns(route, notificationSpec(subject.type).alsoOwns, entered)
  })

/** Removes all of the app's notifications from the phone's tray. */
export const clearTray = (): Promise<void> => clearDelivered(() => true)

export const itemIdOf = ({ id, data }: PushMessage) => textOf(data?.id) ?? id ?? ''

const tagOf = ({ type, params }: NotificationItem) => notificationSpec(type).collapse(params)

/** Whether a notification in the tray is about this item. Those that Android has shown itself have only their tag in common with it. */
const isAbout = (message: PushMessage, item: NotificationItem): boolean =>
  itemIdOf(message) === item.id || (!message.data?.type && message.tag === tagOf(item))

/** Whether a later item may have taken its place in the tray, for example the next message of the conversation. */
const isReplaced = (item: NotificationItem) =>
  useNotificationsStore.getState().feed.some((other) => other.at > item.at && tagOf(other) === tagOf(item))

/** Removes single notifications from the phone's tray. */
export const clearDeliveredItems = (items: readonly NotificationItem[]): Promise<void> =>
  clearDelivered((message) => items.some((item) => isAbout(message, item) && (itemIdOf(message) === item.id || !isReplaced(item))))

const readTray = async () => (await pushPlugin()?.getDeliveredNotifications?.())?.notifications ?? []

/** Whether the phone's tray shows an item, which arrived as a push while the app was in the background. */
export const isInTray = async (item: NotificationItem): Promise<boolean> =>
  (await readTray().catch(() => [])).some((message) => isAbout(message, item))

async function clearDelivered(which: (message: PushMessage) => boolean): Promise<void> {
  try {
    const delivered = (await readTray()).filter(which)
    if (delivered.length)
      await pushPlugin()?.removeDeliveredNotifications?.({
        notifications: delivered.map(({ id, tag, data }) => ({ id: id ?? '', tag: tag ?? data?.tag })),
      })
  } catch {
    // they stay in the tray
  }
}

/** Notes where the user is, and removes the marks and notifications for that place. */
export function trackRoute(path: string): void {
  useCurrentPath.setState({ path })
  clearRouteDot(routeRoot(path))
  void clearOwnedDelivered(path)
}
