import { useState } from 'react'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { useBlocksStore } from '#/people/blocksStore'
import { EMPTY_PERSON, type Person } from '#/people/person'
import { useStoreSheet } from '#/rewards/wallet/storeSheet'
import { useWalletStore } from '#/rewards/walletStore'
import { useReportQueue } from '#/safety/reports/reportQueue'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { FacesBar } from './FacesBar'
import { FacesShop } from './FacesShop'
import { useReactionsStore } from './gameReactions'
import { PlayerSheet } from './PlayerSheet'
import { ReactionOverlay } from './ReactionOverlay'
import { SeatFace } from './SeatFace'
import { useReactionOverlay } from './useReactionOverlay'
import '#/ui/theme.css'

beforeEach(async () => {
  setLocale('en')
  await loadTexts()
  useReactionsStore.setState({ owned: [] })
})

function Table() {
  const [flights, push] = useReactionOverlay()
  const [shop, setShop] = useState(false)
  return (
    <>
      <div className="relative size-40" data-testid="seat">
        <ReactionOverlay items={flights} />
      </div>
      <FacesBar onSend={(id) => push(id)} onShop={() => setShop(true)} />
      <FacesShop open={shop} onClose={() => setShop(false)} />
    </>
  )
}

test('only the newest four reactions fly, and each disappears after its time', async () => {
  await render(<Table />)
  const flying = () => page.getByTestId('seat').element().querySelectorAll('.reaction-flight').length
  const send = (page.getByRole('button', { name: 'Send a laugh' }).element() as HTMLElement).click.bind(
    page.getByRole('button', { name: 'Send a laugh' }).element(),
  )
  for (let k = 0; k < 5; k++) send()
  await vi.waitFor(() => expect(flying()).toBe(4))
  await vi.waitFor(() => expect(flying()).toBe(0))
})

test('a bought reaction appears in the bar, and the shop leads to more coins if they run short', async () => {
  useWalletStore.setState({ coins: 121 })
  await render(<Table />)
  await page.getByRole('button', { name: 'More reactions' }).click()
  for (const name of ['Send a dog', 'Send a monkey']) {
    await page.getByRole('dialog').getByRole('button', { name }).click()
    await page.getByRole('button', { name: 'Buy' }).click()
    await expect.element(page.getByRole('button', { name: `${name} – Owned` })).toBeDisabled()
  }
  await expect.element(page.getByRole('dialog').getByRole('button', { name: 'Send a cat' })).toBeDisabled()
  await page.getByRole('button', { name: /Short of coins/ }).click()
  expect(useStoreSheet.getState().reason).toEqual({ kind: 'short', need: 59 })
  await page
    .getByRole('button', { name: 'Close' })
    .first()
    .click({ position: { x: 10, y: 10 } })
  await expect.element(page.getByRole('button', { name: 'Send a dog', exact: true })).toBeVisible()
})

test('after the shop, the focus is on the button that opened the reactions', async () => {
  await render(
    <SeatFace flights={[]} onSend={() => {}}>
      <i className="size-10" />
    </SeatFace>,
  )
  const opener = page.getByRole('button', { name: 'React', exact: true })
  await opener.click()
  await page.getByRole('button', { name: 'More reactions' }).click()
  await expect.element(page.getByRole('dialog')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(opener).toHaveFocus()
})

test('during a match, the shop only says how many coins are missing', async () => {
  useSheetQueue.setState({ activity: 'play' })
  onTestFinished(() => useSheetQueue.setState({ activity: 'browse' }))
  useWalletStore.setState({ coins: 1 })
  await render(<FacesShop open onClose={() => {}} />)
  await expect.element(page.getByText('59 coins short')).toBeVisible()
  await expect.element(page.getByRole('button', { name: /Short of coins/ })).not.toBeInTheDocument()
})

function Seat({ id }: { id: number }) {
  const who: Person = { ...EMPTY_PERSON, id, name: 'Sara' }
  const [person, setPerson] = useState<Person | null>(who)
  return <PlayerSheet person={person} onClose={() => setPerson(null)} />
}

test('a report lists the reasons in the order chosen; a player without a conversation with the user can’t be muted', async () => {
  await render(<Seat id={42} />)
  await expect.element(page.getByRole('button', { name: 'Block' })).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Mute your chat' })).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Report player' }).click()
  await page.getByText('Left the game midway').click()
  await page.getByText('Cheating or something odd').click()
  await page.getByRole('button', { name: 'Send' }).click()
  expect(useReportQueue.getState().queue.at(-1)).toMatchObject({ key: 'person:42', reasons: ['afk', 'cheat'], note: '' })
})

test('a blocked player can be reported and unblocked, but not written to', async () => {
  useBlocksStore.getState().block(43)
  await render(<Seat id={43} />)
  await expect.element(page.getByRole('button', { name: 'Report player' })).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Block', exact: true })).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Unblock' }).click()
  expect(useBlocksStore.getState().ids).not.toContain(43)
})

test('built-in players can only be reported', async () => {
  await render(<Seat id={90_000_001} />)
  await expect.element(page.getByRole('button', { name: 'Report player' })).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Block' })).not.toBeInTheDocument()
})
