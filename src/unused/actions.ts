/*
 * Collects small writes to the app's stores as plain functions, which work outside of components
 * too. Each group bears the name of the store that it changes. `setState` merges what it gets into
 * the state, so fields that aren't named stay, and an updater that returns an empty object changes
 * no field. Where the new value depends on the old one, it is mostly computed in such an updater,
 * from the current state.
 */
import { useProfileStore } from '#/account/profileStore'
import { useAccessStore } from '#/core/access/accessStore'
import { type AccountNotice, localAppeal, useAccountStore } from '#/core/access/accountStore'
import { serverNow } from '#/core/clock/serverClock'
import { usePendingActionStore } from '#/discovery/pendingActionStore'
import { useFootballStore } from '#/games/football/footballStore'
import { wearLudoItem } from '#/games/ludo/stall/ludoLoadout'
import { adoptResult } from '#/games/quiz/store/results'
import { useNotificationsStore } from '#/notifications/notificationsStore'
import { useFollowStore } from '#/people/followStore'
import { useLikesStore } from '#/people/likesStore'
import { useExploreSettings } from '#/posts/feed/exploreSettings'
import { useSoundsStore } from '#/posts/sounds/soundsStore'
import { missionById } from '#/rewards/missions/missions'
import { useMissionsStore } from '#/rewards/missions/missionsStore'
import { useWalletStore } from '#/rewards/walletStore'
import { useCouponStore } from '#/rewards/wheel/coupons'

/**
 * Taken from the store's own state without its null, so it follows when the store's type changes.
 */
type DeckAction = NonNullable<ReturnType<typeof usePendingActionStore.getState>['action']>

/** Further actions, by the store that they change. */
export const storeActions = {
  useAccessStore: {
    // Both go in one update, so that no subscriber sees an id without its person.
    forgetPerson: () => useAccessStore.setState({ person: null, personId: null }),
  },
  useAccountStore: {
    /** Adds an appeal that exists only on this phone, unless there is one. */
    appeal: (sanctionId: number, text: string) => {
      const { sanctions, attachAppeal } = useAccountStore.getState()
      // `localAppeal` is called only if an appeal is really added; a second text for the same
      // sanction is dropped.
      if (!sanctions.find(({ id }) => id === sanctionId)?.appeal) attachAppeal({ sanctionId }, localAppeal(sanctionId, text))
    },
    /** Adds a notice, unless it is known. */
    notice: (notice: AccountNotice) =>
      useAccountStore.setState(({ notices }) => (notices.some(({ id }) => id === notice.id) ? {} : { notices: [notice, ...notices] })),
  },
  useCouponStore: {
    // A coupon that is already used keeps its first time, so a repeated call does no harm.
    markUsed: (code: string) =>
      useCouponStore.setState(({ list }) => ({
        list: list.map((coupon) => (coupon.code === code && !coupon.usedAt ? { ...coupon, usedAt: serverNow() } : coupon)),
      })),
  },
  useExploreSettings: {
    setRadius: (radiusKm: number) => useExploreSettings.setState({ radiusKm }),
  },
  useFollowStore: {
    /** Sets followers that came with other data, if none are known. */
    seedFollowers: (ids: number[]) => useFollowStore.setState(({ followers }) => (followers.length ? {} : { followers: ids })),
  },
  useFootballStore: {
    setLastMatch: (lastMatchId: number | null) => useFootballStore.setState({ lastMatchId }),
  },
  useLikesStore: {
    reset: () => useLikesStore.setState({ ids: [] }),
  },
  useMissionsStore: {
    // Progress stops at the target: with a target of 5, going from 4 by 3 gives 5. Once it is
    // there, further calls change nothing.
    advance: (id: string, by = 1) =>
      useMissionsStore.setState(({ progress }) => {
        // An unknown mission gets the target 0, which a progress of 0 doesn't lie below, so
        // nothing is stored for it.
        const { target = 0 } = missionById(id) ?? {}
        const before = progress[id] ?? 0
        return before < target ? { progress: { ...progress, [id]: Math.min(target, before + by) } } : {}
      }),
  },
  useNotificationsStore: {
    // The merge reaches only the top level: without the inner spread, the other fields of
    // `permission` would be lost.
    noteSoftDecline: () =>
      useNotificationsStore.setState(({ permission }) => ({ permission: { ...permission, declinedSoft: permission.declinedSoft + 1 } })),
  },
  usePendingActionStore: {
    /** Stores an action, unless there is one already. */
    hold: (action: DeckAction) => {
      // False tells the caller that the earlier action stays and this one was not taken.
      if (usePendingActionStore.getState().action) return false
      usePendingActionStore.setState({ action })
      return true
    },
    // The route goes too, although `hold` sets only the action.
    clear: () => usePendingActionStore.setState({ action: null, route: null }),
  },
  useProfileStore: {
    setStep: (step: string) => useProfileStore.setState({ step }),
  },
  useQuizStore: { adoptResult },
  useSoundsStore: {
    // Takes the sound out of the map and the order in one update, so that no id is left in the
    // order without its entry.
    remove: (id: string) =>
      useSoundsStore.setState(({ byId, order }) => {
        const { [id]: gone, ...others } = byId
        // A blob address keeps its data in memory until it is revoked; afterwards nothing can load
        // it any more. For an unknown id, `gone` is undefined and this is skipped.
        if (gone?.src.startsWith('blob:')) URL.revokeObjectURL(gone.src)
        return { byId: others, order: order.filter((known) => known !== id) }
      }),
  },
  useWalletStore: {
    /** Plays ludo on this board, if the user owns it. */
    setBoard: (board: string) => {
      if (useWalletStore.getState().boards.includes(board)) wearLudoItem('boards', board)
    },
  },
}
