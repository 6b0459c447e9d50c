/*
 * Runs the same cases with the phone's clock right, a day ahead and a day behind, and expects the
 * same results each time. Before each case the phone's Date is faked and the server's time is
 * noted, so a case fails if the app compares a time from the server with the phone's own clock.
 * Each case gets one time that is still to come and one that has passed, and reads the result
 * through the app's stores and functions.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { noteServerTime, serverNow } from '#/core/clock/serverClock'
import { serverDayKey } from '#/core/clock/serverDay'
import { loadTexts } from '#/core/i18n/dictionaries'
import { isBirthday } from '#/core/rules/birthday'
import { liveStyle } from '#/core/rules/styleCatalogue'
import { formatWhen } from '#/core/text/dates'
import { isRunning } from '#/discovery/boost/boostTime'
import { gamesState } from '#/games/platform/hub/hubStore'
import { absorbRoom } from '#/games/platform/hub/rooms'
import { canInviteAgain } from '#/games/platform/rooms/invitesSentStore'
import { DAY, HOUR, MINUTE } from '#/lib/time'
import { dayLabel } from '#/messages/thread/timeLabels'
import { NOTIFICATION_REGISTRY } from '#/notifications/registry'
import { toPerson } from '#/people/person'
import { isPromoLive, syncPromoteFromPost, usePromotedPosts } from '#/posts/promoteStore'
import { useMissionsStore } from '#/rewards/missions/missionsStore'
import { useStyleStore } from '#/rewards/style/styleStore'
import { applyWalletSnapshot, useWalletStore } from '#/rewards/walletStore'
import { isCouponUsable, useCouponStore } from '#/rewards/wheel/coupons'

// The cases that format times need the dictionaries, so these are loaded before any test is
// registered.
await loadTexts()

/** Noon, so that a day's difference is another date in every time zone. */
const NOW = new Date(2026, 11, 23, 12).getTime()

/** How the app interprets the server's times: `soon` is in the future, `gone` has just passed. */
const cases: Record<string, [read: (soon: number, gone: number) => unknown, expected: unknown]> = {
  'an open table is listed until it closes': [
    (soon, gone) => {
      // The two tables differ only in their id and their end, so nothing but the end can decide
      // which is listed. The store gives ids as strings, hence '1'.
      const table = { game: 'monch2', code: '123456', host_id: 7, state: 'open', private: false, match_id: null, live: null } as const
      absorbRoom({ ...table, id: 1, players: [], expires_at: soon })
      absorbRoom({ ...table, id: 2, players: [], expires_at: gone })
      return gamesState().rooms?.map(({ id }) => id)
    },
    ['1'],
  ],
  'a promotion runs until its end': [
    (soon, gone) => {
      syncPromoteFromPost({ id: 1, promoted_until: soon })
      syncPromoteFromPost({ id: 2, promoted_until: gone })
      return [1, 2].map((id) => isPromoLive(usePromotedPosts.getState().promos[id]))
    },
    [true, false],
  ],
  'a coupon is valid until its end': [
    (soon, gone) => {
      // The coupons get the codes KV0 and KV1 and times of receipt one millisecond apart, with the
      // valid one first.
      useCouponStore.getState().hydrate([soon, gone].map((expiresAt, k) => ({ code: `KV${k}`, at: gone - k, expiresAt })))
      return useCouponStore.getState().list.map((coupon) => isCouponUsable(coupon))
    },
    [true, false],
  ],
  'Gold is on until its end': [
    (soon, gone) =>
      [gone, soon].map((gold_until) => {
        // Ends Gold first, so that each result comes from its own snapshot and not from the one
        // before.
        useWalletStore.getState().endGold()
        applyWalletSnapshot({ gold_until }, performance.now())
        return useWalletStore.getState().gold
      }),
    [false, true],
  ],
  'a boost runs until its end': [(soon, gone) => [isRunning(soon), isRunning(gone)], [true, false]],
  'a rented style is worn until its end': [
    (soon, gone) => {
      // Both styles are chosen as worn, but the grant of the bubble has run out, so only the aura
      // may remain.
      useStyleStore.getState().hydrate({ 'aura.glow': soon, 'bubble.night': gone }, { aura: 'aura.glow', bubble: 'bubble.night' })
      const { grants, worn, now } = useStyleStore.getState()
      return liveStyle(grants, worn, now)
    },
    { aura: 'aura.glow' },
  ],
  'a notice stays until the user’s turn is over': [
    (soon, gone) => [soon, gone].map((deadline) => NOTIFICATION_REGISTRY['turn.yours'].timeout?.({ deadline })),
    [6 * HOUR, 0],
  ],
  'somebody was here some minutes ago': [(_, gone) => toPerson({ id: 7, last_seen_at: gone }).lastSeenMin, 5],
  'a recent invitation can’t be repeated': [(_, gone) => canInviteAgain({ 7: { personId: 7, game: 'quiz', at: gone } }, 7), false],
  'a message of today has its time alone': [(_, gone) => [formatWhen(gone, 'en'), dayLabel(gone, serverNow(), 'en')], ['11:55', 'Today']],
  'a birthday is on its day': [
    () => [isBirthday({ m: 12, d: 23 }), isBirthday({ m: 12, d: 24 }), isBirthday({ m: 12, d: 22 })],
    [true, false, false],
  ],
  'the day’s chest opens once a day': [
    () =>
      [NOW, NOW - DAY].map((opened) => {
        // The key says on which day the chest was opened. With today's key it stays open when the
        // store settles, and with yesterday's it has to be closed again.
        useMissionsStore.setState({ live: false, key: serverDayKey(opened), chestOpen: true })
        useMissionsStore.getState().settle()
        return useMissionsStore.getState().chestOpen
      }),
    [true, false],
  ],
}

describe.each([
  ['right', 0],
  ['a day ahead', DAY],
  ['a day behind', -DAY],
])('with the phone’s clock %s', (_, off) => {
  beforeEach(() => {
    // The phone's clock must be wrong before the server's time is noted, so that the app can
    // relate one to the other. Only Date is faked, so performance.now() and the timers stay real.
    vi.useFakeTimers({ toFake: ['Date'], now: NOW + off })
    noteServerTime(NOW, 0)
  })
  afterEach(() => void vi.useRealTimers())

  test.each(Object.entries(cases))('%s', (_name, [read, expected]) => {
    // `soon` is 18:00 and `gone` is 11:55 on 23 December. From these follow the expected 6 hours
    // of the notice, the 5 minutes since somebody was here, and the label '11:55'.
    expect(read(NOW + 6 * HOUR, NOW - 5 * MINUTE)).toEqual(expected)
  })
})
