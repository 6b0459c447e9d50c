import { apiRequest } from '#/core/net/request/apiClient'
import { ApiError } from '#/core/net/request/apiErrors'
import { failureOf } from '#/core/net/request/failure'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { syncedValues } from '#/core/net/writing/syncedValues'
import { refreshAccount } from '#/core/session/resync'
import { perUserMemory } from '#/core/storage/persistedStore'
import { createLock } from '#/lib/createLock'
import { fieldsOf, listOf, NoList } from '#/lib/readFields'
import { citySlug, hasCities, serverCityId } from '#/people/citySlug'
import { showAlertText } from '#/ui/kit/notices/showAlertText'
import { blockedTexts, CHECKED, isUnfit } from './blockedTexts'
import { PRIVACY } from './privacyStore'
import { fromFields, isTooShort, type ProfileFields, profileFields } from './profileFields'
import { MAX_INTERESTS, type Place, type Profile, TERMS_VERSION, useProfileStore } from './profileStore'
import { applyUserBalances } from './quickStartStore'
import { ensureSettingSent } from './settingsSync'

const getProfile = useProfileStore.getState
/** If the server has refused these texts in an earlier run, it does so again after each start. */
const atStart: Partial<ProfileFields> = profileFields(getProfile())

/** Taken while the user looks at the wheels for the date of birth. */
export const takeBirthWheels = createLock()

/** The texts and facts of the user's profile. */
export const profileValues = syncedValues<ProfileFields>('profile', {
  stores: [useProfileStore],
  read: (known) => {
    const fields: Partial<ProfileFields> = profileFields(getProfile())
    // A name is still being typed, perhaps after the old one was deleted.
    if (isTooShort(getProfile().name) && (getProfile().name || known.name)) fields.name = undefined
    for (const field of blockedTexts(getProfile())) fields[field] = undefined
    return fields
  },
  show: (values) => {
    const { interests, ...shown } = fromFields({ bio: null, interests: [], ...values })
    const all = { ...shown, birth_date: shown.birth, interests: interests.slice(0, MAX_INTERESTS) }
    const names = Object.keys(values) as (keyof ProfileFields)[]
    useProfileStore.setState(Object.fromEntries(names.map((name) => [name === 'birth_date' ? 'birth' : name, all[name]])))
  },
  lists: ['interests'],
  call: (json) => ({ method: 'PATCH', path: '/me/profile', json }),
  refetch: refreshAccount,
  before: async (values) => {
    // The server could accept a date that the wheels only pass, and refuse the chosen one. Others would then see a wrong age.
    if (values.birth_date) (await takeBirthWheels())()
    if (values.interests) await readInterests()
    const covering = values.birth_date ? [PRIVACY.paused, PRIVACY.showAge, PRIVACY.showBirthday] : [PRIVACY.paused]
    await Promise.all(covering.map(ensureSettingSent))
  },
  onSuccess: applyUserBalances,
  onRefused: (values, error) => {
    // The sheet of a restriction explains it. Others still see the old values, so the user does too.
    if (failureOf(error) === 'restricted') return
    // The user may have left the editor, the only place that still shows the refused text.
    for (const field of CHECKED)
      if (field in values && values[field] !== atStart[field])
        showAlertText({ id: field, title: `profile.rejected.${field}`, tone: 'warning' })
    return 'stays'
  },
})

/** How many responses in a row had null in place of the list. */
const reading = perUserMemory(() => ({ nulls: 0 }))

/** Another phone may have changed the list, which is sent as a whole. Throws if the response is damaged. */
async function readInterests(): Promise<void> {
  const response = await apiRequest('/me', { reads: [] })
  const { user } = fieldsOf(response)
  if (!user) throw new Error('/me without a user')
  const { interests } = fieldsOf(user)
  const list = listOf<string>(interests, 'string')
  if (list) profileValues.applyServerValues({ interests: list }, requestTimeOf(response))
  reading().nulls = interests === null ? reading().nulls + 1 : 0
  // A server that keeps sending null means an empty list.
  if (interests === null && reading().nulls < 5) throw new NoList('interests were asked for, and null came')
}

/**
 * Replaces texts that can't be sent with the server's, so that the user's own profile shows what others see. `before`: the texts to restore
 * if the server's aren't known, because the app has started offline.
 */
export function dropBlockedTexts(before?: Pick<Profile, 'name' | 'bio'>): void {
  // An empty name is never sent, so it needn't be known.
  const known = { name: '', ...before, ...profileValues.known() }
  const unfit = CHECKED.filter((field) => field in known && isUnfit(getProfile()[field], field))
  if (unfit.length) useProfileStore.setState(Object.fromEntries(unfit.map((field) => [field, known[field] ?? ''])))
}

interface SharedPlace {
  mode: Place['mode']
  cityId?: string
}

/** Reads the user's place. Empty until the server's list of cities is here. */
export function readPlace({ mode, city_id }: { mode: Place['mode']; city_id: number | null }): { place?: SharedPlace } {
  const cityId = citySlug(city_id)
  if (mode === 'manual') return cityId ? { place: { mode, cityId } } : {}
  return { place: { mode } }
}

/** Where the user is, as they have chosen it. A location that the phone determines is sent elsewhere. */
export const placeValue = syncedValues<{ place: SharedPlace }>('place', {
  stores: [useProfileStore],
  read: () => {
    const { mode, cityId } = getProfile().place
    if (mode === 'off') return { place: { mode } }
    if (mode === 'device' || cityId === null) return {}
    return { place: { mode, cityId } }
  },
  // The server may forget a hidden city, so the phone keeps it.
  show: ({ place }) => place && useProfileStore.setState({ place: { cityId: getProfile().place.cityId, ...place } }),
  call: ({ place }) => {
    // Until the server's number of the city is known, the phone's name tells two choices apart. `before` waits for it.
    const city_id = serverCityId(place?.cityId) ?? place?.cityId
    return { method: 'PUT', path: '/me/place', json: { mode: place?.mode, city_id } }
  },
  refetch: refreshAccount,
  before: async ({ place }) => {
    if (place?.cityId && !hasCities()) throw new Error('the cities aren’t here yet')
    // A city that the server doesn't know would be seen by nobody.
    if (place?.cityId && !serverCityId(place.cityId)) throw new ApiError(422, null)
    await Promise.all([PRIVACY.paused, PRIVACY.showDistance].map(ensureSettingSent))
  },
  onSuccess: applyUserBalances,
  onRefused: (_, error) => {
    if (failureOf(error) !== 'restricted') showAlertText({ id: 'place', title: 'profile.place.unknown', tone: 'warning' })
  },
})

/** The documents that the user has accepted in their current version. */
export const consentValues = syncedValues<Record<'terms' | 'privacy', string>>('consent', {
  stores: [useProfileStore],
  read: () => (getProfile().consent?.version === TERMS_VERSION ? { terms: TERMS_VERSION, privacy: TERMS_VERSION } : {}),
  show: () => getProfile().acceptTerms(),
  call: (accepted) => {
    const [[doc, version]] = Object.entries(accepted) as [[string, string]]
    return { method: 'POST', path: '/me/consents', json: { doc, version } }
  },
  refetch: refreshAccount,
})
