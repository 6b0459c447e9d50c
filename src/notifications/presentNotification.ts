import { firstProfilePhoto, useProfileStore } from '#/account/profileStore'
import { activeSanction, useAccountStore } from '#/core/access/accountStore'
import { elapsedSince } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { loadTexts } from '#/core/i18n/dictionaries'
import { formatNum } from '#/core/i18n/format'
import { getLocale } from '#/core/i18n/locale'
import { type TextKey, type TextValues, translate } from '#/core/i18n/translate'
import { currentSessionId, hasSession } from '#/core/session/tokens'
import { playSfx } from '#/core/sound/sfx'
import { perUserMemory } from '#/core/storage/persistedStore'
import { trackEvent } from '#/lib/analytics'
import { numberOf } from '#/lib/readFields'
import { MINUTE, SECOND } from '#/lib/time'
import type { ChatThread } from '#/messages/records'
import { isFirstMessage } from '#/messages/store/firstMessages'
import { threadWith, useMessages } from '#/messages/store/messagesStore'
import { avatarLook } from '#/ui/identity/avatars'
import { clearAlert, currentAlert, pushAlert } from '#/ui/kit/notices/alertStore'
import type { Tone } from '#/ui/kit/tones'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { isImmersed, isPlaying } from '#/ui/navigation/interruptions/kinds'
import { useSheetQueue, whenFree } from '#/ui/navigation/interruptions/whenFree'
import { destinationOf, openDestination, routeOf } from './destination'
import { navigateTo } from './navigateTo'
import { hasExpired, isFromBlocked, type NotificationItem, notifActor } from './notificationItem'
import { seeNotifications } from './notificationsApi'
import { isQuietNow, useNotificationsStore } from './notificationsStore'
import { notificationText, translateLine } from './notificationText'
import { clearDeliveredItems, markRouteDot, routeOwns, routeRoot } from './ownership'
import { hiddenByFlavour, isKnownType, notificationSpec } from './registry'

/** For code outside of components. */
export const translateNow = (key: TextKey, values?: TextValues): string => translate(getLocale(), key, values)

/** Long enough for a user who looks away for a moment. */
const MATCH_MS = 8000

/** Notifications that are waiting to be shown, oldest first. */
const waiting = perUserMemory(() => ({ items: [] as NotificationItem[], cancelled: new Set<string>() }))
/** Up to this many are shown one by one. More are combined in one line. */
const FEW = 2

/**
 * Shows a notification while the app is open, in the form that its type requires and as soon as interruptions are allowed. It isn't shown
 * if the user already sees its subject.
 */
export function presentNotification(item: NotificationItem): void {
  // It was meant for a user who has signed out.
  if (!hasSession()) return
  useNotificationsStore.getState().receive([item])
  const { id, type } = item
  if (!isKnownType(type) || hiddenByFlavour(type) || isFromBlocked(item)) return
  const { channel, tier, ownSheet } = notificationSpec(type)
  const route = routeOf(item)
  trackEvent('notification_receive', { type, channel, tier })
  if (!route) return
  if (isOnScreen(item, route)) clearAlert(id)
  else if (tier === 'pulse') markRouteDot(routeRoot(route))
  else if (tier !== 'toast' || ownSheet || isSeen(id) || inviterChat(item)?.muted || (isOfTable(item) && isAnnouncedElsewhere(item))) return
  else if (currentAlert()?.id === id) void showNotice(item)
  else {
    waiting().items.push(item)
    queueNotices()
  }
}

/** Cancels notices, whether they are shown or still waiting. */
export function cancelNotices(ids: readonly string[]): void {
  for (const id of ids) {
    waiting().cancelled.add(id)
    clearAlert(id)
  }
}

/** The items that a list has and the earlier one lacks. */
function addedItems(items: readonly NotificationItem[], before: readonly NotificationItem[]): NotificationItem[] {
  const known = new Set(before.map(({ id }) => id))
  return items.filter(({ id }) => !known.has(id))
}
const seenItems = (items: readonly NotificationItem[]) => items.filter(({ seen }) => seen)

/**
 * A block also removes the person's notices, here and from the phone's tray. What the user has seen, perhaps on another phone, leaves the
 * tray, too. The warning about a new sign-in stays there, because whoever has signed in can also see it.
 */
export const watchOutdatedNotices = () =>
  useNotificationsStore.subscribe(({ feed, hidden }, before) => {
    const newlyHidden = hidden === before.hidden ? [] : addedItems(hidden, before.hidden)
    const seen =
      feed === before.feed ? [] : addedItems(seenItems(feed), seenItems(before.feed)).filter(({ type }) => type !== 'system.newDevice')
    if (newlyHidden.length) cancelNotices(newlyHidden.map(({ id }) => id))
    // Otherwise, the server still counts them, and after a restart the phone can only subtract those that it has loaded.
    const unseen = newlyHidden.filter((item) => !item.seen && isFromBlocked(item))
    if (unseen.length) seeNotifications(unseen.map(({ id }) => id))
    if (newlyHidden.length + seen.length) void clearDeliveredItems([...newlyHidden, ...seen])
  })

const isSeen = (id: string) => useNotificationsStore.getState().feed.some((item) => item.id === id && item.seen)

const isMatch = ({ type }: NotificationItem) => type === 'match.new'

/** Whether the open page is the game that it is about. Its route leads there by way of the hub. */
export const isOpenGame = ({ params }: NotificationItem) => new URLSearchParams(location.search).get('match') === String(params.matchId)

/** For an invitation to a game: the conversation with the inviter, if there is one. */
function inviterChat(item: NotificationItem): ChatThread | undefined {
  const inviter = item.type === 'game.invite' && notifActor(item)
  return inviter ? threadWith(useMessages.getState().threads, inviter.id) : undefined
}

/**
 * Whether it invites the user to a game, and the conversation with the inviter is open. A card there says the same. In an empty conversation
 * there may be none, because the inviter may have no new chats left.
 */
function isInviteInChat(item: NotificationItem): boolean {
  const chat = inviterChat(item)
  return !!chat && !isFirstMessage(chat) && routeOwns(`/messages/${chat.id}`)
}

/** A match leads to the conversations, but none of them shows that there is someone new. So it always has to be shown. */
const isOnScreen = (item: NotificationItem, route: string) =>
  !isMatch(item) && (routeOwns(route, notificationSpec(item.type).alsoOwns) || isOpenGame(item) || isInviteInChat(item))

/**
 * Whether it says that a match can begin. A user who is playing was taken there, or is told by a sheet. Afterwards the game may be over.
 */
const isOfTable = ({ type }: NotificationItem) => type === 'game.accepted' || type === 'game.ready'
/** Whether the user learns about it without a notice: a match that has begun opens by itself, or a sheet asks whether to join. */
const isAnnouncedElsewhere = ({ params }: NotificationItem) => !!params.matchId || isPlaying(useSheetQueue.getState())
useSheetQueue.subscribe((now, before) => {
  if (isPlaying(now) && !isPlaying(before)) waiting().items = waiting().items.filter((item) => !isOfTable(item))
})

function queueNotices(): void {
  const { items } = waiting()
  if (items.some(isMatch)) whenFree('newMatch', () => showWaiting(isMatch))
  if (!items.every(isMatch)) whenFree('news', () => showWaiting((item) => !isMatch(item)))
}

/** Whether a waiting notification is still worth showing. It may have been seen or have expired, or a newer one may say the same. */
function isWorthShowing(item: NotificationItem, k: number, items: readonly NotificationItem[]): boolean {
  const { collapse } = notificationSpec(item.type)
  const newer = items.slice(k + 1).some(({ type, params }) => type === item.type && collapse(params) === collapse(item.params))
  return !newer && !waiting().cancelled.has(item.id) && !isSeen(item.id) && !isOnScreen(item, routeOf(item) ?? '/') && !hasExpired(item)
}

/** When the notices of each conversation last made the phone vibrate. */
const vibratedAt = perUserMemory(() => new Map<string, number>())

/**
 * Vibrates for new notices: during the quiet hours only if their type matters then, too, and once a minute for the same conversation, because
 * somebody may keep writing.
 */
function vibrate(items: readonly NotificationItem[], feel: Parameters<typeof haptic>[0]): void {
  if (isQuietNow() && !items.some(({ type }) => notificationSpec(type).quiet)) return
  const now = performance.now()
  const threads = items.map(({ params }) => (params.threadId ? String(params.threadId) : null))
  if (threads.every((id) => id !== null && now - (vibratedAt().get(id) ?? Number.NEGATIVE_INFINITY) < MINUTE)) return
  for (const id of threads) if (id) vibratedAt().set(id, now)
  haptic(feel)
}

async function showWaiting(which: (item: NotificationItem) => boolean): Promise<void> {
  const pending = waiting().items.filter(which).filter(isWorthShowing)
  const isMany = pending.length > FEW
  const [next, ...later] = pending
  waiting().items = [...waiting().items.filter((item) => !which(item)), ...(isMany ? [] : later)]
  if (isMany) await (isMatch(next!) ? showMatches(pending) : showSummary(pending))
  else if (next) await showNotice(next)
  queueNotices()
}

/** Shows several new matches in one notice, which leads to the conversations. */
async function showMatches(items: readonly NotificationItem[]): Promise<void> {
  await loadTexts()
  const { avatar, name = '' } = notificationText(items.at(-1)!, getLocale())
  haptic('match')
  playSfx('match')
  const openMessages = () => navigateTo('/messages')
  pushAlert({
    id: 'matches',
    title: translateLine(getLocale(), 'notifications.matches', { name, n: formatNum(items.length - 1, getLocale()) }),
    avatar,
    name,
    own: ownPicture(),
    tone: 'love',
    ms: MATCH_MS,
    onPress: openMessages,
    action: { label: translateNow('notifications.act.hello'), onPress: openMessages },
  })
}

async function showSummary(items: readonly NotificationItem[]): Promise<void> {
  await loadTexts()
  const isChat = items.every(({ type }) => notificationSpec(type).channel === 'messages')
  vibrate(items, 'light')
  pushAlert({
    id: 'news',
    title: translateNow(isChat ? 'notifications.meanwhile.chats' : 'notifications.meanwhile', { n: formatNum(items.length, getLocale()) }),
    body: translateNow('notifications.meanwhile.body'),
    onPress: () => navigateTo(isChat ? '/messages' : '/notifications'),
  })
}

function ownPicture(): string {
  const profile = useProfileStore.getState()
  return firstProfilePhoto(profile) ?? avatarLook(profile.avatar).src ?? ''
}

/** A notice that has waited for longer may be outdated. */
const MAX_FRESH_MS = 10 * SECOND

/** Whether it asks for a move that the user has made on another phone while the notice waited, or for a match that they have played. */
async function isAnswered({ type, params, at }: NotificationItem): Promise<boolean> {
  if (elapsedSince(at) < MAX_FRESH_MS) return false
  const loadHub = () => import('#/games/platform/hub/refreshHub')
  if (type === 'game.invite') return (await loadHub()).isInviteOver(String(params.inviteId))
  return (type === 'turn.yours' || type === 'turn.expiring') && (await loadHub()).hasMovedElsewhere(String(params.matchId))
}

async function showNotice(queued: NotificationItem): Promise<void> {
  // The texts may still be loading if the app has just come to the foreground.
  await loadTexts()
  const isOutdated = await isAnswered(queued).catch(() => false)
  if (isOutdated || waiting().cancelled.has(queued.id)) return
  // On a slow connection, a match may have begun meanwhile.
  if (isImmersed(useSheetQueue.getState())) {
    waiting().items.push(queued)
    return queueNotices()
  }
  // While it was waiting, its message may have been edited.
  const item = useNotificationsStore.getState().feed.find(({ id }) => id === queued.id) ?? queued
  const { id, type, params } = item
  const locale = getLocale()
  const { title, body, vars, tone, avatar, name } = notificationText(item, locale)
  const threadId = numberOf(Number(params.threadId))
  const found = isMatch(item)
  const sessionId = currentSessionId()
  vibrate([item], found ? 'match' : type === 'message.new' ? 'message' : tone === 'love' ? 'success' : 'light')
  if (found) playSfx('match')
  const openNotification = async () => {
    trackEvent('notification_open', { type, surface: 'pill' })
    seeNotifications([id])
    const isStillHere = guardNavigation()
    const place = await destinationOf(item)
    if (place && isStillHere()) openDestination(item, place)
  }
  pushAlert({
    id,
    title: translateLine(locale, title, vars),
    body: body && translateLine(locale, body, vars),
    avatar,
    name,
    tone,
    own: found ? ownPicture() : undefined,
    toy: notificationSpec(type).thing?.(params),
    ms: found ? MATCH_MS : undefined,
    replyLabel: translateNow('chat.act.reply'),
    sendLabel: translateNow('msg.composer.send'),
    onPress: openNotification,
    action: found ? { label: translateNow('notifications.act.hello'), onPress: openNotification } : undefined,
    reply:
      type === 'message.new' && threadId
        ? (text) => {
            trackEvent('notification_reply', { type, surface: 'pill' })
            seeNotifications([id])
            void sendReply(threadId, text, item.at)
          }
        : undefined,
    unsent: async (text) => {
      const { addToDraft } = await import('#/messages/draftsStore')
      if (threadId && sessionId === currentSessionId()) addToDraft(threadId, text)
    },
  })
}

/** Sends a reply to the message of a notification from `at`. Later ones stay unread. `isInTray`: the phone has shown it, with a few before. */
export async function sendReply(threadId: number, text: string, at: number, isInTray = false): Promise<void> {
  const [{ ensureThread, syncThread }, { queueMessage }, { useOutbox }, { addToDraft }] = await Promise.all([
    import('#/messages/store/receive/readMessages'),
    import('#/messages/store/send/outbox'),
    import('#/messages/store/send/outboxStore'),
    import('#/messages/draftsStore'),
  ])
  const showReplyStatus = (title: TextKey, tone: Tone) =>
    pushAlert({ id: `reply.${threadId}`, title: translateNow(title), body: text, tone, onPress: () => navigateTo(`/messages/${threadId}`) })
  if (activeSanction(useAccountStore.getState().sanctions, 'message')) {
    addToDraft(threadId, text)
    return showReplyStatus('failure.restricted', 'warning')
  }
  const { threads, read, send } = useMessages.getState()
  const markRead = () => read(threadId, at, isInTray)
  if (threads.some(({ id }) => id === threadId)) {
    markRead()
    send(threadId, text)
  }
  // The phone may end the app while the conversation loads.
  else queueMessage(threadId, text, {})
  const sent = useOutbox.getState().entries.at(-1)?.clientId
  const stop = useOutbox.subscribe(({ entries }) => {
    const entry = entries.find(({ clientId }) => clientId === sent)
    if (entry && !entry.refused) return
    stop()
    if (entry) showReplyStatus('chat.state.failed', 'warning')
  })
  void ensureThread(threadId).then((isLoaded) => {
    const isWaiting = useOutbox.getState().entries.some(({ clientId, refused }) => clientId === sent && !refused)
    // An answer in the phone's tray may have started the app, which doesn't have the message yet.
    if (isLoaded) void syncThread(threadId).then(markRead)
    else if (isWaiting) showReplyStatus('chat.state.held', 'info')
  })
}
