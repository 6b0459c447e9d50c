import { PRIVACY } from '#/account/privacyStore'
import { type SettingsEntry, type SettingsSheet, searchEntriesOf } from '#/account/settingRow'
import { SETTINGS } from '#/account/settingsStore'
import type { TextKey } from '#/core/i18n/translate'
import { bestFieldScore, searchTokens } from '#/core/text/match'

const at = (route: string, id: string, title: TextKey, page: TextKey, hits: TextKey) => searchEntriesOf(route, page)(id, title, hits)
const over = (sheet: SettingsSheet, title: TextKey, page: TextKey, hits: TextKey): SettingsEntry => ({
  id: sheet,
  title,
  page,
  hits,
  to: { sheet },
})
/** The search entries in the rows of a store. */
const of = (rows: object) => Object.values(rows).flatMap(({ search }: { search: readonly SettingsEntry[] }) => search)

/**
 * All settings that the search can find. Settings in a store define their entries in their own rows. If two match equally well, the earlier
 * one comes first.
 */
export const SETTINGS_INDEX: readonly SettingsEntry[] = [
  over('account', 'account.title', 'settings.group.you', 'search.h.account'),
  at('/settings/privacy', 'privacy', 'settings.row.privacy', 'settings.group.you', 'search.h.privacy'),
  ...of(PRIVACY),
  at('/settings/privacy', 'showCity', 'privacy.showCity', 'settings.row.privacy', 'search.h.showCity'),
  at('/settings/privacy', 'blocked', 'privacy.blocked', 'settings.row.privacy', 'search.h.blocked'),
  at('/settings/account', 'accountStatus', 'account.status', 'settings.row.privacy', 'search.h.accountStatus'),
  at('/settings/privacy', 'delete', 'privacy.delete', 'settings.row.privacy', 'search.h.delete'),
  at('/settings/security', 'security', 'settings.row.security', 'settings.group.you', 'search.h.security'),
  at('/settings/security', 'password', 'security.password', 'settings.row.security', 'search.h.password'),
  at('/settings/security', 'totp', 'security.totp', 'settings.row.security', 'search.h.totp'),
  at('/settings/security', 'devices', 'security.devices', 'settings.row.security', 'search.h.devices'),
  at('/settings/gold', 'gold', 'settings.row.gold', 'settings.group.money', 'search.h.gold'),
  at('/settings/activity', 'activity', 'activity.title', 'settings.group.you', 'search.h.activity'),
  at('/settings/wallet', 'wallet', 'me.wallet', 'settings.group.money', 'search.h.wallet'),
  at('/settings/wallet', 'swap', 'wallet.swap', 'me.wallet', 'search.h.swap'),
  at('/settings/wallet', 'log', 'wallet.log', 'me.wallet', 'search.h.log'),
  at('/settings/sponsor', 'sponsor', 'settings.sponsor.title', 'settings.group.money', 'search.h.sponsor'),
  at('/settings/notifications', 'notif', 'settings.row.notif', 'settings.group.app', 'search.h.notif'),
  at('/messages/settings', 'chat', 'settings.row.chat', 'settings.group.app', 'search.h.chat'),
  over('feed', 'settings.row.feed', 'settings.group.app', 'search.h.feed'),
  at('/settings/permissions', 'perms', 'settings.perms.title', 'settings.group.app', 'search.h.perms'),
  at('/settings/look', 'look', 'settings.look.title', 'settings.group.look', 'search.h.look'),
  ...of(SETTINGS),
  at('/settings/look', 'motion', 'look.motion', 'settings.look.title', 'search.h.motion'),
  at('/settings/storage', 'storage', 'settings.storage.title', 'settings.group.look', 'search.h.storage'),
  at('/settings/storage', 'clearCache', 'storage.clear', 'settings.storage.title', 'search.h.clearCache'),
  at('/settings/storage', 'autoplay', 'storage.autoplay', 'settings.storage.title', 'search.h.autoplay'),
  at('/settings/support', 'support', 'support.title', 'settings.group.help', 'search.h.support'),
  at('/settings/support', 'ticket', 'support.ticket.new', 'support.title', 'search.h.ticket'),
  at('/settings/support/faq', 'faq', 'faq.title', 'support.title', 'search.h.faq'),
  over('legal', 'settings.row.legal', 'settings.group.help', 'search.h.legal'),
  at('/settings/about', 'about', 'settings.about.title', 'settings.group.help', 'search.h.about'),
]

/** Returns the settings that match a query best. Words without a match lower the score but don't exclude a setting. */
export function searchSettings(query: string, t: (key: TextKey) => string, most = 8): SettingsEntry[] {
  const tokens = searchTokens(query)
  return SETTINGS_INDEX.map((entry) => {
    const fields = [[t(entry.title), 1] as const, [t(entry.hits), 0.85] as const, [t(entry.page), 0.4] as const]
    const scores = tokens.map((token) => bestFieldScore(fields, token)).filter(Boolean)
    return { entry, score: (scores.reduce((sum, score) => sum + score, 0) * scores.length) / tokens.length }
  })
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .slice(0, most)
    .map(({ entry }) => entry)
}
