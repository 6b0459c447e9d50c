import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { buildSettings } from '#/core/build/buildSettings'
import { setLocale } from '#/core/i18n/locale'
import { HOUR, MINUTE } from '#/lib/time'
import { swipe } from '#/ui/kit/taps/finger.testing'
import '#/ui/theme.css'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import type { Post } from '../post'
import { usePostActions } from '../postActions'
import { demoPostById } from '../samplePosts'
import { ReelsPager } from './ReelsPager'

claimStandIn()

const noop = () => {}
const actions = {
  onAuthor: noop,
  onComments: noop,
  onWrite: noop,
  onShare: noop,
  onMore: noop,
  onViewers: noop,
  onLikers: noop,
  onBoost: noop,
  onOpen: noop,
}
const ROADS = ['By the river', 'Over the bridge', 'Up the hill']
/** Nobody is signed in, so the server isn't told of likes. */
const clip = (k: number): Post => ({
  ...demoPostById(2)!,
  id: 1 + k,
  caption: [`Clip ${k}`, ...ROADS].join('\n'),
  vote: { ask: 'Which way?', options: ROADS.map((label) => ({ label, votes: 1 })) },
  video: `${buildSettings.apiRoot}/clips/${['stage', 'bridge', 'umbrella'][k % 3]}.mp4`,
})
/** A clip and a photo side by side. */
const both: Post = { ...clip(0), media: [{ src: '', video: clip(0).video }, { src: '' }] }
/** More than half a page up, so that the swipe counts even if the browser sees no fling. */
const FAR = -450
const onPage = vi.fn()
const videos = () => [...document.querySelectorAll('video')]
const strip = () => document.querySelector<HTMLElement>('.reels-strip')!
const playing = () => videos().filter(({ paused }) => !paused)
/** Exactly one video plays, whatever else has loaded. */
const expectOnePlaying = () => expect.poll(() => playing().map(({ currentTime }) => currentTime > 0)).toEqual([true])

const pager = (signature = '') => (
  <div style={{ position: 'fixed', inset: 0 }}>
    <ReelsPager
      {...actions}
      posts={[both, ...[1, 2, 3, 4, 5].map((k) => ({ ...clip(k), video: clip(k).video + signature }))]}
      start={1}
      small={false}
      onClose={noop}
      onPage={onPage}
    />
  </div>
)
let rerender: Awaited<ReturnType<typeof render>>['rerender']

beforeEach(async () => {
  setLocale('en')
  onPage.mockClear()
  localStorage.setItem('kv.reels.hint', '1')
  ;({ rerender } = await render(pager()))
  await expectOnePlaying()
})

test('a clip plays on when a response has signed its address anew', async () => {
  const before = playing()
  await rerender(pager('?signature=2'))
  expect(playing()).toEqual(before)
})

test('a clip that has received nothing for ten seconds is loaded again, and goes on where it was, even if that fails at first', async () => {
  const [stalled] = playing()
  await expect.poll(() => stalled!.currentTime).toBeGreaterThan(1)
  /** In truth, the clip plays on. */
  const hide = (clip: EventTarget) => {
    for (const name of ['canplay', 'playing']) clip.addEventListener(name, (event) => event.stopImmediatePropagation(), true)
  }
  hide(stalled!)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  stalled!.dispatchEvent(new Event('waiting'))
  await vi.advanceTimersByTimeAsync(9000)
  stalled!.dispatchEvent(new Event('progress'))
  await vi.advanceTimersByTimeAsync(9000)
  expect(stalled!.isConnected).toBe(true)
  const fail = ({ target }: Event) => {
    hide(target!)
    target!.dispatchEvent(new Event('error'))
  }
  document.addEventListener('loadedmetadata', fail, { capture: true, once: true })
  await vi.advanceTimersByTimeAsync(1000)
  vi.useRealTimers()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expectOnePlaying()
  const [next] = playing()
  expect([next === stalled, next!.currentTime > 1]).toEqual([false, true])
})

test('a swipe moves by one page: the next video was ready, the previous one is silent, and no more than three pages are rendered', async () => {
  const drawn = () => page.getByRole('button', { name: 'Share' }).elements().length
  await expect.poll(drawn).toBe(3)
  const [before] = playing()
  const next = videos().at(-1)!
  await expect.poll(() => next.readyState).toBeGreaterThanOrEqual(HTMLMediaElement.HAVE_METADATA)
  expect(next.paused).toBe(true)
  await swipe(strip(), FAR, 40)
  await expect.poll(() => strip().scrollTop).toBe(2 * strip().clientHeight)
  await expect.poll(() => onPage.mock.calls.map(([post]) => post.id)).toEqual([3])
  await expectOnePlaying()
  await expect.poll(playing).toEqual([next])
  // Its first picture lasts for 40 ms.
  await expect.poll(() => before!.currentTime).toBeLessThan(0.04)
  await expect.poll(drawn).toBe(3)
})

test.each([
  ['an open poll', () => page.getByRole('button', { name: 'Which way?' }).nth(1), () => page.getByRole('heading', { name: 'Which way?' })],
  ['an expanded caption', () => page.getByText('Clip 1'), () => page.getByText('Clip 1')],
])('a swipe that starts on %s also changes the page', async (_, opener, opened) => {
  await opener().click()
  const height = strip().clientHeight
  await swipe(opened().element(), FAR, 40)
  await expect.poll(() => strip().scrollTop).toBe(2 * height)
})

test('one touch moves by one page, however strong the fling', async () => {
  const height = strip().clientHeight
  const stopped = new Promise((resolve) => strip().addEventListener('scrollend', resolve, { once: true }))
  strip().dispatchEvent(new Event('touchstart'))
  strip().scrollTo({ top: 4 * height, behavior: 'instant' })
  await expect.poll(() => onPage.mock.calls.map(([post]) => post.id)).toEqual([3])
  await expect.poll(() => strip().scrollTop).toBe(2 * height)
  // On a busy phone, the fling may go on.
  await stopped
  strip().scrollTo({ top: 4 * height, behavior: 'instant' })
  await expect.poll(() => strip().scrollTop).toBe(2 * height)
  expect(onPage).toHaveBeenCalledOnce()
})

/** The browser mutes the clips until the page was touched, perhaps in an earlier test. Returns the one that plays. */
async function turnSoundOn(): Promise<HTMLVideoElement> {
  await expectOnePlaying()
  const [clip] = playing()
  if (clip!.muted) await page.getByRole('button', { name: 'Sound on' }).nth(1).click()
  await expect.poll(() => clip!.muted).toBe(false)
  return clip!
}

test('a clip that the shell has paused, because headphones were unplugged, plays on without sound, and so does the next one', async () => {
  const clip = await turnSoundOn()
  await expect.poll(() => clip.currentTime).toBeGreaterThan(1)
  clip.pause()
  await expectOnePlaying()
  const [next] = playing()
  // The first one would stop the sound of another app even while muted.
  expect([next === clip, next!.muted, next!.currentTime > 1]).toEqual([false, true, true])
  await swipe(strip(), FAR, 40)
  await expect.poll(() => playing().map((video) => [video === next, video.muted])).toEqual([[false, true]])
})

test('a clip plays on when the user returns to the app, but waits for a tap if that is hours later', async () => {
  const clip = await turnSoundOn()
  onTestFinished(() => void vi.restoreAllMocks())
  const setHidden = (isHidden: boolean) => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  const leaveFor = (ms: number) => {
    setHidden(true)
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + ms)
    setHidden(false)
  }
  leaveFor(MINUTE)
  expect(clip.paused).toBe(false)
  leaveFor(6 * HOUR)
  expect(clip.paused).toBe(true)
  await page.getByRole('button', { name: 'Play' }).click()
  await expectOnePlaying()
  expect(clip.muted).toBe(false)
})

test('a clip waits while the user drags its seek bar, and plays on with its sound', async () => {
  const clip = await turnSoundOn()
  const bar = page.getByRole('slider').nth(1).element()
  const { left, width, top } = bar.getBoundingClientRect()
  bar.setPointerCapture = noop
  const drag = (type: string, part: number) =>
    bar.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX: left + part * width, clientY: top }))
  drag('pointerdown', 0.5)
  await expect.poll(() => clip.seeking).toBe(false)
  drag('pointermove', 0.6)
  await expect.poll(() => clip.seeking).toBe(false)
  expect(playing()).toEqual([])
  drag('pointerup', 0.6)
  await expect.poll(playing).toEqual([clip])
  expect(clip.muted).toBe(false)
})

test('a photo next to a clip has no seek bar and plays nothing, and its buttons stay in place', async () => {
  const bars = () => strip().querySelectorAll('.reels-page:first-child [role="slider"]').length
  strip().scrollTo({ top: 0 })
  await expectOnePlaying()
  await expect.poll(bars).toBe(1)
  const top = () => page.getByRole('button', { name: 'Like' }).first().element().getBoundingClientRect().top
  const before = top()
  const frames = document.querySelector('.snap-x')!
  frames.scrollTo({ left: frames.clientWidth })
  await expect.poll(() => [bars(), playing().length]).toEqual([0, 0])
  expect(top()).toBe(before)
})

test('a tap pauses, a double tap likes without pausing, and a moving finger does neither', async () => {
  const middle = document.elementFromPoint(innerWidth / 2, innerHeight * 0.3)!
  const tapVideo = (moved = 0) => {
    const at = { bubbles: true, isPrimary: true, clientX: innerWidth / 2, clientY: innerHeight * 0.3 }
    middle.dispatchEvent(new PointerEvent('pointerdown', at))
    middle.dispatchEvent(new PointerEvent('pointerup', { ...at, clientX: at.clientX + moved }))
  }
  const video = playing()[0]!
  const pause = vi.spyOn(video, 'pause')
  tapVideo(12)
  tapVideo()
  tapVideo()
  await expect.element(page.getByRole('button', { name: 'Like' }).nth(1)).toHaveAttribute('aria-pressed', 'true')
  expect(document.querySelectorAll('.burst')).toHaveLength(1)
  // The post stays liked, however often the user double-taps.
  tapVideo()
  tapVideo()
  expect(usePostActions.getState().liked[2]).toBe(true)
  expect(pause).not.toHaveBeenCalled()
  tapVideo()
  await expect.poll(() => video.paused).toBe(true)
  tapVideo()
  await expectOnePlaying()
})

test('with keys or a screen reader, the user can pause a clip and see the next picture of a post', async () => {
  const press = (name: string) =>
    page
      .getByRole('button', { name })
      .first()
      .element()
      .dispatchEvent(new MouseEvent('click', { bubbles: true }))
  press('Pause')
  await expect.poll(playing).toEqual([])
  press('Play')
  await expectOnePlaying()
  const frames = document.querySelector('.snap-x')!
  press('Next photo or video')
  await expect.poll(() => frames.scrollLeft).toBe(frames.clientWidth)
  await expect.element(page.getByText('2/2')).toBeVisible()
  press('Next photo or video')
  await expect.poll(() => frames.scrollLeft).toBe(0)
})

test('after a touch, keys may scroll further than a swipe', async () => {
  strip().dispatchEvent(new Event('touchstart'))
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'End', bubbles: true }))
  strip().scrollTo({ top: 4 * strip().clientHeight, behavior: 'instant' })
  await expect.poll(() => onPage.mock.calls.map(([post]) => post.id)).toEqual([5])
})
