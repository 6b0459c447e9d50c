/*
 * Builds the list of settings that the search knows and ranks it for a query. Entries hold
 * translation keys, not texts, and `searchSettings` translates them on each call, so one list
 * serves all languages. Settings kept in a store bring their entries along in their rows, and the
 * others are written out here. An entry leads either to a route or to a sheet.
 */
import { PRIVACY } from '#/account/privacyStore'
import { type SettingsEntry, type SettingsSheet, searchEntriesOf } from '#/account/settingRow'
import { SETTINGS } from '#/account/settingsStore'
import type { TextKey } from '#/core/i18n/translate'
import { bestFieldScore, searchTokens } from '#/core/text/match'

/**
 * Puts the id after the route, so that entries of one screen line up in the list.
 * `searchEntriesOf` takes the route and page first and returns a function for the single entry.
 */
const routeEntry = (route: string, id: string, title: TextKey, page: TextKey, hits: TextKey) =>
  searchEntriesOf(route, page)(id, title, hits)
/**
 * The sheet's name is also the id of the entry, so a second entry for the same sheet would have
 * the same id.
 */
const sheetEntry = (sheet: SettingsSheet, title: TextKey, page: TextKey, hits: TextKey): SettingsEntry => ({
  id: sheet,
  title,
  page,
  hits,
  to: { sheet },
})
/** The search entries in the rows of a store. */
const entriesOfRows = (rows: object) => Object.values(rows).flatMap(({ search }: { search: readonly SettingsEntry[] }) => search)

/**
 * All settings that the search can find. Settings in a store define their entries in their own rows. If two match equally well, the earlier
 * one comes first.
 */
export const SETTINGS_INDEX: readonly SettingsEntry[] = [
  sheetEntry('account', 'account.title', 'settings.group.you', 'search.h.account'),
  routeEntry('/settings/profile', 'profile', 'me.editProfile', 'settings.group.you', 'search.h.profile'),
  routeEntry('/settings/privacy', 'privacy', 'settings.row.privacy', 'settings.group.you', 'search.h.privacy'),
  ...entriesOfRows(PRIVACY),
  routeEntry('/settings/privacy', 'showCity', 'privacy.showCity', 'settings.row.privacy', 'search.h.showCity'),
  routeEntry('/settings/privacy', 'blocked', 'privacy.blocked', 'settings.row.privacy', 'search.h.blocked'),
  routeEntry('/settings/account', 'accountStatus', 'account.status', 'settings.row.privacy', 'search.h.accountStatus'),
  routeEntry('/settings/privacy', 'delete', 'privacy.delete', 'settings.row.privacy', 'search.h.delete'),
  routeEntry('/settings/security', 'security', 'settings.row.security', 'settings.group.you', 'search.h.security'),
  routeEntry('/settings/security', 'password', 'security.password', 'settings.row.security', 'search.h.password'),
  routeEntry('/settings/security', 'totp', 'security.totp', 'settings.row.security', 'search.h.totp'),
  routeEntry('/settings/security', 'devices', 'security.devices', 'settings.row.security', 'search.h.devices'),
  routeEntry('/settings/gold', 'gold', 'settings.row.gold', 'settings.group.money', 'search.h.gold'),
  routeEntry('/settings/activity', 'activity', 'activity.title', 'settings.group.you', 'search.h.activity'),
  routeEntry('/settings/wallet', 'wallet', 'me.wallet', 'settings.group.money', 'search.h.wallet'),
  routeEntry('/settings/wallet', 'swap', 'wallet.swap', 'me.wallet', 'search.h.swap'),
  routeEntry('/settings/wallet', 'log', 'wallet.log', 'me.wallet', 'search.h.log'),
  routeEntry('/settings/sponsor', 'sponsor', 'settings.sponsor.title', 'settings.group.money', 'search.h.sponsor'),
  routeEntry('/settings/notifications', 'notif', 'settings.row.notif', 'settings.group.app', 'search.h.notif'),
  routeEntry('/messages/settings', 'chat', 'settings.row.chat', 'settings.group.app', 'search.h.chat'),
  sheetEntry('feed', 'settings.row.feed', 'settings.group.app', 'search.h.feed'),
  routeEntry('/settings/permissions', 'perms', 'settings.perms.title', 'settings.group.app', 'search.h.perms'),
  routeEntry('/settings/look', 'look', 'settings.look.title', 'settings.group.look', 'search.h.look'),
  ...entriesOfRows(SETTINGS),
  routeEntry('/settings/look', 'motion', 'look.motion', 'settings.look.title', 'search.h.motion'),
  routeEntry('/settings/storage', 'storage', 'settings.storage.title', 'settings.group.look', 'search.h.storage'),
  routeEntry('/settings/storage', 'clearCache', 'storage.clear', 'settings.storage.title', 'search.h.clearCache'),
  routeEntry('/settings/storage', 'autoplay', 'storage.autoplay', 'settings.storage.title', 'search.h.autoplay'),
  routeEntry('/settings/support', 'support', 'support.title', 'settings.group.help', 'search.h.support'),
  routeEntry('/settings/support', 'ticket', 'support.ticket.new', 'support.title', 'search.h.ticket'),
  routeEntry('/settings/support/faq', 'faq', 'faq.title', 'support.title', 'search.h.faq'),
  sheetEntry('legal', 'settings.row.legal', 'settings.group.help', 'search.h.legal'),
  routeEntry('/settings/about', 'about', 'settings.about.title', 'settings.group.help', 'search.h.about'),
]

/** Returns the settings that match a query best. Words without a match lower the score but don't exclude a setting. */
export function searchSettings(query: string, t: (key: TextKey) => string, most = 8): SettingsEntry[] {
  // Can be empty, for instance if a query has nothing that counts as a word. The division below
  // then gives 0 / 0, which is NaN, and as NaN > 0 is false, no setting is returned.
  const tokens = searchTokens(query)
  // Scores the whole index in its own order. The sort below is stable, so settings with equal
  // scores keep that order, and moving an entry in the list can change which result comes first.
  return SETTINGS_INDEX.map((entry) => {
    // The numbers are weights: a match in the title counts most, one in the keywords slightly
    // less, and one in the name of the page least. So a word from a page's name brings up its
    // settings, but below those that match by themselves.
    const fields = [[t(entry.title), 1] as const, [t(entry.hits), 0.85] as const, [t(entry.page), 0.4] as const]
    // Takes one score for each word, from its best field. Words that match nowhere give 0 and are
    // removed, so `scores.length` is the number of matched words.
    const scores = tokens.map((token) => bestFieldScore(fields, token)).filter(Boolean)
    // The sum is multiplied by the share of matched words. With two words that score 1 each, the
    // result is 2 * 2 / 2 = 2. If only one of them matches, it is 1 * 1 / 2 = 0.5, so settings
    // that match the whole query come first.
    return { entry, score: (scores.reduce((sum, score) => sum + score, 0) * scores.length) / tokens.length }
  })
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .slice(0, most)
    .map(({ entry }) => entry)
}
