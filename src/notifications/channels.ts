/** How the phone presents notifications of one channel. The server sends the ids; the names are the texts `notif.channel.ID`. */
interface ChannelSpec {
  lockscreen: 'private' | 'public'
  importance: 'min' | 'low' | 'default' | 'high'
  sound: boolean
  vibrate: boolean
  badge: boolean
  group: 'children' | 'summary' | null
  /** The user can switch it off. */
  optional: boolean
}

const loud = {
  lockscreen: 'public',
  importance: 'high',
  sound: true,
  vibrate: true,
  badge: true,
  group: 'children',
  optional: true,
} as const
const quiet = { ...loud, importance: 'low', sound: false, vibrate: false, group: 'summary' } as const

/** In the order in which the phone and the settings list them. */
export const NOTIFICATION_CHANNELS = {
  messages: { ...loud, lockscreen: 'private' },
  matches: loud,
  turns: loud,
  people: { ...quiet, importance: 'default', sound: true },
  content: quiet,
  rewards: { ...quiet, badge: false },
  billing: { ...loud, importance: 'default', badge: false, group: null },
  system: { ...loud, badge: false, group: null, optional: false },
  promos: { ...quiet, importance: 'min', badge: false },
} as const satisfies Record<string, ChannelSpec>

export type ChannelId = keyof typeof NOTIFICATION_CHANNELS
export const NOTIF_CHANNEL_ORDER = Object.keys(NOTIFICATION_CHANNELS) as ChannelId[]

export type ChannelPrefs = Record<ChannelId, boolean>
export const DEFAULT_CHANNEL_PREFS = Object.fromEntries(NOTIF_CHANNEL_ORDER.map((id) => [id, true])) as ChannelPrefs
