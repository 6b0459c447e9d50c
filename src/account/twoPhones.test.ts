import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ApiRequestOptions } from '#/core/net/request/apiClient'
import { mulberry32 } from '#/lib/mulberry32'
import { givePhones, startPhone } from '../../dev/phones'
import { startStandIn } from '../../dev/server/standIn'
import type { User } from '../../dev/server/world'

givePhones()

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

async function openApp(user: User, name: string, stored?: Map<string, string>) {
  const phone = startPhone(stored)
  const { runOnPhone } = phone
  const app = await runOnPhone(async () => {
    await server.signIn({ id: user.id })
    const { apiRequest } = await import('#/core/net/request/apiClient')
    const { setClientHeaders } = await import('#/core/net/request/requestHeaders')
    const { requestTimeOf } = await import('#/core/net/request/responseAge')
    // Has to precede the first request, because `isHidden` recognises a phone's requests by this
    // name in the `x-device-id` header.
    setClientHeaders({ deviceId: name })
    const { provideSessionSync } = await import('#/core/session/resync')
    const sync = await import('./settingsSync')
    const read = async () => {
      const response = (await apiRequest('/me')) as { user: { settings: Record<string, unknown> } }
      sync.applyServerSettings(response.user.settings, requestTimeOf(response))
    }
    // A failed read reaches the caller of `resync`, but `refresh` swallows it.
    provideSessionSync({ resync: read, refresh: () => read().catch(() => {}) })
    await read()
    return { ...sync, apiRequest, read, privacy: (await import('./privacyStore')).usePrivacyStore }
  })
  return {
    ...phone,
    name,
    ask: (path: string, options?: ApiRequestOptions) => runOnPhone(() => app.apiRequest(path, options)),
    mine: app.privacy.getState,
    tap: (change: (privacy: ReturnType<typeof app.privacy.getState>) => void) => runOnPhone(() => change(app.privacy.getState())),
    read: () => runOnPhone(app.read),
    save: () => runOnPhone(app.flushSettingsSave),
    // Keeps the name, so that the entries in `turned` still match the phone after it starts again
    // with its stored data.
    restart: () => openApp(user, name, phone.kill()),
  }
}
type App = Awaited<ReturnType<typeof openApp>>
type Mine = ReturnType<App['mine']>

/** Each switch: its field on the server, the value that hides something, its state here, and how to set it. */
const SWITCHES: Record<
  string,
  [field: string, hides: unknown, isOpen: (privacy: Mine) => boolean, set: (privacy: Mine, open: boolean) => void]
> = {
  card: ['hidden', true, ({ paused }) => !paused, (privacy, open) => privacy.setPaused(!open)],
  age: ['ageHidden', true, ({ showAge }) => showAge, (privacy, open) => privacy.setShowAge(open)],
  place: ['distanceHidden', true, ({ showDistance }) => showDistance, (privacy, open) => privacy.setShowDistance(open)],
  presence: ['lastSeen', 'nobody', ({ showOnline }) => showOnline, (privacy, open) => privacy.setShowOnline(open)],
  page: ['web', false, ({ showOnWeb }) => showOnWeb, (privacy, open) => privacy.setShowOnWeb(open)],
  door: [
    'messageFrom',
    'mutual',
    ({ messageFrom }) => messageFrom === 'all',
    (privacy, open) => privacy.setMessageFrom(open ? 'all' : 'mutual'),
  ],
}
const NAMES = Object.keys(SWITCHES)

/** Whether each item is open to another user, by the same names. */
async function readVisibleFields({ ask }: App, { id }: User): Promise<Record<string, boolean>> {
  // A failed request counts as closed, as does an empty response.
  const is = (call: Promise<unknown>) => call.then(Boolean, () => false)
  const { data: card } = (await ask(`/users/${id}`)) as { data: { age: number | null; place: object | null; online: boolean } }
  const { data: around } = (await ask('/around?peek=1')) as { data: { id: number }[] }
  return {
    card: around.some((person) => person.id === id),
    age: card.age !== null,
    place: card.place !== null,
    presence: card.online,
    page: await is(ask(`/web/users/${id}`)),
    door: await is(ask(`/conversations/with/${id}`, { method: 'POST', fireAndForget: true })),
  }
}

test('two phones of one user end with the same settings, and strangers never see hidden data', async () => {
  const { world, calls } = server.standIn
  // Sara needs a birth date and a place, because `readVisibleFields` takes a missing age or place
  // for a hidden one.
  const sara = world.addUser({ name: 'Sara', me: { birth_date: '1999-04-07', place: { mode: 'manual', city_id: 1 } } })
  const phones = [await openApp(sara, 'one'), await openApp(sara, 'two')]
  const stranger = await openApp(world.addUser({ name: 'Omid' }), 'stranger')

  // The fixed seed repeats the same choices in each run. A round draws three numbers: the switch,
  // the disturbance and the phone it hits.
  const random = mulberry32(11)
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!
  /** The last change of each switch on each phone, and the number of requests until then. The latest comes last. */
  const turned = new Map<string, { open: boolean; after: number }>()
  /** Every phone that changed the switch last hid it, and the server has received the last change. */
  const isHidden = (name: string) => {
    const [field, hides] = SWITCHES[name]!
    // The space matters: without it, `age` would also match the entry `one page`.
    const turns = [...turned].filter(([what]) => what.endsWith(` ${name}`))
    // If `turned` ends with `one age` (after 12) and `two age` (after 15), both closed, only
    // requests of `two` from index 15 on count, and one must carry `ageHidden: true`. A switch
    // that nobody has touched has no matching requests, so it isn't expected to be hidden.
    const [what = '', last] = turns.at(-1) ?? []
    const requests = calls
      .slice(last?.after)
      .filter(({ path, headers }) => path === '/me/settings' && what.startsWith(`${headers['x-device-id']} `))
    return (
      turns.every(([, { open }]) => !open) &&
      requests.some(({ body }) => (body.privacy as Record<string, unknown> | undefined)?.[field] === hides)
    )
  }
  let looks = 0

  const flipRandomSwitch = (k: number) => {
    const name = pick(NAMES)
    const [, , isOpen, set] = SWITCHES[name]!
    const phone = phones[k]!
    const open = !isOpen(phone.mine())
    // Setting an existing key of a Map keeps its old position. Deleting it first moves it to the
    // end, where `isHidden` looks for the latest change.
    turned.delete(`${phone.name} ${name}`)
    // Noted before the tap, so that a request sent by the tap itself is counted.
    turned.set(`${phone.name} ${name}`, { open, after: calls.length })
    phone.tap((privacy) => set(privacy, open))
  }
  // The entries with `void` aren't awaited, so their requests may overlap later rounds. Going
  // online is listed twice to be drawn twice as often as going offline.
  const meanwhile: ((k: number) => unknown)[] = [
    (k) => void phones[k]!.save(),
    (k) => phones[k]!.save(),
    (k) => void phones[k]!.read().catch(() => {}),
    (k) => phones[k]!.loseReply(),
    (k) => phones[k]!.setOnLine(false),
    (k) => phones[k]!.setOnLine(true),
    (k) => phones[k]!.setOnLine(true),
    async (k) => {
      const isOnLine = await phones[k]!.read().then(
        () => true,
        () => false,
      )
      // Starting again includes a read that must succeed, so a phone that has just failed to read
      // keeps running.
      if (isOnLine) phones[k] = await phones[k]!.restart()
    },
  ]
  for (let n = 0; n < 200; n++) {
    const k = n % 2
    flipRandomSwitch(k)
    await pick(meanwhile)(Math.floor(random() * 2))
    // Determined before the stranger looks, because a request that arrives during the look may be
    // too late for it.
    const hidden = NAMES.filter(isHidden)
    const seen = await readVisibleFields(stranger, sara)
    // Only this direction is checked here: an opened switch may still look hidden while its change
    // is unsent.
    expect(hidden.filter((name) => seen[name])).toEqual([])
    looks += hidden.length
  }
  // Without this, the test would also pass if no switch had ever counted as hidden.
  expect(looks).toBeGreaterThan(20)

  for (const phone of phones) phone.setOnLine(true)
  // A response may still get lost.
  for (const phone of [...phones, ...phones]) await phone.save()
  // Reads only after both phones have saved, or the first would miss what the second sent later.
  for (const phone of phones) await phone.read()
  const open = (privacy: Mine) => Object.fromEntries(NAMES.map((name) => [name, SWITCHES[name]![2](privacy)]))
  expect(open(phones[1]!.mine())).toEqual(open(phones[0]!.mine()))
  expect(await readVisibleFields(stranger, sara)).toEqual(open(phones[0]!.mine()))
})

test('a choice that didn’t fit into full storage isn’t undone by the next start', async () => {
  const sara = server.standIn.world.addUser({ name: 'Sara' })
  const phone = await openApp(sara, 'full')
  phone.tap((privacy) => privacy.setInvisible(true))
  await phone.save()
  const { disk } = phone
  // Text under a key may be replaced but not grow: over 40 characters, 40 fit and 41 throw. A new
  // key counts as length 0. The original method is called through the prototype, because
  // `disk.set` would call this function again.
  disk.set = (name, text) => {
    if (text.length > (disk.get(name)?.length ?? 0)) throw new DOMException('full', 'QuotaExceededError')
    return Map.prototype.set.call(disk, name, text)
  }
  phone.tap((privacy) => privacy.setShowAge(false))
  await phone.save()
  const next = await phone.restart()
  await next.save()
  expect(sara.me.settings).toMatchObject({ privacy: { ageHidden: true, invisible: true } })
  expect(next.mine()).toMatchObject({ showAge: false, invisible: true })
})
