import { create } from 'zustand'
import { anyReply, apiRequest, isRefusal, newOperation } from '#/core/net/apiClient'
import { failureOf } from '#/core/net/failure'
import type { UnsentData } from '#/core/net/leaving'
import { catchUpMe } from '#/core/net/resync'
import { keepRetrying } from '#/core/net/retry'
import { serverNow } from '#/core/net/serverClock'
import { signedInAs, useSessionStore } from '#/core/net/sessionStore'
import { sharedRead } from '#/core/net/sharedRead'
import { whenBack } from '#/core/net/whenBack'
import { resetPerUser } from '#/lib/persistedStore'
import { type Fields, fieldsOf, itemsOf, mapOf, textOf } from '#/lib/readFields'
import { knowsCities, serverCityId } from '#/people/citySlug'
import { fromFields, type ProfileFields, profileFields, unsentFields } from '#/people/profileFields'
import { type Place, type Synced, TERMS_VERSION, useProfileStore } from '#/people/profileStore'
import { blockedTexts, dropBlockedTexts } from './blockedTexts'
import { PRIVACY } from './privacyStore'
import { photosToTell, uploadProfilePhotos } from './profilePhotos'
import { applyUserBalances, type ServerBalances } from './quickStartStore'
import { toldFirst } from './settingsSync'
import type { ProfileSyncStatus } from './setup/profileLabels'
import { hasUnsentConsent, noteSaved, unsentPlace } from './unsentEdits'

const SAVE_AFTER_MS = 900
const RETRY_AFTER_MS = 4000

/** Fields that the server can refuse, by their names there. */
const REFUSABLE = { name: 'name', bio: 'bio', gender: 'gender', birth_date: 'birth', interests: 'interests' } as const
type WireField = keyof typeof REFUSABLE
type RefusableField = (typeof REFUSABLE)[WireField]

interface ProfileSyncState {
  status: ProfileSyncStatus
  /** Refused fields with the server's messages. */
  rejected: Partial<Record<RefusableField, string>>
  savedAt: number | null
}

/** The state of saving the profile. There is no save button; changes are sent automatically. */
export const useProfileSyncStatus = create<ProfileSyncState>(() => ({ status: 'idle', rejected: {}, savedAt: null }))
resetPerUser(useProfileSyncStatus)
const setStatus = (status: ProfileSyncStatus) => useProfileSyncStatus.setState({ status })
/** Nothing is left to be sent. */
const rest = () => setStatus(Object.keys(useProfileSyncStatus.getState().rejected).length ? 'rejected' : 'idle')

const synced = () => useProfileStore.getState().synced
const agreeOn = (change: Partial<Synced>) => useProfileStore.setState((profile) => ({ synced: { ...profile.synced, ...change } }))

/** Values that the server has refused. Other fields don't wait for their correction. */
let refused: Partial<ProfileFields> = {}

function toSend(): Partial<ProfileFields> {
  const profile = useProfileStore.getState()
  const unsent = unsentFields(profileFields(profile), synced().fields)
  for (const field of blockedTexts(profile)) delete unsent[field]
  return unsentFields(unsent as ProfileFields, refused as ProfileFields)
}

/** Forgets the refusal of a value that the user has changed since. */
function forgetMended(): void {
  const own = profileFields(useProfileStore.getState())
  const mended = Object.keys(unsentFields(refused as ProfileFields, own)) as WireField[]
  if (!mended.length) return
  const rejected = { ...useProfileSyncStatus.getState().rejected }
  for (const field of mended) {
    delete rejected[REFUSABLE[field]]
    delete refused[field]
  }
  useProfileSyncStatus.setState({ rejected })
  if (useProfileSyncStatus.getState().status === 'rejected') rest()
}

/** After a refusal, others still see the server's values, so the user does too. What they have changed since the request stays. */
function restore(sent: Partial<ProfileFields>): void {
  const known = fromFields(synced().fields)
  const newer = unsentFields(sent as ProfileFields, profileFields(useProfileStore.getState()))
  const fields = (Object.keys(sent) as WireField[]).filter((field) => !(field in newer)).map((field) => REFUSABLE[field])
  useProfileStore.setState(Object.fromEntries(fields.map((field) => [field, known[field]])))
  setStatus('rejected')
}

let timer: ReturnType<typeof setTimeout> | undefined
let running: Promise<void> | null = null

function startTimer(delay: number): void {
  clearTimeout(timer)
  timer = setTimeout(() => {
    timer = undefined
    void saveProfileNow()
  }, delay)
}

export function scheduleProfileSave(delay = SAVE_AFTER_MS): void {
  setStatus('saving')
  startTimer(delay)
}

export const profileSavePending = (): boolean => timer !== undefined || running !== null

/** Sends the fields that differ from the server's, in one request. */
export async function saveProfileNow(): Promise<void> {
  if (running) return scheduleProfileSave()
  running = save().finally(() => {
    running = null
  })
  await running
}

async function save(): Promise<void> {
  // Interests are sent as a whole list, which another phone may have changed.
  if (toSend().interests) await catchUpMe()
  await send(toSend())
}

async function send(fields: Partial<ProfileFields>): Promise<void> {
  const userId = signedInAs()
  if (!Object.keys(fields).length || !userId) {
    if (useProfileSyncStatus.getState().status === 'saving') rest()
    return
  }
  try {
    const covering = 'birth_date' in fields ? [PRIVACY.paused, PRIVACY.showAge, PRIVACY.showBirthday] : [PRIVACY.paused]
    await Promise.all(covering.map(toldFirst))
    const askedAt = performance.now()
    const reply = fieldsOf(await apiRequest('/me/profile', { method: 'PATCH', json: fields, once: newOperation(), isAnswer: anyReply }))
    applyUserBalances(reply.user as ServerBalances | undefined, askedAt)
    takeSaved(fields)
  } catch (error) {
    // If another user has signed in, the edits are theirs.
    if (useSessionStore.getState().userId === userId) takeFailure(error, fields)
  }
}

function takeSaved(sent: Partial<ProfileFields>): void {
  const fields = Object.keys(sent) as WireField[]
  noteSaved(...fields)
  // Sent values count as saved even if the server stores them in another form, so that they aren't sent for ever.
  agreeOn({ fields: { ...synced().fields, ...sent } })
  const rejected = { ...useProfileSyncStatus.getState().rejected }
  for (const field of fields) delete rejected[REFUSABLE[field]]
  useProfileSyncStatus.setState({ status: Object.keys(rejected).length ? 'rejected' : 'saved', rejected, savedAt: serverNow() })
  if (!timer && Object.keys(toSend()).length) scheduleProfileSave()
}

function takeFailure(error: unknown, sent: Partial<ProfileFields>): void {
  if (!isRefusal(error)) {
    setStatus('offline')
    startTimer(RETRY_AFTER_MS)
    return
  }
  if (failureOf(error) === 'restricted') {
    // The restriction's sheet explains it.
    restore(sent)
    return
  }
  const found = refusedFields(fieldsOf(error.body), sent)
  const rejected = { ...useProfileSyncStatus.getState().rejected }
  for (const [field, message] of found) rejected[REFUSABLE[field]] = message
  useProfileSyncStatus.setState({ status: 'rejected', rejected })
  refused = { ...refused, ...Object.fromEntries([...found.keys()].map((field) => [field, sent[field]])) }
  // The user may have changed it during the request.
  forgetMended()
  // One refused field made the whole request fail, so the others are sent again.
  if (found.size < Object.keys(sent).length) startTimer(0)
}

const messageOf = (value: unknown): string => textOf(value) ?? textOf(itemsOf(value)[0]) ?? ''

/** The refused fields with the server's messages. It may name several items of one list. */
function refusedFields(body: Fields, sent: Partial<ProfileFields>): Map<WireField, string> {
  const named = Object.entries(mapOf(body.fields, messageOf)).map(([key, why]) => [key.split('.')[0], why] as [WireField, string])
  const found = new Map(named.filter(([field]) => field in sent))
  return found.size ? found : new Map((Object.keys(sent) as WireField[]).map((field) => [field, messageOf(body.message)]))
}

let placeOnItsWay: Place | null = null

/** Others still see the previous place, so the user does too. */
function restorePlace(sent: Place): void {
  useProfileStore.setState(({ place, synced }) => (place === sent ? { place: synced.place } : {}))
  setStatus('rejected')
}

/** Until the server's cities are known, a city stays on the phone. False: there was no response. */
export async function savePlace(place: Place): Promise<boolean> {
  const city = serverCityId(place.cityId)
  if (place.mode === 'device' || placeOnItsWay === place) return true
  if (place.mode === 'manual' && city === undefined) {
    if (knowsCities()) restorePlace(place)
    return true
  }
  placeOnItsWay = place
  try {
    await Promise.all([PRIVACY.paused, PRIVACY.showDistance].map(toldFirst))
    const json = place.mode === 'manual' ? { mode: place.mode, city_id: city } : { mode: place.mode }
    const askedAt = performance.now()
    const reply = fieldsOf(await apiRequest('/me/place', { method: 'PUT', json, once: newOperation(), isAnswer: anyReply }))
    noteSaved('place')
    agreeOn({ place })
    applyUserBalances(reply.user as ServerBalances | undefined, askedAt)
    return true
  } catch (error) {
    if (isRefusal(error)) restorePlace(place)
    return isRefusal(error)
  } finally {
    if (placeOnItsWay === place) placeOnItsWay = null
  }
}

let consentOnItsWay: number | null = null

export async function postConsents(version = TERMS_VERSION): Promise<void> {
  const call = { method: 'POST', once: 'ever', isAnswer: anyReply } as const
  const told = ['terms', 'privacy'].map((doc) => apiRequest('/me/consents', { ...call, json: { doc, version } }))
  for (const one of await Promise.allSettled(told)) if (one.status === 'rejected') throw one.reason
}

async function tellConsent({ version, at }: { version: string; at: number }): Promise<boolean> {
  if (consentOnItsWay === at) return true
  consentOnItsWay = at
  try {
    await postConsents(version)
    noteSaved('terms')
    agreeOn({ consentAt: at })
    return true
  } catch (error) {
    return isRefusal(error)
  } finally {
    consentOnItsWay = null
  }
}

/** Sends the place and the consents. False: one of them got no response. */
async function tellRest(): Promise<boolean> {
  const profile = useProfileStore.getState()
  const place = unsentPlace(profile)
  const consent = hasUnsentConsent(profile) && profile.consent
  const told = await Promise.all([place ? savePlace(place) : true, consent ? tellConsent(consent) : true])
  return !told.includes(false)
}
const tellLater = sharedRead(() => keepRetrying(tellRest))

/** Sends everything that the server doesn't know yet. */
function push(fieldsAfter = SAVE_AFTER_MS): void {
  if (!signedInAs()) return
  const profile = useProfileStore.getState()
  // The profile of another account is being removed.
  if (profile.forUser !== null && profile.forUser !== useSessionStore.getState().userId) return
  forgetMended()
  if (Object.keys(toSend()).length) scheduleProfileSave(fieldsAfter)
  // The message about a refused place or a restriction ends with the next change.
  else if (['offline', 'rejected'].includes(useProfileSyncStatus.getState().status)) rest()
  void tellRest().then((isTold) => isTold || tellLater())
  void uploadProfilePhotos(profile.photos)
}

/**
 * Number of unsent parts of the profile, also for a guest without an account and after the session has ended. A phone that determines its
 * location automatically has no place to send.
 */
function unsentParts(): number {
  const profile = useProfileStore.getState()
  const own = Object.keys(unsentFields(profileFields(profile), profile.synced.fields)).length
  return own + (unsentPlace(profile) ? 1 : 0) + photosToTell()
}

export const profileWaits: UnsentData = {
  called: 'leave.profile',
  count: unsentParts,
  send: () => {
    const profile = useProfileStore.getState()
    const place = unsentPlace(profile)
    clearTimeout(timer)
    timer = undefined
    return Promise.all([Promise.resolve(running).then(saveProfileNow), place && savePlace(place), uploadProfilePhotos(profile.photos)])
  },
}

let watching = false

/** Sends unsent changes of the last run, and every change from now on. */
export function startProfileSync(): void {
  // The app may have been closed while the user was typing a blocked text.
  if (!watching) dropBlockedTexts()
  push(0)
  if (watching) return
  watching = true
  useProfileStore.subscribe((profile, before) => {
    // Only the server's state has changed.
    const { synced: now, ...own } = profile
    if (now.removed === before.synced.removed && Object.entries(own).every(([name, value]) => before[name as keyof typeof own] === value))
      return
    push()
  })
  useSessionStore.subscribe(({ userId }, before) => {
    if (userId !== before.userId) refused = {}
  })
  whenBack(() => push(0))
}
