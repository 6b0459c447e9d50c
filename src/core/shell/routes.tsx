import type { ComponentType } from 'react'
import { onDemand } from './onDemand'
import { screen } from './screen'

/** Every full screen of the app, a line each, in any order. An address that no line fits leads home. */
export const screens = [
  screen({ path: '/me/gifts', parent: '/me', load: async () => (await import('#/rewards/gifts/GiftsPage')).GiftsPage }),
  screen({ path: '/me/badges', parent: '/me', load: async () => (await import('#/rewards/badges/MyBadgesScreen')).MyBadgesScreen }),
  screen({ path: '/setup', parent: '/complete', load: async () => (await import('#/account/setup/SetupScreen')).SetupScreen }),
  screen({ path: '/boost', needs: 'around', load: async () => (await import('#/discovery/boost/ToBoost')).ToBoost }),
  screen({ path: '/radar', needs: 'around', load: async () => (await import('#/discovery/radar/RadarScreen')).RadarScreen }),
  screen({ path: '/complete', parent: '/me', load: async () => (await import('#/account/setup/CompleteScreen')).CompleteScreen }),
  screen({
    path: '/settings/profile',
    parent: '/me',
    load: async () => (await import('#/account/setup/ProfileEditScreen')).ProfileEditScreen,
  }),
  screen({ path: '/u/:id', load: async () => (await import('#/profile/people/ProfilePage')).ProfilePage, keyOf: ({ id }) => id }),
  screen({ path: '/notifications', load: async () => (await import('#/notifications/NotificationsScreen')).NotificationsScreen }),
  screen({
    path: '/settings/notifications',
    parent: '/settings',
    load: async () => (await import('#/notifications/NotificationSettingsScreen')).NotificationSettingsScreen,
  }),
  screen({
    path: '/settings/wallet',
    parent: '/settings',
    load: async () => (await import('#/rewards/wallet/WalletScreen')).WalletScreen,
  }),
  screen({
    path: '/settings/gold',
    parent: '/settings',
    load: async () => (await import('#/rewards/wallet/GoldStatusScreen')).GoldStatusScreen,
  }),
  screen({
    path: '/settings/account',
    parent: '/settings/privacy',
    load: async () => (await import('#/safety/standing/AccountStatusScreen')).AccountStatusScreen,
  }),
  screen({
    path: '/messages/:id',
    parent: '/messages',
    load: async () => (await import('#/messages/thread/ThreadRoute')).ThreadRoute,
    props: ({ id }) => (/^\d+$/.test(id) ? { id: Number(id) } : null),
    keyOf: ({ id }) => id,
  }),
  screen({
    path: '/messages/settings',
    parent: '/messages',
    load: async () => (await import('#/messages/thread/ChatSettingsScreen')).ChatSettingsScreen,
  }),
  screen({
    path: '/post/:id',
    parent: '/explore',
    needs: 'social',
    load: async () => (await import('#/posts/page/PostPage')).PostPage,
    props: ({ id }) => (/^-?\d+$/.test(id) ? { id: Number(id) } : null),
    keyOf: ({ id }) => id,
  }),
  screen({ path: '/me/posts', parent: '/me', needs: 'social', load: async () => (await import('#/posts/page/MyPostsPage')).MyPostsPage }),
  screen({
    path: '/auth/link/:token',
    alone: true,
    forAnyone: true,
    load: async () => (await import('#/account/MagicLinkScreen')).MagicLinkScreen,
  }),
  // Whatever no other line of a game fits.
  ...['/ludo/*', '/chess/*', '/football/*', '/yahtzee/*', '/nard/*'].map((path) =>
    screen({ path, parent: '/game', load: async () => (await import('#/games/platform/hub/ToGames')).ToGames, props: () => ({}) }),
  ),
]

/** The pages of the tabs. They stay mounted, and hear whether they show. A tab without one shows a quiet panel. */
export const tabPages: Record<string, ComponentType<{ active: boolean }> | undefined> = {
  '/': onDemand(async () => (await import('#/discovery/deck/AroundScreen')).AroundScreen),
  '/messages': onDemand(async () => (await import('#/messages/inbox/MessagesTab')).MessagesTab),
  '/game': undefined,
  '/explore': onDemand(async () => (await import('#/posts/feed/ExploreTab')).ExploreTab),
  '/me': onDemand(async () => (await import('#/profile/me/MeScreen')).MeScreen),
}
