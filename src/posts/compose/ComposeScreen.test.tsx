import { MemoryRouter, useLocation } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { drawnClip, drawnPhoto } from '#/core/media/drawn.testing'
import { createFileUrl } from '#/core/media/videoFiles'
import { useSessionStore } from '#/core/session/sessionStore'
import { openDatabase } from '#/core/storage/openDatabase'
import { fieldsOf } from '#/lib/readFields'
import '#/ui/theme.css'
import { pressAtOnce } from '#/ui/kit/taps/pressAtOnce.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { myPosts } from '../localPosts.testing'
import { ComposeScreen } from './ComposeScreen'
import { type ComposeDraft, isDraftVideoLost, useDraftsStore } from './draftsStore'
import type { MediaItem } from './mediaItem'

// The real check has a timeout, which loading it may exceed on a busy machine.
const screening = vi.hoisted(() => ({ level: 'unknown', done: Promise.resolve(), isDamaged: true }))
vi.mock('#/safety/screening/screenMedia', () => ({
  warmScreening: () => {},
  screenPhoto: async () => {
    await screening.done
    return { level: screening.level, score: screening.level === 'explicit' ? 1 : 0 }
  },
  screenVideo: async () => ({ level: screening.isDamaged ? 'unknown' : 'clean', score: 0, isDamaged: screening.isDamaged }),
}))

const { signIn, script } = claimStandIn()
beforeEach(async () => {
  setLocale('en')
  await signIn()
})

const Where = () => <output>{useLocation().pathname}</output>
const renderScreen = () =>
  render(
    <MemoryRouter initialEntries={['/explore', '/post/new']}>
      <div style={{ position: 'fixed', inset: 0 }}>
        <ComposeScreen />
      </div>
      <Where />
    </MemoryRouter>,
  )

async function choosePictures(...pictures: string[]): Promise<void> {
  const files = await Promise.all(
    pictures.map(async (src) => {
      const blob = await (await fetch(src)).blob()
      return new File([blob], 'a', { type: blob.type })
    }),
  )
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!
  const given = new DataTransfer()
  for (const file of files) given.items.add(file)
  input.files = given.files
  input.dispatchEvent(new Event('change', { bubbles: true }))
}

test('pictures chosen as files become a post', async () => {
  await renderScreen()
  await choosePictures(...Array(7).fill(drawnPhoto(300, 400)))
  const words = page.getByRole('textbox', { name: 'Say something…' })
  await words.fill('two hills')
  // A post takes five. After that, there is no button to add more.
  await expect.poll(() => document.querySelectorAll('[aria-current]').length).toBe(5)
  expect(page.getByRole('button', { name: 'Add a photo or video' }).query()).toBeNull()
  // Nothing is published unchecked.
  const publish = page.getByRole('button', { name: 'Publish' })
  await expect.element(page.getByRole('alert')).toHaveTextContent('The check didn’t work')
  expect(publish.query()).toBeNull()
  screening.level = 'clean'
  await pressAtOnce(page.getByRole('button', { name: 'Try again' }))
  await publish.click()
  await expect.poll(() => myPosts()[0]?.id ?? 0).toBeGreaterThan(0)
  const [post] = myPosts()
  expect([post!.caption, post!.media?.length]).toEqual(['two hills', 5])
})

test('a picture added to an older draft is checked like every other', async () => {
  screening.level = 'clean'
  const items: MediaItem[] = []
  for (const id of ['m1', 'm2', 'm3', 'm4']) items.push({ id, kind: 'photo', cover: drawnPhoto(40, 50) })
  await useDraftsStore.getState().save({ id: 'd', at: 1, items, caption: 'older', tags: [] })
  await renderScreen()
  await page.getByRole('button', { name: 'older' }).click()
  await expect.element(page.getByRole('button', { name: 'Publish' })).toBeEnabled()
  screening.level = 'unknown'
  await choosePictures(drawnPhoto(300, 400))
  await expect.element(page.getByRole('alert')).toHaveTextContent('The check didn’t work')
})

test('the picture in the editor stays there when another one breaks the rules', async () => {
  let finish = () => {}
  const done = new Promise<void>((resolve) => {
    finish = resolve
  })
  Object.assign(screening, { level: 'explicit', done })
  await renderScreen()
  await choosePictures(drawnPhoto(300, 400), drawnPhoto(400, 300))
  await expect.element(page.getByRole('button', { name: 'Publish' })).toBeDisabled()
  await expect.element(page.getByText('Checking your photo')).toBeVisible()
  await page.getByRole('button', { name: 'Frame it' }).click()
  const edited = () => document.querySelector<HTMLImageElement>('[role=dialog][aria-modal] img')!.src
  const before = edited()
  finish()
  await expect.poll(() => document.querySelector('[role=alert]')?.textContent).toContain('may break Kivora’s rules')
  expect(edited()).toBe(before)
})

test('a damaged video is named as such, and there is no other attempt', async () => {
  await renderScreen()
  await choosePictures(await drawnClip(1))
  await expect.element(page.getByRole('alert')).toHaveTextContent('This video file doesn’t open')
  expect(page.getByRole('button', { name: /Try again|Publish/ }).query()).toBeNull()
})

test('a failed check can be repeated at once, while others are still running', async () => {
  Object.assign(screening, { level: 'unknown', done: Promise.resolve() })
  await renderScreen()
  await choosePictures(drawnPhoto(300, 400))
  const again = page.getByRole('button', { name: 'Try again' })
  await expect.element(again).toBeVisible()
  screening.done = new Promise(() => {})
  await choosePictures(drawnPhoto(400, 300))
  await expect.poll(() => document.querySelectorAll('[aria-current]').length).toBe(2)
  await expect.element(page.getByRole('alert')).toHaveTextContent('Please try again')
  await expect.element(again).toBeEnabled()
  expect(page.getByRole('button', { name: 'Publish' }).query()).toBeNull()
})

test('a draft keeps its pictures and their crops, but not its videos', async () => {
  const crop = { zoom: 2, x: 0.5, y: 0 }
  const trim = { start: 1, end: 2 }
  const cover = drawnPhoto(40, 50)
  const draft = (id: string, at: number): ComposeDraft => ({
    id,
    at,
    items: [
      { id: 'm1', kind: 'photo', cover, crop },
      { id: 'm2', kind: 'video', cover, url: 'blob:gone', trim },
    ],
    caption: id,
    tags: [],
  })
  const { save, load } = useDraftsStore.getState()
  for (let k = 0; k < 21; k++) expect(await save(draft(`d${k}`, k))).toBe(true)
  expect(isDraftVideoLost(useDraftsStore.getState().drafts[0]!)).toBe(false)
  // The app is opened again.
  useDraftsStore.setState({ drafts: [] })
  await load()
  const { drafts } = useDraftsStore.getState()
  expect([drafts.length, drafts[0]!.id, drafts.at(-1)!.id, isDraftVideoLost(drafts[0]!)]).toEqual([20, 'd20', 'd1', true])
  expect(drafts[0]!.items).toEqual([
    { id: 'm1', kind: 'photo', cover, crop },
    { id: 'm2', kind: 'video', cover, trim },
  ])
  expect(JSON.stringify(localStorage)).not.toContain(cover.slice(0, 60))
})

test('drafts still have their videos after a restart, and store them once', async () => {
  const { save, load } = useDraftsStore.getState()
  const film = (id: string): ComposeDraft => {
    const url = createFileUrl(new Blob([id], { type: 'video/mp4' }))
    return { id, at: 1, items: [{ id: `item ${id}`, kind: 'video', cover: 'data:,', url }], caption: '', tags: [] }
  }
  await save(film('first'))
  await save({ ...film('last'), auto: true })
  await save(film('last'))
  const stored = await openDatabase('kv-drafts', 'drafts').read()
  expect(stored.filter(([, value]) => fieldsOf(value).files)).toHaveLength(2)
  useDraftsStore.setState({ drafts: [] })
  await load()
  const urlOf = (id: string) => useDraftsStore.getState().drafts.find((draft) => draft.id === id)!.items[0]!.url
  for (const id of ['first', 'last']) expect(await (await fetch(urlOf(id)!)).text()).toBe(id)
})

/** The user leaves the app, which saves the post, because the system may end the app. */
async function leaveApp(drafts = 1): Promise<void> {
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(useDraftsStore.getState().drafts).toHaveLength(drafts))
  isHidden.mockRestore()
}
async function restart(screen: Awaited<ReturnType<typeof renderScreen>>): Promise<void> {
  await screen.unmount()
  useDraftsStore.setState({ drafts: [] })
  await renderScreen()
}
const noDrafts = async () => {
  await useDraftsStore.getState().load()
  for (const { id } of useDraftsStore.getState().drafts) useDraftsStore.getState().remove(id)
}

test('an unfinished post can be continued after the system has ended the app, and leaves no draft once it is published', async () => {
  await noDrafts()
  Object.assign(screening, { level: 'clean', done: Promise.resolve() })
  const screen = await renderScreen()
  await choosePictures(drawnPhoto(300, 400))
  const words = page.getByRole('textbox', { name: 'Say something…' })
  await words.fill('ten minutes of work')
  await leaveApp()
  await words.fill('eleven minutes of work')
  await restart(screen)
  await page.getByRole('button', { name: 'eleven minutes of work' }).click()
  await expect.element(words).toHaveValue('eleven minutes of work')
  await leaveApp()
  await page.getByRole('button', { name: 'Publish' }).click()
  await expect.poll(() => useDraftsStore.getState().drafts).toEqual([])
})

test('a draft stays as it was if its changes are discarded, and is deleted only after a question', async () => {
  await noDrafts()
  const url = createFileUrl(new Blob(['a clip'], { type: 'video/mp4' }))
  const items: MediaItem[] = [
    { id: 'm1', kind: 'photo', cover: drawnPhoto(40, 50) },
    { id: 'm2', kind: 'video', cover: drawnPhoto(40, 50), url },
  ]
  await useDraftsStore.getState().save({ id: 'd', at: 1, items, caption: 'for later', tags: [] })
  const screen = await renderScreen()
  await page.getByRole('button', { name: 'for later' }).click()
  await page.getByRole('textbox', { name: 'Say something…' }).fill('spoiled')
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.poll(() => useDraftsStore.getState().drafts.map(({ caption }) => caption)).toEqual(['spoiled', 'for later'])
  isHidden.mockRestore()
  await page.getByRole('button', { name: 'Back' }).click()
  await page.getByRole('button', { name: 'Close' }).last().click()
  await page.getByRole('button', { name: 'Discard changes' }).click()
  await expect.poll(() => useDraftsStore.getState().drafts.map(({ caption }) => caption)).toEqual(['for later'])
  await screen.unmount()
  useDraftsStore.setState({ drafts: [] })
  await renderScreen()
  await expect.element(page.getByRole('button', { name: 'for later' })).not.toHaveTextContent('Video unavailable')
  await page.getByRole('button', { name: 'Delete draft' }).click()
  await page.getByRole('button', { name: 'Delete', exact: true }).click()
  await expect.poll(() => useDraftsStore.getState().drafts).toEqual([])
})

test('a draft that was continued after a restart is removed, too, once the post is published', async () => {
  await noDrafts()
  Object.assign(screening, { level: 'clean', done: Promise.resolve() })
  const items: MediaItem[] = [{ id: 'm1', kind: 'photo', cover: drawnPhoto(40, 50) }]
  await useDraftsStore.getState().save({ id: 'd', at: 1, items, caption: 'for later', tags: [] })
  const screen = await renderScreen()
  await page.getByRole('button', { name: 'for later' }).click()
  await page.getByRole('textbox', { name: 'Say something…' }).fill('nearly done')
  await leaveApp(2)
  await restart(screen)
  await page.getByRole('button', { name: 'nearly done' }).click()
  await page.getByRole('button', { name: 'Publish' }).click()
  await expect.poll(() => useDraftsStore.getState().drafts).toEqual([])
})

test('on a full phone, a draft stays until its post has arrived', async () => {
  await noDrafts()
  Object.assign(screening, { level: 'clean', done: Promise.resolve() })
  const items: MediaItem[] = [{ id: 'm1', kind: 'photo', cover: drawnPhoto(40, 50) }]
  await useDraftsStore.getState().save({ id: 'd', at: 1, items, caption: 'for later', tags: [] })
  await renderScreen()
  await page.getByRole('button', { name: 'for later' }).click()
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  await script('hold', { on: 'POST /posts' })
  await page.getByRole('button', { name: 'Publish' }).click()
  await script('held', { on: 'POST /posts' })
  expect(useDraftsStore.getState().drafts).toHaveLength(1)
  await script('letGo')
  await expect.poll(() => useDraftsStore.getState().drafts).toEqual([])
  full.mockRestore()
})

test('publishing a video doesn’t delete that of another unfinished post', async () => {
  await noDrafts()
  screening.isDamaged = false
  const url = createFileUrl(new Blob(['a clip'], { type: 'video/mp4' }))
  const items: MediaItem[] = [{ id: 'm1', kind: 'video', cover: drawnPhoto(40, 50), url }]
  await useDraftsStore.getState().save({ id: 'd', at: 1, items, caption: 'for later', tags: [], auto: true })
  await renderScreen()
  await choosePictures(await drawnClip(1))
  await page.getByRole('button', { name: 'Publish' }).click()
  await expect.poll(() => myPosts()[0]?.id ?? 0).toBeGreaterThan(0)
  await expect.poll(() => useDraftsStore.getState().drafts.map(({ id }) => id)).toEqual(['d'])
  const stored = Object.fromEntries(await openDatabase('kv-drafts', 'drafts').read())
  expect(stored['videos auto']).toMatchObject({ draft: 'd' })
})

test('a text whose picture was removed is kept until the user adds another picture', async () => {
  await noDrafts()
  const screen = await renderScreen()
  await choosePictures(drawnPhoto(300, 400))
  await page.getByRole('textbox', { name: 'Say something…' }).fill('only words')
  await page.getByRole('button', { name: 'Add a photo or video' }).click()
  await page.getByRole('button', { name: 'Remove' }).first().click()
  await leaveApp()
  await restart(screen)
  await page.getByRole('button', { name: 'only words' }).click()
  await expect.element(page.getByRole('alert').first()).toHaveTextContent('Your text is saved')
  await choosePictures(drawnPhoto(300, 400))
  await expect.element(page.getByRole('textbox', { name: 'Say something…' })).toHaveValue('only words')
})

test('a guest’s draft is there in the account that they create, and in no other', async () => {
  const { save, load } = useDraftsStore.getState()
  useSessionStore.setState({ userId: null, guestAt: 5 })
  await save({ id: 'early', at: 1, items: [{ id: 'm1', kind: 'photo', cover: 'data:,' }], caption: '', tags: [] })
  for (const [session, found] of [
    [{ userId: '901' }, ['early']],
    [{ userId: '902', guestAt: null }, []],
    [{ userId: null, guestAt: 6 }, []],
  ] as const) {
    useSessionStore.setState(session)
    useDraftsStore.setState({ drafts: [] })
    await load()
    expect(useDraftsStore.getState().drafts.map(({ id }) => id)).toEqual(found)
  }
})

test('saving a draft fails if there is no room for it', async () => {
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  const { save } = useDraftsStore.getState()
  expect(await save({ id: 'x', at: 1, items: [{ id: 'm1', kind: 'photo', cover: 'data:,' }], caption: '', tags: [] })).toBe(false)
  full.mockRestore()
})
