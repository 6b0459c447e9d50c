import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { oneOf, shaped } from '#/lib/shapes'
import { entriesOf, type SettingRow } from './settingRow'

/** Who may write first: anyone who sees my card, only after two hearts, or only people I gave a heart to. */
export const MESSAGE_FROM_OPTIONS = ['all', 'mutual', 'liked'] as const
type MessageFrom = (typeof MESSAGE_FROM_OPTIONS)[number]

const onOff = (usual: boolean, row: SettingRow<boolean>) => ({ usual, ...row })
const found = entriesOf('/settings/privacy', 'settings.row.privacy')
const not = (on: boolean) => !on

/** All that can be set about privacy, a row each: `showAge` gives the store its field and `setShowAge`. */
export const PRIVACY = {
  showAge: onOff(true, {
    server: 'privacy.ageHidden',
    says: not,
    search: [found('showAge', 'privacy.showAge', 'search.h.showAge')],
  }),
  showBirthday: onOff(true, {
    server: 'privacy.birthdayHidden',
    says: not,
    search: [found('showBirthday', 'privacy.showBirthday', 'search.h.showBirthday')],
  }),
  showDistance: onOff(true, {
    server: 'privacy.distanceHidden',
    says: not,
    search: [found('showDistance', 'privacy.showDistance', 'search.h.showDistance')],
  }),
  /** My online dot and my last-seen time, both together. */
  showOnline: onOff(true, {
    server: 'privacy.lastSeen',
    says: (on) => (on ? 'everyone' : 'nobody'),
    search: [found('showOnline', 'privacy.showOnline', 'search.h.showOnline')],
  }),
  messageFrom: {
    usual: 'all' as MessageFrom,
    server: 'privacy.messageFrom',
    choices: MESSAGE_FROM_OPTIONS,
    search: [found('messageFrom', 'privacy.messageFrom', 'search.h.messageFrom')],
  },
  /** My card is out of discovery; conversations stay. */
  paused: onOff(false, {
    server: 'privacy.hidden',
    search: [found('paused', 'privacy.paused', 'search.h.paused')],
  }),
  /** I visit profiles without being listed among their viewers. */
  invisible: onOff(false, {
    server: 'privacy.invisible',
    search: [found('invisible', 'privacy.invisible', 'search.h.invisible')],
  }),
  showOnWeb: onOff(true, {
    server: 'privacy.web',
    search: [found('showOnWeb', 'privacy.web', 'search.h.web')],
  }),
}

export type Privacy = { [Field in keyof typeof PRIVACY]: (typeof PRIVACY)[Field]['usual'] }
type Setters = { [Field in keyof Privacy as `set${Capitalize<Field>}`]: (value: Privacy[Field]) => void }

export const usePrivacyStore = create<Privacy & Setters>()(
  kept(
    (set) => {
      const parts = Object.entries(PRIVACY).flatMap(([field, { usual }]) => [
        [field, usual],
        [`set${field[0]!.toUpperCase()}${field.slice(1)}`, (value: unknown) => set({ [field]: value })],
      ])
      return Object.fromEntries(parts) as Privacy & Setters
    },
    { name: 'kv.privacy', read: shaped({ messageFrom: oneOf(MESSAGE_FROM_OPTIONS) }) },
  ),
)
