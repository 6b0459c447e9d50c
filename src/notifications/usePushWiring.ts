import { useEffect } from 'react'
import { useLocation } from 'react-router'
import { useQuickStartStore } from '#/account/quickStartStore'
import { canOpenQuickStart } from '#/account/setup/quickStartGate'
import { onPluginEvent } from '#/core/device/pluginEvents'
import { loadTexts } from '#/core/i18n/dictionaries'
import { subscribeLocale } from '#/core/i18n/locale'
import { routeForLink } from '#/core/links/deepLinks'
import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { onRealtimeEvent } from '#/core/realtime/socket'
import { currentSessionId, hasSession } from '#/core/session/tokens'
import { perUserMemory, phoneKey } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'
import { codeWord, trackEvent } from '#/lib/analytics'
import { fnv1a } from '#/lib/fnv1a'
import { isInBackground, onForeground } from '#/lib/foreground'
import { listOf, numberOf, textOf } from '#/lib/readFields'
import { pause, SECOND } from '#/lib/time'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { type ChannelId, NOTIF_CHANNEL_ORDER, NOTIFICATION_CHANNELS } from './channels'
import { destinationOf, openDestination } from './destination'
import { setNavigator } from './navigateTo'
import { type NotificationItem, normalizeNotification } from './notificationItem'
import { markNotificationsSeen } from './notificationsApi'
import { useNotificationsStore } from './notificationsStore'
import { isInTray, itemIdOf, routeRoot, trackRoute } from './ownership'
import { parsePushNotification } from './parsePushNotification'
import { presentNotification, sendReply, translateNow } from './presentNotification'
import { type PushMessage, pushPlugin, registerForPushes } from './pushPlugin'
import { hasPushToken, isReachedByPushes, listenForPushToken } from './registerDevice'
import { notificationSpec, tapEventData } from './registry'
import { listenServiceWorker, registerServiceWorker } from './serviceWorker'

const CHANNEL_IMPORTANCE = { min: 1, low: 2, default: 3, high: 4 } as const
/** On a private channel, the locked phone shows that something has come, but not its text. */
const CHANNEL_VISIBILITY = { private: 0, public: 1 } as const

async function createChannel(id: ChannelId): Promise<void> {
  const { lockscreen, importance, vibrate } = NOTIFICATION_CHANNELS[id]
  await pushPlugin()?.createChannel?.({
    id,
    name: translateNow(`notif.channel.${id}`),
    description: translateNow(`notif.channel.${id}.about`),
    importance: CHANNEL_IMPORTANCE[importance],
    visibility: CHANNEL_VISIBILITY[lockscreen],
    vibration: vibrate,
    lights: false,
  })
}

/**
 * Creates the channels that the phone's settings list, or renames them. The shell creates the one for messages, whose notifications it also
 * shows.
 */
export async function createPushChannels(): Promise<void> {
  if (!pushPlugin()?.createChannel) return
  await loadTexts().catch(() => {})
  for (const id of NOTIF_CHANNEL_ORDER) if (id !== 'messages') await createChannel(id).catch(() => {})
}

/** Runs at the start and whenever the user returns, because they may have allowed notifications in the phone's settings. */
async function registerIfAllowed(): Promise<void> {
  if (hasPushToken()) return
  const allowed = await pushPlugin()
    ?.checkPermissions()
    .catch(() => null)
  if (allowed?.receive === 'granted') await registerForPushes()
}

/** The newest taps on notifications, one per line. The one that has started the app comes again whenever Android has ended the app. */
const TAPPED_KEY = phoneKey('kv.push.tapped')
const MAX_TAPS = 50
const storedTaps = () => readText(TAPPED_KEY)?.split('\n') ?? []
const storeTap = (tap: string) => writeText(TAPPED_KEY, [tap, ...storedTaps()].slice(0, MAX_TAPS).join('\n'))
/** Also contains answers that are still being queued. */
const knownTaps = new Set(storedTaps())

/** Handles a tap on one of the phone's notifications, or an answer that the user has typed in it. */
async function handleTap(notification: PushMessage, answer: string | null): Promise<void> {
  const id = itemIdOf(notification)
  // This stays on the phone after a sign-out, so it doesn't contain the answer itself.
  const tap = answer ? `${id} ${fnv1a(answer)}` : id
  if (tap && knownTaps.has(tap)) return
  knownTaps.add(tap)
  // It may have been meant for a user who has signed out. If Android hands it over again, it mustn't open for the next one.
  if (!hasSession()) return storeTap(tap)
  const isStillHere = guardNavigation()
  const item = parsePushNotification(notification)
  const threadId = numberOf(Number(item?.params.threadId))
  if (item) {
    useNotificationsStore.getState().receive([{ ...item, seen: true }])
    void markNotificationsSeen([item.id])
  }
  if (item && threadId && answer) {
    trackEvent('notification_reply', { type: item.type, surface: 'system' })
    await sendReply(threadId, answer, item.at, true)
    // Not before the answer itself is stored, because the phone may end the app.
    return storeTap(tap)
  }
  storeTap(tap)
  if (item) trackEvent('notification_open', { type: item.type, surface: 'system' })
  const link = textOf(notification.data?.link) ?? ''
  const path = item ? await destinationOf(item, link) : routeForLink(link)
  if (!path || !isStillHere()) return
  trackEvent('deeplink_open', { from: 'push', path: codeWord(routeRoot(path)) })
  if (canOpenQuickStart()) {
    // The first steps would cover the page. The user finds their questions on the profile page, too.
    useQuickStartStore.getState().dismiss()
    // A link that has waited for their end opens first, and is below the page.
    await pause(0)
  }
  openDestination(item, path)
}

/** Handles the notification buttons that were pressed before the page had loaded. */
export function replayPendingNotificationActions(): void {
  const boot = (globalThis as { KVBoot?: { pendingActions?: () => string } }).KVBoot
  let actions: Record<string, unknown>[] | null
  try {
    actions = listOf(JSON.parse(boot?.pendingActions?.() ?? '[]'), 'object')
  } catch {
    return
  }
  for (const entry of actions ?? []) {
    trackEvent('notification_open', { ...tapEventData(entry), surface: 'action' })
    dispatchEvent(new CustomEvent('kv:notification-action', { detail: entry }))
    const answer = textOf(entry.text)
    if (answer) void handleTap({ data: entry }, answer)
  }
}

type Way = 'push' | 'socket'
/** How each notification arrived first, by its id. If it arrives the other way too, it is ignored. */
const ways = perUserMemory(() => new Map<string, Way>())

function presentOnce(item: NotificationItem, way: Way): void {
  const first = ways().get(item.id) ?? way
  ways().set(item.id, first)
  if (first === way) presentNotification(item)
}

/** How long the socket waits for the push. On some networks, the phone's push service can't be reached. */
export const PUSH_TIMEOUT = { ms: 5 * SECOND }

/**
 * Shows notifications for which no push arrives, for example because the user hasn't allowed them. Channels that are switched off stay
 * silent.
 */
const listenToSocket = (): (() => void) =>
  onRealtimeEvent((_, { name, notification }) => {
    if (name !== 'notification.new') return
    const item = normalizeNotification(notification)
    const sessionId = currentSessionId()
    const showItem = () => {
      const isWanted = useNotificationsStore.getState().channels[notificationSpec(item.type).channel]
      if (isWanted && sessionId === currentSessionId()) presentOnce(item, 'socket')
    }
    if (!isReachedByPushes()) return showItem()
    // While the app is open, its pushes don't go to the tray, which may still show an earlier one of the same conversation.
    const wasAway = isInBackground()
    setTimeout(async () => (wasAway && (await isInTray(item))) || showItem(), PUSH_TIMEOUT.ms)
  })

function listenToPhone(): () => void {
  const plugin = pushPlugin()
  if (!plugin) return () => {}
  const cleanups = [
    onPluginEvent<{ value: string }>(plugin, 'registration', ({ value }) =>
      dispatchEvent(new CustomEvent('kv:push-token', { detail: value })),
    ),
    onPluginEvent(plugin, 'registrationError', () => trackEvent('notification_permission_result', { result: 'transport_unavailable' })),
    onPluginEvent<PushMessage>(plugin, 'pushNotificationReceived', (message) => {
      const item = parsePushNotification(message)
      if (item) presentOnce(item, 'push')
    }),
    onPluginEvent<{ notification: PushMessage; inputValue?: string }>(
      plugin,
      'pushNotificationActionPerformed',
      ({ notification, inputValue }) => handleTap(notification, textOf(inputValue)),
    ),
  ]
  void createPushChannels()
  cleanups.push(subscribeLocale(createPushChannels))
  void registerIfAllowed()
  cleanups.push(onReturnOrReconnect(registerIfAllowed))
  replayPendingNotificationActions()
  return () => {
    for (const end of cleanups) end()
  }
}

/** Connects the app to pushes, on a phone and in a browser. */
export function usePushWiring(): void {
  const navigate = useNavigate()
  const { pathname } = useLocation()
  useEffect(() => {
    setNavigator(navigate)
    return () => setNavigator(null)
  }, [navigate])
  useEffect(() => {
    trackRoute(pathname)
    // Notifications about the open page may have come while the app was in the background.
    return onForeground(() => trackRoute(pathname))
  }, [pathname])
  useEffect(() => {
    listenForPushToken()
    void registerServiceWorker()
    const cleanups = [listenServiceWorker(), listenToPhone(), listenToSocket()]
    return () => {
      for (const end of cleanups) end()
    }
  }, [])
}
