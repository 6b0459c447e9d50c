import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { fields, oneOf } from '#/lib/schema'
import { type SettingsOf, searchEntriesOf, setting, settingsFrom } from './settingRow'

/** People who may send the first message: everyone, only matches, or only people that the user likes. */
export const MESSAGE_FROM_OPTIONS = ['all', 'mutual', 'liked'] as const
type MessageFrom = (typeof MESSAGE_FROM_OPTIONS)[number]

const found = searchEntriesOf('/settings/privacy', 'settings.row.privacy')
const invert = (on: boolean) => !on

export const PRIVACY = {
  showAge: setting<boolean>({
    defaultValue: true,
    server: 'privacy.ageHidden',
    toServer: invert,
    search: [found('showAge', 'privacy.showAge', 'search.h.showAge')],
  }),
  showBirthday: setting<boolean>({
    defaultValue: true,
    server: 'privacy.birthdayHidden',
    toServer: invert,
    search: [found('showBirthday', 'privacy.showBirthday', 'search.h.showBirthday')],
  }),
  showDistance: setting<boolean>({
    defaultValue: true,
    server: 'privacy.distanceHidden',
    toServer: invert,
    search: [found('showDistance', 'privacy.showDistance', 'search.h.showDistance')],
  }),
  /** The online status and the last-seen time together. */
  showOnline: setting<boolean>({
    defaultValue: true,
    server: 'privacy.lastSeen',
    toServer: (on) => (on ? 'everyone' : 'nobody'),
    search: [found('showOnline', 'privacy.showOnline', 'search.h.showOnline')],
  }),
  messageFrom: setting<MessageFrom>({
    defaultValue: 'all',
    server: 'privacy.messageFrom',
    choices: MESSAGE_FROM_OPTIONS,
    search: [found('messageFrom', 'privacy.messageFrom', 'search.h.messageFrom')],
  }),
  /** The user's card isn't shown to others; conversations stay. */
  paused: setting<boolean>({
    defaultValue: false,
    server: 'privacy.hidden',
    search: [found('paused', 'privacy.paused', 'search.h.paused')],
  }),
  /** The user doesn't appear in other people's lists of visitors. */
  invisible: setting<boolean>({
    defaultValue: false,
    server: 'privacy.invisible',
    search: [found('invisible', 'privacy.invisible', 'search.h.invisible')],
  }),
  showOnWeb: setting<boolean>({
    defaultValue: true,
    server: 'privacy.web',
    search: [found('showOnWeb', 'privacy.web', 'search.h.web')],
  }),
}

export type Privacy = SettingsOf<typeof PRIVACY>

export const usePrivacyStore = create<ReturnType<typeof settingsFrom<typeof PRIVACY>>>()(
  persisted((set) => settingsFrom(PRIVACY, set), {
    name: 'kv.privacy',
    scope: 'user',
    read: fields({ messageFrom: oneOf(MESSAGE_FROM_OPTIONS) }),
  }),
)
