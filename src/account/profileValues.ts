import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { failureOf } from '#/core/net/failure'
import { refreshMe } from '#/core/net/resync'
import { serverNow } from '#/core/net/serverClock'
import { signedInAs } from '#/core/net/sessionStore'
import { sharedValues } from '#/core/net/sharedValues'
import { perUserMemory, resetPerUser } from '#/lib/persistedStore'
import { fieldsOf, itemsOf, listOf, mapOf, NoList, textOf } from '#/lib/readFields'
import { citySlug, knowsCities, serverCityId } from '#/people/citySlug'
import { fromFields, isTooShort, type ProfileFields, profileFields } from '#/people/profileFields'
import { MAX_INTERESTS, type Place, useProfileStore } from '#/people/profileStore'
import { sayText } from '#/ui/kit/sayText'
import { blockedTexts, CHECKED, isUnfit } from './blockedTexts'
import { PRIVACY } from './privacyStore'
import { applyUserBalances, type ServerBalances } from './quickStartStore'
import { toldFirst } from './settingsSync'
import type { ProfileSyncStatus } from './setup/profileLabels'

/** Fields that the server can refuse, by their names there. */
const REFUSABLE = { name: 'name', bio: 'bio', gender: 'gender', birth_date: 'birth', interests: 'interests' } as const
type WireField = keyof typeof REFUSABLE

interface ProfileSyncState {
  status: ProfileSyncStatus
  /** Refused fields with the server's messages. */
  rejected: Partial<Record<(typeof REFUSABLE)[WireField], string>>
  savedAt: number | null
}

/** The state of saving the profile. There is no save button; changes are sent automatically. */
export const useProfileSyncStatus = create<ProfileSyncState>(() => ({ status: 'idle', rejected: {}, savedAt: null }))
resetPerUser(useProfileSyncStatus)

const own = useProfileStore.getState
const takeBalances = (reply: unknown, askedAt: number | null) =>
  askedAt !== null && applyUserBalances(fieldsOf(reply).user as ServerBalances | undefined, askedAt)
const messageOf = (value: unknown): string => textOf(value) ?? textOf(itemsOf(value)[0]) ?? ''

/** The texts and facts of the user's profile. */
export const profileValues = sharedValues<ProfileFields>('profile', {
  stores: [useProfileStore],
  read: (known) => {
    const fields: Partial<ProfileFields> = profileFields(own())
    // A name is still being typed, perhaps after the old one was deleted.
    if (isTooShort(own().name) && (own().name || known.name)) fields.name = undefined
    for (const field of blockedTexts(own())) fields[field] = undefined
    return fields
  },
  show: (values) => {
    const shown = fromFields({ bio: null, interests: [], ...values })
    const names = (Object.keys(values) as WireField[]).map((field) => REFUSABLE[field])
    const interests = shown.interests.slice(0, MAX_INTERESTS)
    useProfileStore.setState(Object.fromEntries(names.map((name) => [name, { ...shown, interests }[name]])))
  },
  // In the first steps of the setup, the user may fill these in before this code is loaded.
  usual: { bio: null, interests: [] },
  lists: ['interests'],
  call: (json) => ({ method: 'PATCH', path: '/me/profile', json }),
  renew: refreshMe,
  first: async (values) => {
    if (values.interests) await readInterests()
    const covering = values.birth_date ? [PRIVACY.paused, PRIVACY.showAge, PRIVACY.showBirthday] : [PRIVACY.paused]
    await Promise.all(covering.map(toldFirst))
  },
  done: (_, reply, askedAt) => {
    takeBalances(reply, askedAt)
    useProfileSyncStatus.setState({ status: 'saved', savedAt: serverNow() })
  },
  refused: (values, error) => {
    useProfileSyncStatus.setState({ status: 'rejected' })
    // The restriction's sheet explains it. Others still see the old values, so the user does too.
    if (failureOf(error) === 'restricted') return false
    const { fields, message } = fieldsOf(error.body)
    const [why = messageOf(message)] = Object.values(mapOf(fields, messageOf))
    const rejected = Object.fromEntries((Object.keys(values) as WireField[]).map((field) => [REFUSABLE[field], why]))
    useProfileSyncStatus.setState((sync) => ({ rejected: { ...sync.rejected, ...rejected } }))
    return true
  },
  onState: tellState,
  pause: 900,
})

/** How many responses in a row had null in place of the list. */
const reading = perUserMemory(() => ({ nulls: 0 }))

/** Another phone may have changed the list, which is sent as a whole. Throws if the response is damaged. */
async function readInterests(): Promise<void> {
  const askedAt = performance.now()
  const { user } = fieldsOf(await apiRequest('/me'))
  if (!user) throw new Error('/me without a user')
  const { interests } = fieldsOf(user)
  const list = listOf<string>(interests, 'string')
  if (list) profileValues.hear({ interests: list }, askedAt)
  reading().nulls = interests === null ? reading().nulls + 1 : 0
  // A server that keeps sending null means an empty list.
  if (interests === null && reading().nulls < 5) throw new NoList('interests were asked for, and null came')
}

/** Replaces texts that can't be sent with the server's, so that the user's own profile shows what others see. */
export function dropBlockedTexts(): void {
  const known = profileValues.known()
  const unfit = CHECKED.filter((field) => field in known && isUnfit(own()[field], field))
  if (unfit.length) useProfileStore.setState(Object.fromEntries(unfit.map((field) => [field, known[field] ?? ''])))
}

/** The message about a refused value ends with its next change. */
function tellState(isTried: boolean): void {
  if (!signedInAs()) return
  const { status, rejected: before } = useProfileSyncStatus.getState()
  const isRefused = ([field]: [string, unknown]) =>
    (Object.keys(REFUSABLE) as WireField[]).some((name) => REFUSABLE[name] === field && profileValues.isRefused(name))
  const rejected = Object.fromEntries(Object.entries(before).filter(isRefused))
  const isWaiting = Object.keys(profileValues.waiting()).length > 0
  const rest = Object.keys(rejected).length ? 'rejected' : isTried || status === 'saved' ? status : 'idle'
  useProfileSyncStatus.setState({ status: isWaiting ? (isTried ? 'offline' : 'saving') : rest, rejected })
}

/** The server's number of the city. Until its list of cities is there, a choice has the phone's name for it. */
interface SharedPlace {
  mode: Place['mode']
  city_id?: number | string
}

function showPlace({ mode, city_id }: SharedPlace): void {
  const city = typeof city_id === 'string' ? city_id : citySlug(city_id)
  if (mode === 'manual' && !city) return
  // The server may forget a hidden city, so the phone keeps it.
  const hidden = mode === 'off' ? own().place.cityId : null
  useProfileStore.setState({ place: { mode, cityId: city ?? hidden } })
}

/** A city that the server doesn't know would be seen by nobody. */
function refuseUnknownCity(): void {
  const { mode, cityId } = own().place
  if (mode !== 'manual' || cityId === null || !knowsCities() || serverCityId(cityId) !== undefined) return
  showPlace(placeValue.known().place ?? { mode: 'off' })
  sayText({ id: 'place', title: 'profile.place.unknown', tone: 'warning' })
}

/** Where the user is, as they have chosen it. A location that the phone determines is sent elsewhere. */
export const placeValue = sharedValues<{ place: SharedPlace }>('place', {
  stores: [useProfileStore],
  read: () => {
    const { mode, cityId } = own().place
    if (mode === 'off') return { place: { mode } }
    if (mode === 'device' || cityId === null) return {}
    return { place: { mode, city_id: cityId } }
  },
  show: ({ place }) => place && showPlace(place),
  usual: { place: { mode: 'off' } },
  call: ({ place }) => {
    const city_id = typeof place?.city_id === 'string' ? serverCityId(place.city_id) : place?.city_id
    return { method: 'PUT', path: '/me/place', json: { ...place, city_id } }
  },
  renew: refreshMe,
  first: async ({ place }) => {
    if (place?.city_id !== undefined && !knowsCities()) throw new Error('the cities aren’t here yet')
    await Promise.all([PRIVACY.paused, PRIVACY.showDistance].map(toldFirst))
  },
  done: (_, reply, askedAt) => takeBalances(reply, askedAt),
  refused: () => {
    useProfileSyncStatus.setState({ status: 'rejected' })
    return false
  },
  onState: (isTried) => {
    refuseUnknownCity()
    // A change by the user also removes the message about a refused place.
    if (!isTried) tellState(false)
  },
})
