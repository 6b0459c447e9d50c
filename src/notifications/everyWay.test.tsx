import { MemoryRouter, useLocation } from 'react-router'
import { beforeAll, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { Alert } from '#/ui/kit/notices/Alert'
import { clearAlert, currentAlert } from '#/ui/kit/notices/alertStore'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { claimStandIn } from '../../dev/server/claimStandIn'
import { NotificationsScreen } from './NotificationsScreen'
import { navigateTo } from './navigateTo'
import { useNotificationsStore } from './notificationsStore'
import { useCurrentPath } from './ownership'
import { PushWiring } from './PushWiring'
import { type NotificationType, notificationSpec, type Params } from './registry'
import '#/ui/theme.css'

// The native shell must exist before the app's modules load.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../dev/shell/installShell')
  const { phonePlugins } = await import('../../dev/shell/plugins')
  return installShell(phonePlugins())
})
const { signIn, script, post } = claimStandIn()

const A_CHAT = /^\/messages\/\d+$/
/** The screen that each type of notification opens, and its parameters besides the person. */
const PLACES: Record<NotificationType, [place: string | RegExp, params?: Params]> = {
  'message.new': ['/messages/5', { threadId: 5, count: 1 }],
  'message.request': [A_CHAT, { threadId: 5 }],
  'message.reaction': ['/messages/5', { threadId: 5, emoji: '🌹' }],
  'match.new': [A_CHAT, { matchId: 5 }],
  'people.like': [/^\/u\/\d+$/],
  'people.follow': [/^\/u\/\d+$/],
  'people.viewDigest': ['/me?sheet=views', { count: 3 }],
  'people.nearby': ['/', { count: 3 }],
  'dormant.return': ['/', { count: 3 }],
  'people.birthday': [A_CHAT, { when: 'today' }],
  'turn.yours': ['/game?match=6', { matchId: 6, deadline: 4e12 }],
  'turn.expiring': ['/game?match=6', { matchId: 6, deadline: 4e12 }],
  'game.invite': ['/game?invite=8&g=quiz', { inviteId: 8, game: 'quiz' }],
  'game.accepted': ['/game?match=6', { roomId: 7, matchId: 6 }],
  'game.ready': ['/game?match=6', { matchId: 6 }],
  'game.queue': ['/game?quick=1'],
  'game.result': ['/game?match=6', { matchId: 6, won: true }],
  'quiz.challenge': ['/game?match=9', { challengeId: 9 }],
  'quiz.approved': ['/game', { questionId: 4, coins: 5 }],
  'cup.result': ['/cup/c1', { cupId: 'c1', rank: 2 }],
  'league.result': ['/tournaments?league=quiz-52', { seasonId: 'quiz-52', tier: 'silver', moved: true }],
  'rank.result': ['/ranking?game=chess&period=w%3A2026-12-19', { game: 'chess', period: 'w:2026-12-19', rank: 2 }],
  'post.like': ['/post/11', { postId: 11, count: 1 }],
  'post.comment': [/^\/post\/11\?c=1&comment=12&by=\d+$/, { postId: 11, commentId: 12 }],
  'post.mention': ['/post/11', { postId: 11 }],
  'post.promoResult': ['/post/11', { postId: 11, reach: 3 }],
  'comment.reply': [/^\/post\/11\?c=1&comment=12&by=\d+$/, { postId: 11, commentId: 12 }],
  'comment.like': ['/post/11?c=1&comment=12', { postId: 11, commentId: 12, count: 1 }],
  'sound.used': ['/sound/13', { soundId: 13 }],
  'gift.received': ['/me/gifts', { giftId: 'rose' }],
  'boost.live': ['/boost?id=14', { boostId: 14, endsAt: 4e12 }],
  'boost.result': ['/boost?id=14', { boostId: 14, viewers: 3 }],
  'billing.active': ['/settings/gold', { plan: 'm1' }],
  'billing.expiring': ['/settings/gold', { plan: 'm1', daysLeft: 2 }],
  'ads.campaign': ['/settings/support', { campaignId: 15 }],
  'referral.joined': [/^\/u\/\d+$/, { total: 1 }],
  'reward.granted': ['/settings/wallet', { kind: 'coin', amount: 5, claimed: true }],
  'mission.approved': ['/missions?open=store.review', { missionId: 'store.review' }],
  'mission.rejected': ['/missions?open=store.review', { missionId: 'store.review' }],
  'level.up': ['/me', { level: 4 }],
  'wheel.ready': ['/wheel'],
  'cards.refilled': ['/', { count: 3 }],
  'system.newDevice': ['/settings/security', { device: 'Phone' }],
  'system.verify': ['/setup?step=verify', { ok: true }],
  'support.reply': ['/settings/support/16', { ticketId: 16, number: 4 }],
  'promo.offer': ['/settings/gold', { offerId: 17 }],
  // Types without a screen of their own open the list.
  'system.report': ['/notifications', { reportId: 18 }],
  'system.moderation': ['/settings/account', { subject: 'post' }],
  'system.notice': ['/notifications', { title: 'Hello' }],
}

let actor: Params
beforeAll(async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  const { user } = await (await post('auth/guest', { device_id: crypto.randomUUID() })).json()
  actor = { id: user.id, name: 'Sara', username: 'sara', avatar: null }
  // The server's list never loads, so each test can set its own.
  await script('trouble', { on: 'GET /me/notifications', status: 503, times: 9999 })
})

function Place() {
  const { pathname, search } = useLocation()
  return (
    <>
      <output>{pathname + search}</output>
      {pathname === '/notifications' && <NotificationsScreen />}
    </>
  )
}

test('every type of notification opens the same screen from the phone, from a notice in the app and from the list', async () => {
  // The longest time that a tap waits for the conversation.
  withoutTimeout(3000)
  const screen = await render(
    <MemoryRouter>
      <PushWiring />
      <Place />
      <Alert />
    </MemoryRouter>,
  )
  const currentPath = () => screen.getByRole('status').first().element().textContent
  const goTo = async (place: string) => {
    navigateTo(place)
    await expect.poll(() => useCurrentPath.getState().path).toBe(place)
  }
  for (const [type, [place, more]] of Object.entries(PLACES) as [NotificationType, (typeof PLACES)[NotificationType]][]) {
    const expectArrival = (from: string) =>
      expect.poll(currentPath, { message: `${type} ${from}` }).toEqual(typeof place === 'string' ? place : expect.stringMatching(place))
    const params = { actor, ...more }
    // The server's own link may be less exact than the notification.
    const push = (id: string) => ({ data: { id, type, params: JSON.stringify(params), at: String(Date.now()), link: 'kivora://news' } })

    await goTo('/elsewhere')
    shell.emit('PushNotifications', 'pushNotificationActionPerformed', { actionId: 'tap', notification: push(`${type} 1`) })
    await expectArrival('from the phone')

    const { tier, ownSheet } = notificationSpec(type)
    // A match that has begun opens by itself, or a sheet asks whether to join.
    const isBegun = type === 'game.accepted' || type === 'game.ready'
    if (tier === 'toast' && !ownSheet && !isBegun) {
      await goTo('/elsewhere')
      useSheetQueue.setState({ isPausing: false, hasRecentlyInterrupted: false })
      shell.emit('PushNotifications', 'pushNotificationReceived', push(`${type} 2`))
      await expect.poll(() => currentAlert()?.id).toBe(`${type} 2`)
      currentAlert()!.onPress!()
      clearAlert()
      await expectArrival('from a notice')
    }

    await goTo('/elsewhere')
    useNotificationsStore.setState({ feed: [{ id: '3', type, params, at: Date.now(), seen: false }], unread: 1 })
    await goTo('/notifications')
    ;(screen.getByRole('article').getByRole('button').first().element() as HTMLElement).click()
    await expectArrival('from the list')
  }
})
