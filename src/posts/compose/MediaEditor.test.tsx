/*
 * Checks in a real browser how clips sound and pause in `MediaEditor` and `ComposePreview`. The
 * tests render the components with a clip from `drawnClip` and read `muted` and `paused` from the
 * page's video element instead of mocking a player. Each test sets the locale to English first,
 * since buttons are found by their English names.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { drawnClip } from '#/core/media/drawn.testing'
import { EMPTY_PERSON } from '#/people/person'
import { ComposePreview } from './ComposePreview'
import { newComposition } from './composition'
import { MediaEditor } from './MediaEditor'

const isHidden = vi.spyOn(document, 'hidden', 'get')
/**
 * The value must change before the event is sent, because a listener that reads `document.hidden`
 * would otherwise see the old state.
 */
function setPageVisible(shown: boolean): void {
  isHidden.mockReturnValue(!shown)
  document.dispatchEvent(new Event('visibilitychange'))
}

test('a clip is played as it will be published: with its sound, unless the user turns that off', async () => {
  setLocale('en')
  const media = { id: 'a', kind: 'video', cover: 'data:,', url: await drawnClip(1), duration: 1 } as const
  const onDone = vi.fn()
  await render(<MediaEditor media={media} shape={0.8} onDone={onDone} onClose={() => {}} />)
  const isMuted = () => document.querySelector('video')!.muted
  expect(isMuted()).toBe(false)
  await page.getByRole('button', { name: 'Publish with sound' }).click()
  expect(isMuted()).toBe(true)
  await page.getByRole('button', { name: 'Done' }).click()
  // Polled, because the editor grabs a cover frame before it calls `onDone`. Only `silent` is
  // compared, so the other fields may hold anything.
  await expect.poll(() => onDone.mock.lastCall).toMatchObject([{ silent: true }])
})

test('the preview plays the sound that others will hear, also after the user has chosen one from the library', async () => {
  setLocale('en')
  const media = { id: 'a', kind: 'video', cover: 'data:,', url: await drawnClip(1), duration: 1 } as const
  // The chosen sound is the same in both renders, so `silent` alone accounts for the difference.
  const post = { ...newComposition(), sound: 'kv:daf' }
  const previewOf = (silent: boolean) => (
    <ComposePreview media={{ ...media, silent }} shape={0.8} author={EMPTY_PERSON} post={post} onClose={() => {}} />
  )
  const { rerender } = await render(previewOf(false))
  const isMuted = () => document.querySelector('video')!.muted
  expect(isMuted()).toBe(false)
  await rerender(previewOf(true))
  expect(isMuted()).toBe(true)
})

test('a clip pauses in the background, and continues on return unless the user has paused it', async () => {
  // Runs even if the test fails, so the faked hidden state can't leak into a later test.
  onTestFinished(() => setPageVisible(true))
  setLocale('en')
  const media = { id: 'a', kind: 'video', cover: 'data:,', url: await drawnClip(2), duration: 2 } as const
  await render(<MediaEditor media={media} shape={0.8} onDone={() => {}} onClose={() => {}} />)
  const isPaused = () => document.querySelector('video')!.paused
  await expect.poll(isPaused).toBe(false)
  setPageVisible(false)
  // Needs no polling: `dispatchEvent` runs the listeners before it returns.
  expect(isPaused()).toBe(true)
  setPageVisible(true)
  await expect.poll(isPaused).toBe(false)
  await page.getByRole('button', { name: 'Pause' }).click()
  setPageVisible(false)
  setPageVisible(true)
  expect(isPaused()).toBe(true)
})
