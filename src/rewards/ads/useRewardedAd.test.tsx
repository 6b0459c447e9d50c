import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { clearAlert, currentAlert } from '#/ui/kit/notices/alertStore'
import { pressAtOnce } from '#/ui/kit/taps/pressAtOnce.testing'
import { AdOverlayHost } from './AdOverlayHost'
import { flushAdEvents } from './adEvents'
import { CELEBRATION_MS, useAdOverlay } from './adOverlay'
import { useAdsConfigStore } from './adsConfigStore'
import { useRewardedAd } from './useRewardedAd'
import '#/ui/theme.css'

// The native shell must exist before the app's modules load. Only the first of the two ad networks has an ad unit.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../../dev/shell/installShell')
  const { phonePlugins } = await import('../../../dev/shell/plugins')
  return installShell(phonePlugins())
})

const answered = vi.fn()

function Offer({ grant }: { grant: () => boolean }) {
  const play = useRewardedAd('wheel_extraspin')
  return (
    <>
      <button type="button" onClick={() => play(grant).then(answered)}>
        Watch
      </button>
      <AdOverlayHost />
    </>
  )
}

const offer = (slot: object = {}) =>
  useAdsConfigStore.getState().set({ slots: { 'wheel.extraspin': { enabled: true, chain: ['adivery'], hours: {}, share: 100, ...slot } } })

/** Clicks directly, because the celebration afterwards is short. */
const pressWatch = () => pressAtOnce(page.getByRole('button', { name: 'Watch' }))
/** Skips the rest of the notice once the video is ready, like a tap beside the card. */
const skipPreroll = () =>
  vi.waitFor(() => {
    const { shown } = useAdOverlay.getState()
    if (shown?.kind !== 'preroll') return
    shown.skip()
    expect(useAdOverlay.getState().shown).toBeNull()
  })

beforeEach(() => {
  setLocale('en')
  clearAlert()
  useAdOverlay.setState({ shown: null })
  answered.mockClear()
  offer()
  shell.reply('AdiveryAds', 'preload', { answer: { ready: true } })
  shell.reply('AdiveryAds', 'play', { answer: { completed: true } })
})

test.each([
  { name: 'watched to its end', play: { answer: { completed: true } }, grants: 1, says: undefined },
  { name: 'closed early', play: { answer: { completed: false } }, grants: 0, says: 'rewarded-left-wheel_extraspin' },
  { name: 'that isn’t available', play: { answer: { completed: false, reason: 'no fill' } }, grants: 0, says: 'rewarded-none' },
  { name: 'that fails', play: { error: 'the player broke' }, grants: 0, says: 'rewarded-none' },
])('a video $name gives $grants rewards, and the user learns why there is none', async ({ play, grants, says }) => {
  const grant = vi.fn(() => true)
  withoutTimeout(CELEBRATION_MS)
  shell.reply('AdiveryAds', 'play', play)
  await render(<Offer grant={grant} />)
  await pressWatch()
  await skipPreroll()
  await vi.waitFor(() => expect(answered).toHaveBeenCalledExactlyOnceWith(grants > 0))
  expect(grant).toHaveBeenCalledTimes(grants)
  await expect.poll(() => currentAlert()?.id).toBe(says)
  if (grants) await expect.element(page.getByText('Reward received')).toBeInTheDocument()
})

test('if there is no video, the user and the server learn it', async () => {
  const calls = vi.spyOn(window, 'fetch')
  onTestFinished(() => calls.mockRestore())
  shell.reply('AdiveryAds', 'preload', { answer: { ready: false } })
  await render(<Offer grant={() => true} />)
  await pressWatch()
  await expect.poll(() => currentAlert()?.id).toBe('rewarded-none')
  void flushAdEvents()
  const sent = () => calls.mock.calls.map(([, options]) => String(options?.body)).join()
  await expect.poll(sent).toContain('"slot":"wheel.extraspin","kind":"no_fill","at"')
})

test('back ends the wait for a video, which then doesn’t play', async () => {
  let letGo = () => {}
  const ready = new Promise((resolve) => {
    letGo = () => resolve({ ready: true })
  })
  shell.reply('AdiveryAds', 'preload', { answer: () => ready })
  const grant = vi.fn(() => true)
  await render(<Offer grant={grant} />)
  await pressWatch()
  await expect.element(page.getByRole('status')).toBeVisible()
  history.back()
  await vi.waitFor(() => expect(answered).toHaveBeenCalledExactlyOnceWith(false))
  expect(useAdOverlay.getState().shown).toBeNull()
  expect(currentAlert()).toBeNull()
  letGo()
  await new Promise((resolve) => setTimeout(resolve))
  expect(grant).not.toHaveBeenCalled()
})

test('after a video that was closed early, the notice starts it again', async () => {
  const grant = vi.fn(() => true)
  shell.reply('AdiveryAds', 'play', { answer: { completed: false } })
  await render(<Offer grant={grant} />)
  await pressWatch()
  await skipPreroll()
  await vi.waitFor(() => expect(currentAlert()).not.toBeNull())
  shell.reply('AdiveryAds', 'play', { answer: { completed: true } })
  currentAlert()!.onPress!()
  await skipPreroll()
  await vi.waitFor(() => expect(grant).toHaveBeenCalledOnce())
})

test('if the limit of a reward is reached, the user is told so and nothing is celebrated', async () => {
  await render(<Offer grant={() => false} />)
  await pressWatch()
  await skipPreroll()
  await vi.waitFor(() => expect(currentAlert()?.id).toBe('rewarded-spent'))
  expect(useAdOverlay.getState().shown).toBeNull()
})

test('a second tap doesn’t start a second video', async () => {
  const grant = vi.fn(() => true)
  shell.reply('AdiveryAds', 'play', { answer: { completed: true }, delay: 50 })
  await render(<Offer grant={grant} />)
  const button = page.getByRole('button', { name: 'Watch' }).element() as HTMLButtonElement
  button.click()
  button.click()
  await skipPreroll()
  await vi.waitFor(() => expect(answered).toHaveBeenCalledTimes(2))
  expect(grant).toHaveBeenCalledOnce()
})

test('nothing happens if the server has disabled the slot', async () => {
  offer({ enabled: false })
  await render(<Offer grant={() => true} />)
  await pressWatch()
  await vi.waitFor(() => expect(answered).toHaveBeenCalledWith(false))
  expect(useAdOverlay.getState().shown).toBeNull()
  expect(currentAlert()).toBeNull()
})
