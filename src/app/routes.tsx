import type { ComponentType } from 'react'
import { GAME_HOMES, GAME_SCREENS, type GameScreenPath } from '#/games/platform/games'
import { lazyComponent } from './frame/lazyComponent'
import { screen } from './frame/screen'
import { TabLoading } from './frame/TabLoading'

/** The code of the game screens that `games/GAME/game.ts` declares. */
const gameScreens: Record<GameScreenPath, () => Promise<ComponentType>> = {
  '/chess': async () => (await import('#/games/chess/online/ChessGame')).ChessGame,
  '/chess/lobby': async () => (await import('#/games/chess/lobby/ChessLobby')).ChessLobby,
  '/chess/bot': async () => (await import('#/games/chess/bot/ChessBot')).ChessBot,
  '/football': async () => (await import('#/games/football/match/FootballMatch')).FootballMatch,
  '/football/lobby': async () => (await import('#/games/football/lobby/FootballLobby')).FootballLobby,
  '/football/practice': async () => (await import('#/games/football/practice/FootballPractice')).FootballPractice,
  '/ludo': async () => (await import('#/games/ludo/LudoGame')).LudoGame,
  '/ludo/lobby': async () => (await import('#/games/ludo/lobby/LudoLobby')).LudoLobby,
  '/nard': async () => (await import('#/games/nard/NardRoute')).NardRoute,
  '/nard/lobby': async () => (await import('#/games/nard/lobby/NardLobby')).NardLobby,
  '/yahtzee': async () => (await import('#/games/yahtzee/YahtzeeHome')).YahtzeeHome,
}

/** All full screens of the app, in any order. Unknown addresses lead home. */
export const screens = [
  screen({
    path: '/me/gifts',
    activity: 'browse',
    parent: '/me',
    load: async () => (await import('#/profile/gifts/GiftsPage')).GiftsPage,
  }),
  screen({
    path: '/missions',
    preload: true,
    parent: '/me',
    load: async () => (await import('#/rewards/missions/MissionsScreen')).MissionsScreen,
  }),
  screen({ path: '/rewards', load: async () => (await import('#/rewards/cards/RewardsRedirect')).RewardsRedirect, props: () => ({}) }),
  screen({ path: '/wheel', parent: '/game', load: async () => (await import('#/rewards/wheel/WheelScreen')).WheelScreen }),
  screen({
    path: '/cup/:id?',
    parent: '/game',
    load: async () => (await import('#/competitions/cups/CupScreen')).CupScreen,
  }),
  screen({
    path: '/tournaments',
    parent: '/game',
    load: async () => (await import('#/competitions/TournamentsScreen')).TournamentsScreen,
  }),
  screen({
    path: '/challenges/:path?',
    parent: '/game',
    load: async () => (await import('#/competitions/paths/ChallengesScreen')).ChallengesScreen,
  }),
  screen({
    path: '/ranking',
    preload: true,
    parent: '/game',
    load: async () => (await import('#/competitions/ranking/RankingScreen')).RankingScreen,
  }),
  screen({ path: '/me/badges', parent: '/me', load: async () => (await import('#/rewards/badges/MyBadgesScreen')).MyBadgesScreen }),
  screen({
    path: '/setup',
    activity: 'make',
    parent: '/complete',
    load: async () => (await import('#/account/setup/SetupScreen')).SetupScreen,
  }),
  screen({ path: '/boost', load: async () => (await import('#/discovery/boost/BoostRedirect')).BoostRedirect }),
  screen({ path: '/radar', load: async () => (await import('#/discovery/radar/RadarScreen')).RadarScreen }),
  screen({ path: '/complete', parent: '/me', load: async () => (await import('#/account/setup/CompleteScreen')).CompleteScreen }),
  screen({
    path: '/settings/profile',
    hasBackButton: true,
    activity: 'make',
    parent: '/me',
    load: async () => (await import('#/account/setup/ProfileEditScreen')).ProfileEditScreen,
  }),
  screen({
    path: '/u/:id',
    hasBackButton: true,
    preload: true,
    fades: true,
    load: async () => (await import('#/profile/people/ProfilePage')).ProfilePage,
  }),
  screen({
    path: '/notifications',
    preload: true,
    load: async () => (await import('#/notifications/NotificationsScreen')).NotificationsScreen,
  }),
  screen({
    path: '/settings',
    hasBackButton: true,
    preload: true,
    parent: '/me',
    load: async () => (await import('#/profile/settings/SettingsHome')).SettingsHome,
  }),
  screen({
    path: '/settings/privacy',
    parent: '/settings',
    load: async () => (await import('#/profile/settings/PrivacyScreen')).PrivacyScreen,
  }),
  screen({
    path: '/settings/security',
    parent: '/settings',
    load: async () => (await import('#/profile/settings/security/SecurityScreen')).SecurityScreen,
  }),
  screen({
    path: '/settings/activity',
    parent: '/settings',
    load: async () => (await import('#/profile/settings/ActivityScreen')).ActivityScreen,
  }),
  screen({
    path: '/settings/activity/passed',
    parent: '/settings/activity',
    load: async () => (await import('#/profile/settings/PassedPeopleScreen')).PassedPeopleScreen,
  }),
  screen({
    path: '/settings/permissions',
    parent: '/settings',
    load: async () => (await import('#/profile/settings/PermissionsScreen')).PermissionsScreen,
  }),
  screen({ path: '/settings/look', parent: '/settings', load: async () => (await import('#/profile/settings/LookScreen')).LookScreen }),
  screen({
    path: '/settings/sound',
    parent: '/settings/look',
    load: async () => (await import('#/profile/settings/SoundScreen')).SoundScreen,
  }),
  screen({
    path: '/settings/storage',
    parent: '/settings',
    load: async () => (await import('#/profile/settings/StorageScreen')).StorageScreen,
  }),
  screen({ path: '/settings/about', parent: '/settings', load: async () => (await import('#/profile/settings/AboutScreen')).AboutScreen }),
  screen({
    path: '/settings/credits',
    parent: '/settings/about',
    load: async () => (await import('#/profile/settings/CreditsScreen')).CreditsScreen,
  }),
  screen({
    path: '/settings/support',
    parent: '/settings',
    load: async () => (await import('#/safety/support/SupportHome')).SupportHome,
  }),
  screen({
    path: '/settings/support/faq',
    parent: '/settings/support',
    load: async () => (await import('#/safety/support/FaqScreen')).FaqScreen,
  }),
  screen({
    path: '/settings/support/:id',
    parent: '/settings/support',
    load: async () => (await import('#/safety/support/TicketScreen')).TicketScreen,
  }),
  screen({
    path: '/settings/sponsor',
    parent: '/settings',
    load: async () => (await import('#/safety/support/SponsorScreen')).SponsorScreen,
  }),
  screen({
    path: '/settings/*',
    parent: '/me',
    load: async () => (await import('#/profile/settings/SettingsRedirect')).SettingsRedirect,
    props: () => ({}),
  }),
  screen({
    path: '/settings/notifications',
    parent: '/settings',
    load: async () => (await import('#/notifications/NotificationSettingsScreen')).NotificationSettingsScreen,
  }),
  screen({
    path: '/settings/wallet',
    preload: true,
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
    activity: 'talk',
    preload: true,
    parent: '/messages',
    load: async () => (await import('#/messages/thread/ThreadRoute')).ThreadRoute,
    props: ({ id }) => (/^\d+$/.test(id) ? { id: Number(id) } : null),
  }),
  screen({
    path: '/messages/settings',
    hasBackButton: true,
    parent: '/messages',
    load: async () => (await import('#/messages/thread/ChatSettingsScreen')).ChatSettingsScreen,
  }),
  screen({
    path: '/post/:id',
    activity: 'watch',
    preload: true,
    parent: '/explore',
    load: async () => (await import('#/posts/page/PostPage')).PostPage,
    props: ({ id }) => (/^-?\d+$/.test(id) ? { id: Number(id) } : null),
  }),
  screen({
    path: '/post/new',
    hasBackButton: true,
    activity: 'make',
    parent: '/explore',
    load: async () => (await import('#/posts/compose/ComposeScreen')).ComposeScreen,
  }),
  screen({
    path: '/post/:id/edit',
    activity: 'make',
    parent: ({ id }) => `/post/${id}`,
    load: async () => (await import('#/posts/compose/PostEditor')).PostEditorScreen,
    props: ({ id }) => (/^-?\d+$/.test(id) ? { id: Number(id) } : null),
  }),
  screen({
    path: '/me/posts',
    hasBackButton: true,
    parent: '/me',
    load: async () => (await import('#/posts/page/MyPostsPage')).MyPostsPage,
  }),
  // The sound library isn't released until the server keeps the sounds of posts. Until then, links to sounds open the posts.
  ...(import.meta.env.DEV
    ? [
        screen({
          path: '/sounds',
          hasBackButton: true,
          parent: '/explore',
          load: async () => (await import('#/posts/sounds/SoundsPage')).SoundsPage,
        }),
        screen({
          path: '/sound/:id',
          parent: '/sounds',
          load: async () => (await import('#/posts/sounds/SoundPage')).SoundPage,
        }),
      ]
    : ['/sounds', '/sound/:id'].map((path) =>
        screen({
          path,
          load: async () => (await import('#/posts/sounds/ExploreRedirect')).ExploreRedirect,
          props: () => ({}),
        }),
      )),
  screen({
    path: '/auth/link/:token',
    replacesTabs: true,
    forAnyone: true,
    load: async () => (await import('#/account/MagicLinkScreen')).MagicLinkScreen,
  }),
  screen({ path: '/games', parent: '/game', load: async () => (await import('#/games/tab/catalogue/GamesCatalogue')).GamesCatalogue }),
  screen({
    path: '/games/:id',
    parent: '/games',
    load: async () => (await import('#/games/tab/page/GamePage')).GamePage,
  }),
  screen({
    path: '/game/next',
    parent: '/game',
    load: async () => (await import('#/games/tab/upcoming/NextGamesScreen')).NextGamesScreen,
  }),
  screen({ path: '/style', parent: '/me', load: async () => (await import('#/games/platform/style/StyleShop')).StyleShop }),
  screen({
    path: '/shop',
    preload: true,
    parent: '/game',
    load: async () => (await import('#/games/tab/shop/ShopScreen')).ShopScreen,
  }),
  ...Object.entries(gameScreens).map(([path, load]) =>
    screen({
      path,
      hasBackButton: true,
      parent: GAME_SCREENS[path as GameScreenPath],
      load,
      preload: path.endsWith('/lobby'),
      hidesBottomStack: !path.endsWith('/lobby'),
      activity: path.endsWith('/lobby') ? 'read' : 'play',
      // The pitch is in landscape, like the phone.
      extendsBelowNotch: path === '/football' || path === '/football/practice',
    }),
  ),
  // Any other address below a game's path.
  ...[...GAME_HOMES, '/shop'].map((path) =>
    screen({
      path: `${path}/*`,
      parent: '/game',
      load: async () => (await import('#/games/tab/hub/GamesRedirect')).GamesRedirect,
      props: () => ({}),
    }),
  ),
]

type TabPage = ComponentType<{ active: boolean }>
/** The pages of the tabs. They stay mounted, and `active` tells them whether they are visible. A tab without a page shows a placeholder. */
export const tabCode: Record<string, () => Promise<TabPage>> = {
  '/': async () => (await import('#/discovery/deck/AroundScreen')).AroundScreen,
  '/messages': async () => (await import('#/messages/inbox/MessagesTab')).MessagesTab,
  '/game': async () => (await import('#/games/tab/hub/GamesHub')).GamesHub,
  '/explore': async () => (await import('#/posts/feed/ExploreTab')).ExploreTab,
  '/me': async () => (await import('#/profile/me/MeScreen')).MeScreen,
}
export const tabPages: Record<string, TabPage | undefined> = Object.fromEntries(
  Object.entries(tabCode).map(([path, load]) => [path, lazyComponent(load, false, TabLoading)]),
)
