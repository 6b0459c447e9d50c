import { MemoryRouter } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { loadInventory, loadUnseenGifts, markGiftsSeen, useShelf, useUnseenGiftsStore } from '#/rewards/gifts/giftInventory'
import { ScratchFoil } from '#/rewards/gifts/ScratchFoil'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { BadgesGiftsCard } from '../me/BadgesGiftsCard'
import { GiftsPage } from './GiftsPage'
import '#/ui/theme.css'
import { pressIfThere } from '#/ui/kit/taps/pressAtOnce.testing'

// In this mode of the stand-in server, every new user has six gifts on the shelf and one that is still wrapped.
const { signIn, script } = claimStandIn({ town: true })
const Shelf = () => <output>{useShelf().length}</output>
const nothing = page.getByText('No gifts on your shelf')

beforeEach(async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
})

test('a shelf that can’t be loaded doesn’t show as empty', async () => {
  await script('trouble', { on: 'GET /me/inventory', status: 503, times: 9 })
  await render(<GiftsPage />, { wrapper: MemoryRouter })
  await expect.element(page.getByText('This part didn’t open')).toBeVisible()
  await expect.element(nothing).not.toBeInTheDocument()
  await script('endTroubles')
  pressIfThere(page.getByRole('button', { name: 'Try again' }))
  await expect.element(page.getByRole('button', { name: 'Bear' }).first()).toBeVisible()
})

test('a wrapped gift doesn’t show on the shelf yet', async () => {
  await loadInventory(true)
  await loadUnseenGifts(true)
  await render(<Shelf />)
  await expect.element(page.getByRole('status')).toHaveTextContent('6')
  await markGiftsSeen(useUnseenGiftsStore.getState().list.map(({ id }) => id))
  await expect.element(page.getByRole('status')).toHaveTextContent('7')
})

test('a wrapped gift isn’t counted on the gifts page or on “Me”', async () => {
  await loadUnseenGifts(true)
  await render(<GiftsPage />, { wrapper: MemoryRouter })
  await expect.element(page.getByText('Received · 6')).toBeVisible()
  const card = await render(<BadgesGiftsCard />, { wrapper: MemoryRouter })
  await expect.element(card.getByRole('heading', { name: 'Gifts' }).last()).toBeVisible()
  expect(card.getByRole('button', { name: /^Gifts/ }).element().previousElementSibling?.textContent).toBe('Gifts6')
})

test('the extra space for the foil’s flakes doesn’t make the sheet scroll', async () => {
  await render(
    <div data-testid="sheet" style={{ position: 'relative', width: 240, height: 240, overflow: 'auto' }}>
      <ScratchFoil width={200} height={200} radius={20} engraveKey="a" onReveal={() => {}} />
    </div>,
  )
  const sheet = page.getByTestId('sheet').element()
  expect([sheet.scrollWidth, sheet.scrollHeight]).toEqual([240, 240])
})

test('a foil reports once that it is open, even if the finger lifts right after the last move', async () => {
  const onReveal = vi.fn()
  await render(<ScratchFoil width={200} height={200} radius={8} engraveKey="tea" onReveal={onReveal} label="A gift" />)
  const foil = page.getByRole('img', { name: 'A gift' }).element() as HTMLElement
  foil.setPointerCapture = () => {}
  const { left, top } = foil.getBoundingClientRect()
  const send = (type: string, x: number) =>
    foil.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX: left + x, clientY: top + 100 }))
  send('pointerdown', 0)
  send('pointermove', 500)
  send('pointerup', 500)
  expect(onReveal).toHaveBeenCalledOnce()
})

test('scratching the foil doesn’t move the page below it', async () => {
  const listener = vi.fn()
  await render(<ScratchFoil width={200} height={200} radius={8} engraveKey="tea" onReveal={() => {}} label="A gift" />)
  const foil = page.getByRole('img', { name: 'A gift' }).element()
  for (const type of ['touchstart', 'touchmove', 'touchend']) {
    foil.parentElement!.addEventListener(type, listener)
    foil.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true }))
  }
  expect(listener).not.toHaveBeenCalled()
})
