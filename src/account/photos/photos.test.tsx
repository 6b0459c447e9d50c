/*
 * Checks in a real browser how users add, order, remove and view their profile photos. The
 * screening module is mocked: a test lists the verdicts in levels, and can hold a check back with
 * a promise in verdict. Files go in through the file input, and outcomes are read from the stores
 * or the page. The profile store and levels are reset before each test, but verdict isn't, so a
 * test that sets it has to resolve it, or later checks would wait forever.
 */
import { MemoryRouter } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setPerfMode } from '#/core/device/perfMode'
import { setLocale } from '#/core/i18n/locale'
import { resizePhoto } from '#/core/media/resizePhoto'
import { changeSession } from '#/core/session/sessionChange'
import { changeOwner } from '#/core/storage/persistedStore'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { useWalletStore } from '#/rewards/walletStore'
import { AVATARS } from '#/ui/identity/avatars'
import { clearAlert, currentAlert } from '#/ui/kit/notices/alertStore'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { newSlot, slotsOf } from '../photoSlots'
import { syncProfilePhotos } from '../profilePhotos'
import { useProfileStore, withSlots } from '../profileStore'
import '#/ui/kit/taps/secondTap'
import { FlipPhoto, PEEK_MS } from './FlipPhoto'
import { MyPhotoViewer } from './MyPhotoViewer'
import { PhotoManager } from './PhotoManager'
import '#/ui/theme.css'

/**
 * Verdicts for the next checks, in order. Each check takes the first one, and an empty list gives
 * 'clean', so a test that lists nothing gets its photos accepted.
 */
let levels: string[] = []
/** The check waits for this promise. */
let verdict: Promise<void> | undefined
/** Each picture has a different size. */
let size = 9
// The mocked functions read levels and verdict only when they are called, because vi.mock is moved
// above these variables. Without a promise in verdict, the await passes at once.
vi.mock('#/safety/screening/screenMedia', () => ({
  warmScreening() {},
  screenPhoto: async () => {
    await verdict
    return { level: levels.shift() ?? 'clean', score: 0 }
  },
}))

const photos = () => useProfileStore.getState().photos
const showPhotos = (pictures: string[]) => useProfileStore.setState(withSlots(slotsOf(pictures)))
const paint = (color: string, width = 8, height = 8) => {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d')!
  context.fillStyle = color
  context.fillRect(0, 0, width, height)
  return canvas
}
const [RED, BLUE, GREEN] = ['red', 'blue', 'green'].map((color) => paint(color).toDataURL()) as [string, string, string]
const fileOf = (canvas: HTMLCanvasElement) =>
  new Promise<File>((done) => canvas.toBlob((blob) => done(new File([blob!], 'a.jpg', { type: 'image/jpeg' })), 'image/jpeg'))

/**
 * An input accepts only a FileList, which a DataTransfer can build. Setting files from code fires
 * no event, so the change event is sent by hand, and it bubbles because React listens at the root.
 */
function chooseFile(file: File): void {
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!
  const list = new DataTransfer()
  list.items.add(file)
  input.files = list.files
  input.dispatchEvent(new Event('change', { bubbles: true }))
}

beforeEach(() => {
  setLocale('en')
  setPerfMode('full')
  levels = []
  useProfileStore.getState().reset()
  useWalletStore.setState({ gold: true })
})

// The shorter side is limited to 1080 and the longer one follows: 8000 × 6000 is scaled by 0.18 to
// 1440 × 1080, and 12,000 × 3000 by 0.36 to 4320 × 1080. The other two photos keep their size,
// because their shorter side is 1080 or less.
test.each([
  [8000, 6000, 1440, 1080],
  [1080, 6000, 1080, 6000],
  [12_000, 3000, 4320, 1080],
  [800, 600, 800, 600],
])('a photo of %i × %i is saved at %i × %i', async (width, height, ...kept) => {
  const small = new Image()
  small.src = await resizePhoto(await fileOf(paint('teal', width, height)))
  await small.decode()
  expect([small.naturalWidth, small.naturalHeight]).toEqual(kept)
})

test('a file that isn’t a picture is refused', () => expect(resizePhoto(new Blob(['hello']))).rejects.toThrow('decode failed'))

// An 'unknown' verdict is asked for once more, so the first row passes on its second check and the
// second row fails after two. 'explicit' is final at once: if it were checked again, the empty
// list would answer 'clean'.
test.each([
  [['unknown', 'clean'], null, 1],
  [['unknown', 'unknown'], 'This photo couldn’t be checked', 0],
  [['explicit'], 'This photo may break Kivora’s rules', 0],
])('a photo judged %j', async (verdicts, message, kept) => {
  levels = verdicts
  await render(<PhotoManager />)
  size++
  chooseFile(await fileOf(paint('teal', 9, size)))
  if (message) await expect.element(page.getByRole('alert')).toHaveTextContent(message)
  else await expect.poll(photos).toHaveLength(1)
  expect(photos()).toHaveLength(kept)
})

test('a user who left during the check is told that the photo was refused', async () => {
  levels = ['explicit']
  let finishCheck = () => {}
  verdict = new Promise((resolve) => {
    finishCheck = resolve
  })
  const { unmount } = await render(<PhotoManager />)
  chooseFile(await fileOf(paint('teal', 9, ++size)))
  await expect.element(page.getByText('Checking…')).toBeVisible()
  await unmount()
  finishCheck()
  // The component is gone and can't show its own message, so showFailure sends the reason to the
  // alert store.
  await expect.poll(() => currentAlert()?.title).toContain('This photo may break Kivora’s rules')
  expect(photos()).toEqual([])
})

test('a photo that is refused later is reported above the sheet in which the user still edits their photos', async () => {
  onTestFinished(() => useSheetQueue.setState({ isCovered: false }))
  useSheetQueue.setState({ isCovered: true })
  // The test before this one raises an alert with the same title, which could satisfy the poll
  // below too early.
  clearAlert()
  await render(<PhotoManager />)
  levels = ['explicit']
  // Puts the photo straight into the store, past the picker, so that the refusal has to come from
  // syncProfilePhotos.
  useProfileStore.setState(withSlots([newSlot(paint('teal', 9, ++size).toDataURL())]))
  await syncProfilePhotos()
  await expect.poll(() => currentAlert()?.title).toContain('This photo may break Kivora’s rules')
  expect(photos()).toEqual([])
})

test('a photo shows in its slot during the check, and the empty frame opens the picker', async () => {
  let finishCheck = () => {}
  verdict = new Promise((resolve) => {
    finishCheck = resolve
  })
  await render(<PhotoManager large />)
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!
  // The click is only recorded, so no file dialog opens.
  const chooses = vi.spyOn(input, 'click').mockReturnValue()
  await page.getByRole('button', { name: 'Add a photo' }).click()
  expect(chooses).toHaveBeenCalledOnce()
  size++
  chooseFile(await fileOf(paint('teal', 9, size)))
  await expect.element(page.getByText('Checking…')).toBeVisible()
  expect(photos()).toEqual([])
  finishCheck()
  await expect.poll(photos).toHaveLength(1)
  await expect.element(page.getByRole('button', { name: 'Remove photo' })).toBeVisible()
})

test('without Gold there is one slot, and a new photo replaces the old one after passing the check', async () => {
  useWalletStore.setState({ gold: false })
  await render(<PhotoManager />)
  expect(page.getByText('Gold only').elements()).toHaveLength(2)
  showPhotos([RED])
  await expect.element(page.getByRole('button', { name: /Choose from gallery.*Replaces/ })).toBeEnabled()
  // The first file uses up both 'unknown' verdicts and fails, so RED stays. The second gets
  // 'clean' and takes the place of RED, which is why the count is still 1.
  levels = ['unknown', 'unknown', 'clean']
  chooseFile(await fileOf(paint('teal', 9, ++size)))
  await expect.element(page.getByRole('alert')).toBeVisible()
  expect(photos()).toEqual([RED])
  chooseFile(await fileOf(paint('teal', 9, ++size)))
  await expect.poll(photos).not.toContain(RED)
  expect(photos()).toHaveLength(1)
})

// One photo without Gold would be replaced, as the test above shows. Two are already more than
// that single slot, so nothing can be chosen until a photo is removed.
test.each([
  ['with Gold, three photos', true, [RED, BLUE, GREEN]],
  ['after the end of Gold, two photos', false, [RED, BLUE]],
])('%s leave no room for another', async (_, gold, photos) => {
  useWalletStore.setState({ gold })
  useProfileStore.setState({ photos })
  await render(<PhotoManager />)
  await expect.element(page.getByRole('button', { name: /Choose from gallery.*Remove a photo first/ })).toBeDisabled()
})

// usePhotoPick compares the user object from before the check with the one after it. Changing to
// owner '8' alone brings another object, so the photo is dropped; a guest who gets an account
// keeps the object, so the photo is placed.
test.each([
  ['isn’t added for the next user', () => changeOwner('8'), 0],
  ['is added if the guest’s account arrives meanwhile', () => changeOwner('8', 'newcomer', true), 1],
])('a photo that is still being checked %s', async (_, enter, added) => {
  changeOwner('7')
  let finishCheck = () => {}
  verdict = new Promise((resolve) => {
    finishCheck = resolve
  })
  await render(<PhotoManager />)
  chooseFile(await fileOf(paint('teal', 9, ++size)))
  await expect.element(page.getByText('Checking…')).toBeVisible()
  await changeSession(enter)
  finishCheck()
  // addPhoto clears the chosen file and places the photo without a pause in between, so once the
  // label is gone the count is final.
  await expect.element(page.getByText('Checking…')).not.toBeInTheDocument()
  expect(photos()).toHaveLength(added)
})

test.each([
  ['ltr', -1],
  ['rtl', 1],
])('the third photo can be dragged to the front (%s)', async (dir, way) => {
  document.documentElement.dir = dir
  showPhotos([RED, BLUE, GREEN])
  await render(<PhotoManager />)
  const tiles = [...document.querySelectorAll('[data-slot]')]
  const { left, top, width } = tiles[2]!.getBoundingClientRect()
  const drag = (type: string, dx: number, dy = 0) =>
    tiles[2]!.dispatchEvent(
      new PointerEvent(type, { bubbles: true, pointerId: 1, clientX: left + width / 2 + dx, clientY: top + width / 2 + dy }),
    )
  // The browser throws when asked to capture a pointer that doesn't exist, and the ones here are
  // made up. The stub stays in place for the tests after this one.
  Element.prototype.setPointerCapture = () => {}
  drag('pointerdown', 0)
  // More movement down than sideways (20 px against 3) cancels the drag, so the long move after it
  // changes nothing.
  drag('pointermove', 3, 20)
  drag('pointermove', way * 2 * width)
  drag('pointerup', way * 2 * width)
  expect(photos()).toEqual([RED, BLUE, GREEN])
  drag('pointerdown', 0)
  // 12 px is past the 8 px at which a drag begins. The next move covers two tiles with their gaps,
  // from place 2 to place 0, so GREEN comes first and the others move back by one.
  drag('pointermove', way * 12)
  drag('pointermove', way * 2 * (width + 8))
  drag('pointerup', way * 2 * (width + 8))
  expect(photos()).toEqual([GREEN, RED, BLUE])
  document.documentElement.dir = 'ltr'
})

/** Whether the user sees the front, which an even number of half turns shows. */
const showsFront = () => /rotateY\((0|360|720)deg\)/.test(document.querySelector<HTMLElement>('.flip-face')!.style.transform)

test('a new photo replaces the avatar, and the preview of the back ends when the page is left', async () => {
  // Otherwise, the preview would soon end by itself.
  withoutTimeout(PEEK_MS[1])
  useProfileStore.setState({ photos: [], avatar: AVATARS[0]!.id })
  const screen = await render(<FlipPhoto peek />)
  // The photo goes from back to front and back again: the peek turns it, the new picture brings
  // the front into view, and the peek goes on. Without the peek prop, it ends on the front.
  await expect.poll(showsFront).toBe(false)
  showPhotos([RED])
  await expect.poll(showsFront).toBe(true)
  await expect.poll(showsFront).toBe(false)
  await screen.rerender(<FlipPhoto />)
  await expect.poll(showsFront).toBe(true)
  expect(document.querySelector<HTMLElement>('.flip-turn')!.style.scale).toBe('')
})

test('a photo that was just sent stays visible while it loads from the server, because its image element stays', async () => {
  showPhotos([RED])
  await render(<FlipPhoto />)
  const findImage = () => document.querySelector<HTMLImageElement>('.flip-face img')!
  const image = findImage()
  showPhotos([BLUE])
  await expect.poll(() => findImage().src).toBe(BLUE)
  expect(findImage()).toBe(image)
})

test('swiping sideways turns the page, and pulling down closes the viewer', async () => {
  showPhotos([RED, BLUE])
  const onClose = vi.fn()
  await render(
    <MemoryRouter>
      <MyPhotoViewer from={new DOMRect(20, 20, 60, 60)} onClose={onClose} onCard={() => {}} onEdit={() => {}} />
    </MemoryRouter>,
  )
  await expect.element(page.getByText('1 of 2')).toBeVisible()
  const strip = page.getByRole('dialog').element().querySelector('.touch-none')!
  const swipe = (dx: number, dy: number) => {
    for (const [type, share] of [
      ['pointerdown', 0],
      ['pointermove', 0.5],
      ['pointermove', 1],
      ['pointerup', 1],
    ] as const)
      strip.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, clientX: 200 + dx * share, clientY: 300 + dy * share }))
  }
  swipe(-150, 0)
  await expect.element(page.getByText('2 of 2')).toBeVisible()
  // Turning the phone changes the width, and the photo stays in the middle.
  const { innerWidth: width, innerHeight: height } = window
  await page.viewport(height, width)
  const second = strip.lastElementChild!
  await expect.poll(() => Math.round(second.getBoundingClientRect().left)).toBe(0)
  await page.viewport(width, height)
  // Spreading two fingers doesn't close the viewer.
  for (const [type, pointerId, clientY] of [
    ['pointerdown', 1, 300],
    ['pointerdown', 2, 300],
    ['pointermove', 2, 500],
    ['pointerup', 2, 500],
  ] as const)
    strip.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId, clientX: 200, clientY }))
  // The second finger ended the gesture, so its 200 px downwards closed nothing, and a new swipe
  // works from page 2 as usual.
  swipe(150, 0)
  await expect.element(page.getByText('1 of 2')).toBeVisible()
  // 100 px is short of the 110 px that close the viewer and 120 px is past them, so only the
  // second pull calls onClose. The wait allows for the closing animation.
  swipe(0, 100)
  swipe(0, 120)
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce())
})

// Must be the last test, because it uses real taps, which the browser remembers, and the ones above dispatch events.
test('a double tap removes only one photo', async () => {
  showPhotos([RED, BLUE, GREEN])
  await render(<PhotoManager />)
  // Once RED is gone, BLUE moves up to the first slot, so the second tap can land on BLUE's
  // button. It mustn't count.
  await page.getByRole('button', { name: 'Remove photo' }).first().dblClick()
  expect(photos()).toEqual([BLUE, GREEN])
})
