/*
 * Puts the photo sync of one or two phones through seeded random actions and network failures.
 * Each of ten steps adds, removes, replaces, moves or reads photos, or ends an app amid its
 * storage writes and opens it again from what was stored. The set wanted records what the user
 * should end up with. When the troubles are over, every phone must show the server's photos in the
 * same order, and their contents must match wanted.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { withoutSignature } from '#/lib/fileAddress'
import { mulberry32 } from '#/lib/mulberry32'
import { givePhones, startPhone } from '../../dev/phones'
import { startStandIn } from '../../dev/server/standIn'
import type { User } from '../../dev/server/world'

givePhones()
vi.mock('#/safety/screening/screenMedia', () => ({ screenPhoto: async () => ({ level: 'clean', score: 0 }) }))

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

const pause = (ms: number) => new Promise((go) => setTimeout(go, ms))
/**
 * The content is just the name in base64, which nameOf turns back: picture('3') is
 * data:image/webp;base64,Mw==.
 */
const picture = (name: string) => `data:image/webp;base64,${btoa(name)}`

/** Storage that ends the app after a given number of writes. */
class Disk extends Map<string, string> {
  /**
   * Infinity minus 1 stays Infinity, so the app runs on until a test sets a number. The write that
   * brings it to 0 is still stored.
   */
  left = Number.POSITIVE_INFINITY
  end = () => {}
  override set(name: string, value: string): this {
    super.set(name, value)
    if (--this.left === 0) this.end()
    return this
  }
}

async function openApp(user: User, stored: Iterable<[string, string]> = []) {
  const disk = new Disk(stored)
  const phone = startPhone(disk)
  disk.end = phone.kill
  const app = await phone.runOnPhone(async () => {
    await server.signIn({ id: user.id })
    const { apiRequest } = await import('#/core/net/request/apiClient')
    const { applyServerPhotos } = await import('./profilePhotos')
    const { requestTimeOf } = await import('#/core/net/request/responseAge')
    const { useProfileStore } = await import('./profileStore')
    const { startProfileSync } = await import('./profileSync')
    const read = async () => {
      const reply = (await apiRequest('/me')) as { user: { photos?: unknown } }
      applyServerPhotos(reply.user.photos ?? [], requestTimeOf(reply))
    }
    await read()
    startProfileSync()
    return { read, own: useProfileStore.getState }
  })
  return { ...phone, disk, own: app.own, read: () => phone.runOnPhone(app.read) }
}

/** The content of a picture, on the phone or on the server. */
function nameOf(url: string): string {
  // A data URL carries its content itself; for an address, the last part of the path is the key of
  // the server's file.
  if (url.startsWith('data:')) return atob(url.split(',')[1]!)
  const files = server.standIn.world.dataOf('files', () => new Map<string, { bytes: Uint8Array }>())
  return new TextDecoder().decode(files.get(withoutSignature(url).split('/').at(-1)!)!.bytes)
}

const POST = 'POST /me/photos'
const ERRORS = [{ drop: 'before' }, { drop: 'after' }, { drop: 'body' }] as const

test.each(Array.from({ length: 16 }, (_, k) => [k, k < 8 ? 1 : 2] as const))(
  'no photo is lost, duplicated or published against the user’s will (%i, phones: %i)',
  async (seed, phones) => {
    // The seed fixes the choices, so a failing row can be run again with the same numbers.
    const random = mulberry32(seed)
    const randomBelow = (most: number) => Math.floor(random() * most)
    const { standIn } = server
    const user = standIn.world.addUser()
    const uploaded = () => ((user.me.photos ?? []) as { url: string }[]).map(({ url }) => server.origin + url)
    const apps = await Promise.all(Array.from({ length: phones }, () => openApp(user)))
    const wanted = new Set<string>()

    for (let step = 0; step < 10; step++) {
      const phone = randomBelow(phones)
      const app = apps[phone]!
      const photos = app.own().photos.map(nameOf)
      // Holds for a single phone only, because a second one may not have read the other's changes
      // yet. Moves change the order, so both sides are sorted.
      if (phones === 1) expect(photos.toSorted()).toEqual([...wanted].toSorted())
      const index = randomBelow(photos.length)
      // A deed whose condition fails falls through to a later branch: adding at the limit becomes
      // a removal if this phone has photos, and a removal without photos ends the app. The limit
      // is 3 photos for one phone and 2 for two.
      const deed = randomBelow(8)
      // The server has room for three, and another phone may not know all of them.
      if (deed < 2 && wanted.size < 4 - phones) {
        // 0 to 2 pick an entry of ERRORS for the upload. 3 and 4 hold it instead, and 4 also drops
        // it.
        const how = randomBelow(5)
        if (how > 2) standIn.hold(POST, how > 3 ? { drop: 'after' } : {})
        else standIn.trouble({ on: POST, ...ERRORS[how] })
        app.runOnPhone(() => app.own().setPhotoAt(3, picture(`${step}`), true))
        wanted.add(`${step}`)
      } else if (deed < 4 && photos.length) {
        app.runOnPhone(() => app.own().setPhotoAt(index, null, true))
        wanted.delete(photos[index]!)
      } else if (deed === 4) await app.read()
      else if (deed === 5 && photos.length === 1 && wanted.delete(photos[0]!)) {
        // Without Gold, the new picture replaces the only photo, which the condition above has
        // just taken out of wanted.
        app.runOnPhone(() => app.own().setPhotoAt(0, picture(`${step}`), false))
        wanted.add(`${step}`)
      } else if (deed === 6) app.runOnPhone(() => app.own().movePhoto(randomBelow(3), randomBelow(3)))
      else {
        // The app ends after 1 to 5 more writes, or at the kill below if it writes less. What kill
        // returns is the storage for the next start.
        app.disk.left = 1 + randomBelow(5)
        standIn.letGo()
        await pause(30)
        apps[phone] = await openApp(user, app.kill())
      }
      await pause(randomBelow(4) * 10)
    }

    standIn.endTroubles()
    await vi.waitFor(async () => {
      for (const app of apps) {
        app.setOnLine(true)
        await app.read()
      }
      // Addresses are compared without their signatures and in order. The check against wanted is
      // sorted, because that set doesn't follow moves.
      for (const app of apps) expect(app.own().photos.map(withoutSignature)).toEqual(uploaded())
      expect(uploaded().map(nameOf).toSorted()).toEqual([...wanted].toSorted())
    })
    for (const app of apps) app.kill()
  },
)
