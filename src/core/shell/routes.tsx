import type { ComponentType } from 'react'
import { screen } from './screen'

/** Every full screen of the app, a line each, in any order. An address that no line fits leads home. */
export const screens = [
  screen({ path: '/setup', parent: '/complete', load: async () => (await import('#/account/setup/SetupScreen')).SetupScreen }),
  screen({ path: '/complete', parent: '/me', load: async () => (await import('#/account/setup/CompleteScreen')).CompleteScreen }),
  screen({
    path: '/settings/profile',
    parent: '/me',
    load: async () => (await import('#/account/setup/ProfileEditScreen')).ProfileEditScreen,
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
    path: '/auth/link/:token',
    alone: true,
    forAnyone: true,
    load: async () => (await import('#/account/MagicLinkScreen')).MagicLinkScreen,
  }),
]

/** The pages of the tabs. They stay mounted, and hear whether they show. A tab without one shows a quiet panel. */
export const tabPages: Record<string, ComponentType<{ active: boolean }> | undefined> = {
  '/': undefined,
  '/messages': undefined,
  '/game': undefined,
  '/explore': undefined,
  '/me': undefined,
}
