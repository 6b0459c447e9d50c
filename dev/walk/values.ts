import { gameSettings } from '../server/matches/matches'
import { medalsOf } from '../server/routes/badges'
import type { User, World } from '../server/world'
import type { Deeds } from './deeds/deed'
import type { Phone } from './phone'
import type { Picture } from './pictures'

/** A value that a user has only once, such as the theme. In the end, all their phones and the server must have the last choice. */
interface Value {
  choices: readonly unknown[]
  /** Returns false if the phone doesn't offer the choice. */
  choose: (phone: Phone, choice: never) => unknown
  shown: (phone: Phone) => unknown
  held: (user: User, world: World) => unknown
}

const CITIES = ['tehran', 'shiraz']
const BADGES = ['face', 'named']
const PHOTOS = ['p0', 'p1', 'p2']
const nameOf = (url: string) => /(\w+)\.webp$/.exec(url)?.[1]
const meOf = (user: User) => user.me as { place?: { mode: string; city_id?: number }; photos?: { url: string; is_avatar: boolean }[] }
const settingsOf = (user: User) =>
  (user.me.settings ?? {}) as { theme?: string } & Record<'chat' | 'notify' | 'privacy', Picture | undefined>

const VALUES: Record<string, Value> = {
  theme: {
    choices: ['light', 'dark', 'system'],
    choose: ({ app }, theme: 'light' | 'dark' | 'system') => app.useSettingsStore.getState().setTheme(theme),
    shown: ({ app }) => app.useSettingsStore.getState().theme,
    held: (user) => settingsOf(user).theme ?? 'light',
  },
  enterSends: {
    choices: [true, false],
    choose: ({ app }, enterSends: boolean) => app.useChatSettingsStore.getState().set({ enterSends }),
    shown: ({ app }) => app.useChatSettingsStore.getState().enterSends,
    held: (user) => settingsOf(user).chat?.enterSends ?? false,
  },
  promos: {
    choices: [true, false],
    choose: ({ app }, isOn: boolean) => app.useNotificationsStore.getState().setChannel('promos', isOn),
    shown: ({ app }) => app.useNotificationsStore.getState().channels.promos,
    held: (user) => settingsOf(user).notify?.promos ?? true,
  },
  age: {
    choices: [true, false],
    choose: ({ app }, isShown: boolean) => app.usePrivacyStore.getState().setShowAge(isShown),
    shown: ({ app }) => app.usePrivacyStore.getState().showAge,
    held: (user) => !settingsOf(user).privacy?.ageHidden,
  },
  presence: {
    choices: [true, false],
    choose: ({ app }, isShown: boolean) => app.usePrivacyStore.getState().setShowOnline(isShown),
    shown: ({ app }) => app.usePrivacyStore.getState().showOnline,
    held: (user) => settingsOf(user).privacy?.lastSeen !== 'nobody',
  },
  place: {
    choices: ['off', ...CITIES],
    choose: ({ app }, city: string) =>
      app.useProfileStore.getState().setPlace(city === 'off' ? { mode: 'off', cityId: null } : { mode: 'manual', cityId: city }),
    shown: ({ app }) => {
      const { mode, cityId } = app.useProfileStore.getState().place
      return mode === 'off' ? mode : cityId
    },
    held: (user) => {
      const { mode = 'off', city_id = 0 } = meOf(user).place ?? {}
      return mode === 'off' ? mode : CITIES[city_id - 1]
    },
  },
  photos: {
    choices: [PHOTOS, ['p1', 'p0', 'p2'], ['p2', 'p1', 'p0']],
    choose: ({ app }, order: string[]) => {
      const left = app.useProfileStore.getState().photos.map(nameOf)
      // After an empty reply, the phone may show no photos yet.
      if (!left.length) return false
      for (const [to, name] of order.filter((photo) => left.includes(photo)).entries()) {
        const { photos, movePhoto } = app.useProfileStore.getState()
        movePhoto(photos.map(nameOf).indexOf(name), to)
      }
    },
    shown: ({ app }) => app.useProfileStore.getState().photos.map(nameOf),
    // The main photo is the first one.
    held: (user) => {
      const photos = meOf(user).photos ?? []
      return photos[0]?.is_avatar ? photos.map(({ url }) => nameOf(url)) : photos
    },
  },
  pins: {
    choices: [[], ['face'], ['named']],
    choose: ({ app }, ids: string[]) => app.saveFeaturedBadges(ids),
    shown: ({ app }) => app.useBadgeStore.getState().featured,
    held: (user, world) => medalsOf(world, user).featured,
  },
  formation: {
    choices: ['classic', 'attack', 'defense'],
    choose: ({ app }, formation: string) => app.chooseSetting('formation', formation),
    shown: ({ app }) => app.useFootballStore.getState().formation,
    held: (user, world) => gameSettings(world, user, 'football').formation ?? 'classic',
  },
  minutes: {
    choices: [2, 5],
    choose: ({ app }, minutes: number) => app.chooseSetting('minutes', String(minutes)),
    shown: ({ app }) => app.useFootballStore.getState().minutes,
    held: (user, world) => gameSettings(world, user, 'football').minutes ?? 2,
  },
}

const eachValue = (find: (value: Value) => unknown): Picture =>
  Object.fromEntries(Object.entries(VALUES).map(([name, value]) => [name, find(value)]))
export const valuesShown = (phone: Phone): Picture => eachValue(({ shown }) => shown(phone))
export const valuesHeld = (user: User, world: World): Picture => eachValue(({ held }) => held(user, world))

export const choosing: Deeds = Object.fromEntries(
  Object.entries(VALUES).map(([name, { choices, choose, shown }]) => [
    `chooses ${name}`,
    (phone: Phone, n: number) => {
      const others = choices.filter((choice) => JSON.stringify(choice) !== JSON.stringify(shown(phone)))
      const choice = others[n % others.length]
      if (choose(phone, choice as never) === false) return
      return { [`values.${name}`]: choice }
    },
  ]),
)

/** Adds the cities, badges and photos that the users choose from. */
export function prepareValues(world: World, users: readonly User[]): void {
  world.dataOf<object>('bootstrap', () => ({ cities: CITIES.map((slug, k) => ({ id: k + 1, slug })) }))
  for (const user of users) {
    medalsOf(world, user).earned = Object.fromEntries(BADGES.map((id) => [id, 1]))
    meOf(user).photos = PHOTOS.map((name, k) => ({ id: world.nextId(), url: `/files/${user.id}/${name}.webp`, is_avatar: k === 0 }))
  }
}
