import type { useCountsStore } from '#/account/countsStore'
import type { useInvisibleBrowsing } from '#/account/invisibleBrowsing'
import type { usePrivacyStore } from '#/account/privacyStore'
import type { useProfileStore } from '#/account/profileStore'
import type { useQuickStartStore } from '#/account/quickStartStore'
import type { useSettingsStore } from '#/account/settingsStore'
import type { useCupStore } from '#/competitions/cups/cupStore'
import type { useLeagueStore } from '#/competitions/leagues/leagueStore'
import type { useChallengesStore } from '#/competitions/paths/challengesStore'
import type { useAccessStore } from '#/core/access/accessStore'
import type { Appeal, useAccountStore } from '#/core/access/accountStore'
import type { useBootstrapStore } from '#/core/access/bootstrapStore'
import type { useAttentionStore } from '#/core/device/attentionStore'
import type { useIsCameraDenied } from '#/core/device/camera'
import type { useWantedPhotos } from '#/core/media/shellPhoto'
import type { useOperations } from '#/core/net/request/requestOnce'
import { sampleId } from '#/core/net/request/sampleIds'
import type { useSessionStore } from '#/core/session/sessionStore'
import type { usePendingLink } from '#/core/signIn/telegramLink'
import type { useFormDrafts } from '#/core/storage/formDrafts'
import type { useUnreadStore } from '#/core/unread/unreadStore'
import type { useDeckFiltersStore } from '#/discovery/deck/deckFiltersStore'
import type { useDiscoveryStore } from '#/discovery/deck/discoveryStore'
import type { useGoldFilters } from '#/discovery/deck/goldFilters'
import type { useMirrorStore } from '#/discovery/mirrorStore'
import type { usePendingActionStore } from '#/discovery/pendingActionStore'
import type { useChessStore } from '#/games/chess/table/chessSettingsStore'
import type { useFootballStore } from '#/games/football/footballStore'
import type { useLastlightLobby } from '#/games/lastlight/lastlightLobby'
import type { useLudoMatchStore } from '#/games/ludo/bot/ludoMatchStore'
import type { useHistoryStore } from '#/games/platform/historyStore'
import type { useWaitedMatches } from '#/games/platform/lobby/waitedMatches'
import type { useReactionsStore } from '#/games/platform/reactions/gameReactions'
import type { useGameInvitesSent } from '#/games/platform/rooms/invitesSentStore'
import type { useMyTableStore } from '#/games/platform/rooms/myTableStore'
import type { useRatingStore } from '#/games/quiz/bot/ratingStore'
import type { useQuizStore } from '#/games/quiz/store/quizStore'
import type { useLastCallStore } from '#/games/tab/hub/lastCallStore'
import type { useChatSettingsStore } from '#/messages/chatSettingsStore'
import type { useDrafts } from '#/messages/draftsStore'
import type { useCapCounts } from '#/messages/store/firstMessages'
import type { useSeenMatches } from '#/messages/store/list/newMatches'
import type { useWithdrawnMessages } from '#/messages/store/send/withdrawn'
import type { useWriters } from '#/messages/store/writers'
import type { AnimatedEmojiSet } from '#/messages/thread/emojiAnimations'
import type { useEndedInvites } from '#/messages/thread/endedInvites'
import type { useNotificationsStore } from '#/notifications/notificationsStore'
import type { useActivityLog } from '#/people/activityLog'
import type { useBlocksStore } from '#/people/blocksStore'
import type { useFollowStore } from '#/people/followStore'
import type { useLikesStore } from '#/people/likesStore'
import type { usePassesStore } from '#/people/passesStore'
import type { useCommentDrafts } from '#/posts/comments/commentDrafts'
import type { useExploreSettings } from '#/posts/feed/exploreSettings'
import type { useSearchHistory } from '#/posts/feed/search/searchHistory'
import type { useMyLocation } from '#/posts/myLocation'
import type { usePostViewsStore } from '#/posts/postViewsStore'
import type { usePromotedPosts } from '#/posts/promoteStore'
import type { useBirthdayStore } from '#/profile/me/birthdayStore'
import type { useTotpConfirmation } from '#/profile/settings/security/securityApi'
import type { useAdGapStore } from '#/rewards/ads/adGapStore'
import type { useAdsConfigStore } from '#/rewards/ads/adsConfigStore'
import type { useBadgeStore } from '#/rewards/badges/badgeStore'
import type { useUnseenGiftsStore } from '#/rewards/gifts/giftInventory'
import type { useGiftsStore } from '#/rewards/gifts/giftsStore'
import type { useInviteStore } from '#/rewards/invites/inviteStore'
import type { useReferralStore } from '#/rewards/invites/referralStore'
import type { useProgressStore } from '#/rewards/level/progressStore'
import type { useMissionsStore } from '#/rewards/missions/missionsStore'
import type { useStyleStore } from '#/rewards/style/styleStore'
import type { useLedgerStore } from '#/rewards/wallet/ledgerStore'
import type { useWalletStore } from '#/rewards/walletStore'
import type { useChestStore } from '#/rewards/wheel/chests'
import type { useCouponStore } from '#/rewards/wheel/coupons'
import type { useWheelStore } from '#/rewards/wheel/wheelStore'
import type { useReportQueue } from '#/safety/reports/reportQueue'
import type { useBundleStore } from '#/updates/bundleStore'
import type { useUpdateStore } from '#/updates/updateStore'

/** The type that a store writes. Entries of unexported stores are typed by hand. */
type Written<Store> = Store extends { persist: { getOptions: () => { partialize?: (state: never) => infer Kept } } } ? Kept : Store

/** Requires every field, including optional ones: a field that is missing here isn't tested. */
type Whole<T> = T extends (...args: never[]) => unknown
  ? never
  : T extends readonly unknown[]
    ? { [Place in keyof T]: Whole<T[Place]> }
    : T extends object
      ? { [Field in keyof Required<T> as Required<T>[Field] extends (...args: never[]) => unknown ? never : Field]: Whole<T[Field]> }
      : T

const storedEntry = <Store>(state: Whole<Written<Store>>, version = 0): string => JSON.stringify({ state, version })

const words = { fa: 'سلام', en: 'Hello' }
const DAY = '2026-10-10'
/** When these entries were written, by the phone's clock. Some are valid for one day only. */
export const WRITTEN_AT = Date.parse(`${DAY}T12:00`)
const LATER = Date.UTC(2100, 0)

const appeal: Whole<Appeal> = { id: 3, sanctionId: 2, noticeId: 4, body: 'why?', createdAt: 1, status: 'open', reply: words }
const reward = { kind: 'coin', amount: 5, ref: 'x' } as const
const mission = {
  id: 'swipe.10',
  group: 'today',
  weight: 'easy',
  needsUnread: true,
  needsEmail: true,
  title: words,
  // Entries from the server have none.
  cta: undefined,
  note: words,
  icon: 'Layers',
  reward: [reward],
  verification: 'code',
  action: { label: words, short: words, url: 'https://example.com/' },
  go: '/explore',
  input: 'code',
  inputLabel: words,
  open: 'store',
  minLevel: 2,
  target: 10,
  cooldownMs: 5,
  channels: ['direct'],
  enabled: true,
} as const
const opening = {
  id: 'wheel.silver',
  floor: { coins: 1, gems: 2 },
  prize: { kind: 'coin', amount: 3 },
  giftId: 'rose',
  pitied: true,
} as const
const coupon = { code: 'TEN', at: 1, expiresAt: LATER, usedAt: 2 }
const spin = { id: 's1', kind: 'free', at: 1, level: 1, socket: 2, paid: reward, coupon, opening }

/** A sample entry of every persisted store. Each field differs from its default. */
export const KEPT_ENTRIES: Readonly<Record<string, string>> = {
  'kv.access': storedEntry<typeof useAccessStore>(
    {
      phone: { around: 'off', social: 'off', chat: 'friends' },
      person: { around: 'on', social: 'off', chat: 'off' },
      personId: '7',
    },
    1,
  ),
  'kv.account': storedEntry<typeof useAccountStore>({
    sanctions: [{ id: 2, scope: 'chat', reason: 'spam', reasonText: words, startsAt: 1, endsAt: 2, revokedAt: 2, appeal }],
    banned: { at: 1, reason: 'spam', until: LATER, appealToken: 't', reasonText: words, appeal },
    notices: [
      {
        id: 4,
        kind: 'warning',
        title: words,
        body: words,
        createdAt: 1,
        seenAt: 2,
        ackedAt: 3,
        clearedAt: 4,
        ref: { kind: 'post', id: 7 },
        sanctionId: 2,
        appeal,
      },
    ],
  }),
  'kv.activity': storedEntry<typeof useActivityLog>(
    { entries: [{ id: 'a', kind: 'follow', subject: 'Reza', photo: '/reza.jpg', who: 7, route: '/u/7', at: 1 }] },
    1,
  ),
  'kv.ad.gaps': storedEntry<typeof useAdGapStore>({ day: '2026-1-1', today: 1, lastAt: 2, seen: 3, restDeclines: 1, restQuietUntil: 4 }, 1),
  'kv.ads': storedEntry<typeof useAdsConfigStore>({ doc: { feed: { every: 7 } }, fetchedAt: 1 }, 1),
  'kv.asked': storedEntry<typeof useOperations>({ named: { 'gift 7': { key: 'k', at: WRITTEN_AT, body: '{}' } } }, 1),
  'kv.attention': storedEntry<typeof useAttentionStore>({ newsSeen: 1, pulsed: 'news' }),
  'kv.badges': storedEntry<typeof useBadgeStore>(
    { counts: { night: 1 }, earned: { 'night.1': 1 }, featured: ['night.1'], fresh: ['night.1'] },
    2,
  ),
  'kv.birthday': storedEntry<typeof useBirthdayStore>({ claimedYear: 2025, closedYear: 2024 }),
  'kv.blocks': storedEntry<typeof useBlocksStore>({ ids: [7], muted: [8] }, 1),
  'kv.bootstrap': storedEntry<typeof useBootstrapStore>(
    {
      data: {
        levers: { 'deck.pack_cards': 7 },
        cities: [{ id: 1, slug: 'tehran' }],
        must_update: true,
        access: { chat: 'off' },
        version: { build: 1, latest: '1.1', min_build: 1, changelog: ['new'], download_url: 'https://example.com/' },
        bundle: { id: 'b', url: '/b.zip', sha256: 'x', size: 1, min_native: 1, mode: 'next' },
        bundles_retired: ['a'],
      },
      fetchedAt: 1,
      mustUpdate: true,
    },
    1,
  ),
  'kv.bundle': storedEntry<typeof useBundleStore>({ snoozedUntil: 1, snoozedFor: 'b' }, 1),
  'kv.camera': storedEntry<typeof useIsCameraDenied>({ refused: true }),
  'kv.challenges': storedEntry<typeof useChallengesStore>({ claimed: { first: 1 } }, 2),
  'kv.chat': storedEntry<typeof useChatSettingsStore>({
    skin: 'ocean',
    pattern: 'stars',
    enterSends: true,
    autoPlayVoice: false,
    voiceRate: 1.5,
    readReceipts: false,
  }),
  'kv.chat.cap': storedEntry<typeof useCapCounts>({ capUsed: 1, capDay: '2024-5-5', capExtra: 1, capVideos: 1 }),
  'kv.chat.deleted': storedEntry<Record<'upTo' | 'at', Record<number, number>>>({ upTo: { 7: 7 }, at: { 7: 7 } }),
  'kv.chat.drafts': storedEntry<typeof useDrafts>({ texts: { 7: 'half a' }, quotes: { 7: '7' } }),
  'kv.chat.endedInvites': storedEntry<typeof useEndedInvites>({ ids: [7] }),
  'kv.chat.matches': storedEntry<typeof useSeenMatches>({ ids: [7], opened: { 7: 7 } }),
  'kv.chat.writers': storedEntry<typeof useWriters>({ threads: [7] }),
  'kv.chess': storedEntry<typeof useChessStore>(
    {
      tc: 'rapid',
      isTcSaved: false,
      level: 5,
      beaten: 4,
      local: { level: 5, colour: 'b', moves: ['e2e4'], hints: 1, undos: 2, startedAt: 1 },
      coordinates: false,
      sound: false,
    },
    1,
  ),
  'kv.chests': storedEntry<typeof useChestStore>({ dry: 2, opened: 3 }, 1),
  'kv.comments.drafts': storedEntry<typeof useCommentDrafts>({
    drafts: [{ post: 7, text: 'half a', gif: null, answered: { id: 3, username: 'sara', name: 'Sara' } }],
  }),
  'kv.counts': storedEntry<typeof useCountsStore>(
    {
      counts: { views: 9, viewsToday: 2, viewsWeek: 3, likes: 4, friends: 5, posts: 6, followers: 7, following: 8 },
      day: DAY,
    },
    2,
  ),
  'kv.coupons': storedEntry<typeof useCouponStore>({ list: [coupon] }, 1),
  'kv.cup': storedEntry<typeof useCupStore>(
    {
      entries: {
        c1: {
          cupId: 'c1',
          joinedAt: 1,
          matches: [
            { id: 'm', at: 1, won: true, points: 3, flags: ['away'], correct: 5, place: 1, seats: 4, pawnsHome: 4, goals: 2, against: 1 },
          ],
          state: 'held',
          rank: 2,
          prize: 50,
          holdReason: 'fast',
        },
      },
      appealed: { c1: 7, c2: 'server' },
    },
    1,
  ),
  'kv.deck': storedEntry<{ key: string; people: object[]; at: number }>({
    key: 'all',
    people: [{ id: 7, name: 'Reza', bio: 'Hello', photos: ['/reza.jpg'] }],
    at: 1_790_000_000_000,
  }),
  'kv.deckFilters': storedEntry<typeof useDeckFiltersStore>(
    {
      filters: {
        maxKm: 12,
        ageFrom: 19,
        ageTo: 59,
        gender: 'm',
        presence: 'today',
        verifiedOnly: true,
        interests: ['سفر', 'موسیقی', 'فیلم'],
      },
    },
    2,
  ),
  'kv.writes': storedEntry<{ entries: object[] }>({
    entries: [{ kind: 'post.like', dedupeKey: '7', key: 'k', data: { id: 7, liked: true }, at: 1, method: 'POST', path: '/posts/7/like' }],
  }),
  'kv.discovery': storedEntry<typeof useDiscoveryStore>({ scope: { mode: 'city', cityId: 'tehran' } }, 1),
  'kv.explore.settings': storedEntry<typeof useExploreSettings>({
    gender: 'w',
    ageFrom: 20,
    ageTo: 30,
    verifiedOnly: true,
    radiusKm: 25,
    cityIds: ['tehran'],
    mutedTopics: ['food'],
    autoplay: false,
  }),
  'kv.follow': storedEntry<typeof useFollowStore>(
    {
      following: [7],
      followers: [8],
      unread: { following: 'c', followers: null },
      doubtful: { following: [7], followers: [8] },
      uncounted: { following: 1, followers: 2 },
    },
    1,
  ),
  'kv.football': storedEntry<typeof useFootballStore>(
    {
      kit: { club: 'london', stadium: 'night', ball: 'gold', disc: 'neon', crowd: 'horns' },
      owned: { club: ['london'], stadium: ['night'], ball: ['gold'], disc: ['neon'], crowd: ['horns'] },
      crowd: false,
      reactions: false,
      layout: 'portrait',
      hintSeen: true,
      practiceDone: true,
      practiceOffered: true,
      facesOpen: false,
      lastMatchId: 7,
      minutes: 5,
      formation: 'attack',
      juggleBest: 9,
    },
    1,
  ),
  'kv.forms': storedEntry<typeof useFormDrafts>({ drafts: { ticket: { subject: 'Gold', body: 'half a', category: 'payment' } } }),
  'kv.gameInvites': storedEntry<typeof useGameInvitesSent>({ sent: { 7: { personId: 7, game: 'quiz', at: 1 } } }),
  'kv.gifts': storedEntry<typeof useGiftsStore>(
    {
      got: [
        { key: 'g', gift: 'rose', who: '7', whoName: 'Reza', whoPhoto: null, whoFallback: null, at: 1, note: 'hi', occasion: 'birthday' },
      ],
      sent: [
        {
          key: 's',
          gift: 'bear',
          who: '7',
          whoName: 'Reza',
          whoPhoto: '/r.jpg',
          whoFallback: '/f.svg',
          at: 1,
          note: 'hi',
          occasion: 'birthday',
        },
      ],
      melted: 1,
      wishes: ['rose'],
    },
    1,
  ),
  'kv.gifts.putOff': storedEntry<typeof useUnseenGiftsStore>({ putOff: ['inv:7'] }),
  'kv.history': storedEntry<typeof useHistoryStore>(
    {
      entries: [
        {
          id: 'a',
          game: 'quiz',
          at: 1,
          outcome: 'win',
          place: 1,
          seats: 2,
          mine: 5,
          theirs: 3,
          opponent: 'Reza',
          who: 7,
          photo: '',
          fallback: '',
          coins: 1,
          xp: 1,
        },
      ],
    },
    1,
  ),
  'kv.invite': storedEntry<typeof useInviteStore>({
    code: 'SARA',
    qualified: 2,
    diamonds: 60,
    minLevel: 3,
    conditions: [{ key: 'level', level: 3 }],
    capPerDay: 1,
    capPerMonth: 2,
    windowDays: 3,
    canRedeem: true,
    redeemUntil: 4,
    referrerDiamonds: 20,
    inviteeDiamonds: 200,
    ladder: [{ at: 1, kind: 'gold', amount: 7 }],
    ladderTail: { every: 5, kind: 'coin', amount: 100 },
    invited: [
      {
        id: 7,
        name: 'Reza',
        username: 'reza',
        state: 'qualified',
        progress: { level: 3, need: 3, profile: true, met: { level: true } },
        at: 1,
      },
    ],
    mine: { state: 'pending', code: 'REZA', progress: { level: 1, need: 3, profile: true, met: { level: false } } },
    hydratedAt: 1,
  }),
  'kv.lastCall': storedEntry<typeof useLastCallStore>({ said: 'league' }),
  'kv.lastlight.lobby': storedEntry<typeof useLastlightLobby>(
    {
      guns: ['ak', 'pistol', 'sniper'],
      parts: ['scope'],
      looks: { outfit: ['snow'], camo: ['snow'], bag: ['snow'], hat: ['snow'] },
      set: 1,
      sets: [
        {
          primary: 'sniper',
          op: 'x',
          fit: { sniper: { sight: 'scope' } },
          look: { outfit: 'snow', camo: 'snow', bag: 'snow', hat: 'snow' },
        },
      ],
    },
    2,
  ),
  'kv.league': storedEntry<typeof useLeagueStore>(
    {
      tier: { quiz: 'gold', monch: 'silver' },
      rows: { w1: { seasonId: 'w1', game: 'quiz', tier: 'gold', points: 5, played: 2, joinedAt: 1, days: ['2026-01-01'] } },
      settled: { w0: { seasonId: 'w0', game: 'quiz', rank: 2, from: 'silver', to: 'gold', gems: 5, goldDays: 1, at: 1, seen: true } },
    },
    1,
  ),
  'kv.ledger': storedEntry<typeof useLedgerStore>(
    { entries: [{ id: 'a', kind: 'gift', amount: 1, currency: 'coin', note: 'Rose', at: 1 }], source: 'server' },
    2,
  ),
  'kv.likes': storedEntry<typeof useLikesStore>({ ids: [7] }, 2),
  'kv.ludo.match': storedEntry<typeof useLudoMatchStore>(
    {
      saved: {
        game: {
          cfg: {
            pawns: 2,
            exitOn: [6],
            sixBonus: true,
            tripleSixBurns: true,
            captureBonus: 'free-move',
            homeBonus: true,
            blocks: true,
            exactFinish: true,
          },
          seats: [0, 2],
          turn: 1,
          dice: 6,
          sixStreak: 1,
          progress: [
            [1, 2],
            [3, 4],
          ],
          ranking: [0],
          rng: 5,
        },
        kills: [0, 1],
        at: 1,
        cup: 'c1',
        people: [sampleId(9), null],
      },
    },
    1,
  ),
  'kv.mirror': storedEntry<typeof useMirrorStore>({ day: DAY, gift: { minutes: 30, endsAt: LATER } }),
  'kv.missions': storedEntry<typeof useMissionsStore>(
    {
      key: '2026-01-01',
      progress: { 'swipe.10': 3 },
      sent: { story: { status: 'rejected', at: 1, reason: words, code: 'X1' } },
      mailed: { mail: { to: 'sara@example.com', at: 1, resendAt: 2 } },
      ready: { story: 3 },
      claim: ['swipe.10'],
      fresh: ['story'],
      chestOpen: true,
      live: true,
      server: {
        today: [mission],
        cooldown: [mission],
        once: [mission],
        chest: { opened: true, rewards: [reward] },
        codeLength: 6,
        resetsAt: LATER,
      },
    },
    7,
  ),
  'kv.myLocation': storedEntry<typeof useMyLocation>({ asked: true }),
  'kv.myTable': storedEntry<typeof useMyTableStore>({ table: { game: 'quiz', at: 1 } }),
  'kv.notifications': storedEntry<typeof useNotificationsStore>(
    {
      channels: {
        messages: false,
        matches: false,
        turns: false,
        people: false,
        content: false,
        rewards: false,
        billing: false,
        system: false,
        promos: false,
      },
      permission: { asked: 1, lastAt: 2, declinedSoft: 3 },
      quietFrom: 60,
      quietTo: 420,
      quietOn: false,
    },
    1,
  ),
  'kv.passes': storedEntry<typeof usePassesStore>(
    { people: [{ id: 7, name: 'Reza', age: 30, photo: '/reza.jpg', fallback: '', at: 1 }] },
    1,
  ),
  'kv.pending': storedEntry<typeof usePendingActionStore>({ action: { personId: 7, kind: 'like' }, route: '/u/7', isForNext: true }),
  'kv.photos': storedEntry<typeof useWantedPhotos>({ place: '/messages/7' }),
  'kv.postViews': storedEntry<typeof usePostViewsStore>({ seen: { 7: 7 } }),
  'kv.posts.hidden': storedEntry<{ ids: number[] }>({ ids: [7] }),
  'kv.privacy': storedEntry<typeof usePrivacyStore>({
    showAge: false,
    showBirthday: false,
    showDistance: false,
    showOnline: false,
    messageFrom: 'liked',
    paused: true,
    invisible: true,
    showOnWeb: false,
  }),
  'kv.profile': storedEntry<typeof useProfileStore>(
    {
      name: 'Sara',
      bio: 'Hello',
      birth: { y: 1999, m: 4, d: 7 },
      gender: 'woman',
      avatar: 'a1',
      interests: ['سفر'],
      place: { mode: 'manual', cityId: 'tehran' },
      verify: { state: 'retry', at: 1, reason: 'dark' },
      seal: 'good',
      consent: { version: '1.0', at: 1 },
      step: 'review',
      done: true,
      forUser: '7',
      slots: [{ picture: '/sara.jpg', state: 'uploading', key: 'k', sentAt: 1 }],
      arranged: true,
    },
    6,
  ),
  'kv.progress': storedEntry<typeof useProgressStore>({ xp: 70, seenLevel: 2, isHeard: true }, 2),
  'kv.promote': storedEntry<typeof usePromotedPosts>({
    promos: { 7: { plan: 'd1', at: 1, until: LATER, since: { views: 1, likes: 2, comments: 3 } } },
  }),
  'kv.quickstart': storedEntry<typeof useQuickStartStore>({ step: 'photo', paid: ['name'], reward: 20, dismissed: true }),
  'kv.quiz': storedEntry<typeof useQuizStore>(
    { begun: 7, seen: ['q1'], wins: 1, losses: 2, draws: 3, streak: 4, weekWins: 5, weekStart: 1 },
    1,
  ),
  'kv.rating': storedEntry<typeof useRatingStore>({ rating: { quiz: 0.7 }, played: { quiz: 3 } }, 1),
  'kv.reactions': storedEntry<typeof useReactionsStore>({ owned: ['cat'] }, 1),
  'kv.referral': storedEntry<typeof useReferralStore>({
    code: 'REZA',
    source: 'link',
    capturedAt: 1,
    isForNext: true,
    redeemed: true,
    redeemedFor: '7',
    outcome: 'ok',
    unasked: 'SARA',
  }),
  'kv.reports': storedEntry<typeof useReportQueue>({
    queue: [{ key: 'u7', reasons: ['scam'], note: 'money' }],
  }),
  'kv.search.history': storedEntry<typeof useSearchHistory>({ entries: [{ kind: 'tag', value: 'tea', label: 'tea' }] }),
  'kv.session': storedEntry<typeof useSessionStore>({
    userId: '7',
    identity: { channel: 'email', value: 'sara@example.com' },
    known: { name: 'Sara', photo: '/sara.jpg', masked: 's…', identity: { channel: 'phone', value: '98912' }, guest: true, joins: true },
    byNumber: { name: 'Sara', photo: '/sara.jpg', masked: 's…', identity: { channel: 'phone', value: '98912' }, guest: true, joins: true },
    guestAt: 1,
    username: 'sara',
    usernameChangedAt: 2,
    recovery: { channel: 'phone', value: '98912' },
    recoveryAt: 3,
    telegram: 'sara',
    telegramAt: 4,
    endedAt: 5,
    forgets: true,
    formerly: ['6'],
    isNew: true,
  }),
  'kv.settings': storedEntry<typeof useSettingsStore>(
    {
      theme: 'dark',
      locale: 'en',
      sound: false,
      soundVolume: 0.5,
      soundChannels: { ui: false, social: false, game: false },
      haptics: false,
    },
    2,
  ),
  'kv.stickers.v1': storedEntry<{ body: AnimatedEmojiSet }>({ body: { set: 's', items: [['1f602', '😂']], src: '/{code}.json' } }),
  'kv.style': storedEntry<typeof useStyleStore>(
    {
      grants: { 'aura.glow': LATER },
      worn: {
        face: undefined,
        aura: 'aura.glow',
        name: 'name.mint',
        entrance: 'entrance.sparks',
        victory: 'victory.stars',
        bubble: 'bubble.gilt',
      },
    },
    2,
  ),
  'kv.takenback': storedEntry<typeof useWithdrawnMessages>({ messages: [{ clientId: 'c', threadId: 7, at: 1, isSought: true }] }),
  'kv.tg': storedEntry<typeof usePendingLink>({ nonce: 'n', until: 1 }),
  'kv.unread': storedEntry<typeof useUnreadStore>({ total: 3, matches: 1 }),
  'kv.invisible': storedEntry<typeof useInvisibleBrowsing>({ was: true }),
  'kv.goldFilters': storedEntry<typeof useGoldFilters>({ was: true }),
  'kv.totp': storedEntry<typeof useTotpConfirmation>({
    unanswered: 'k',
    key: { uri: 'otpauth://totp/Kivora?secret=K', secret: 'K', at: 1 },
  }),
  'kv.update': storedEntry<typeof useUpdateStore>({ snoozedUntil: 1, snoozedFor: 2 }, 2),
  'kv.voice': storedEntry<{ own: boolean }>({ own: true }),
  'kv.waitedAt': storedEntry<typeof useWaitedMatches>({
    tables: { 7: 1 },
    kinds: { 7: 'daily' },
    unshared: [7],
    invited: { 7: { game: 'quiz', at: 1, before: ['7'] } },
    listed: { 7: 1 },
    playing: 7,
  }),
  'kv.wallet': storedEntry<typeof useWalletStore>(
    {
      diamonds: 1,
      coins: 2,
      used: 3,
      extra: 4,
      videos: 5,
      grantSeq: 6,
      refillAt: LATER,
      quota: { limit: 10, used: 3, extra: 4, remaining: 11, resets_at: LATER, window_minutes: 30, unlimited: true },
      unlimited: true,
      gold: true,
      goldUntil: LATER,
      boostUntil: LATER,
      boostFrom: 1,
      boards: ['night'],
      dice: ['ruby'],
      pawns: ['ruby'],
      avatars: ['a1'],
    },
    10,
  ),
  'kv.wheel': storedEntry<typeof useWheelStore>(
    {
      day: DAY,
      freeUsed: 1,
      videoUsed: 2,
      resetsAt: LATER,
      upgradesLeft: 3,
      upgradable: { id: 's1' },
      history: [spin],
      stake: 1,
      earned: true,
      muted: true,
      pending: { level: 1, socket: 2, result: { ...spin, upgradable: null } },
      open: { status: 'unsure', key: 'k', after: 1, at: WRITTEN_AT, level: 1, source: 'video', seed: 's' },
      live: true,
      winners: [{ name: 'Reza', socket: 1, level: 2, ago: 3 }],
      winnersAt: 5,
    },
    3,
  ),
}
