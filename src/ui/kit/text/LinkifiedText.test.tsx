import '#/ui/theme.css'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { LinkifiedText } from './LinkifiedText'

test('a tap on a link opens it and doesn’t reach the elements below', async () => {
  const open = vi.fn()
  const bubble = vi.fn()
  const screen = await render(
    // biome-ignore lint/a11y: stands for a bubble
    <div onClick={bubble}>
      <LinkifiedText text="سلام @sara و #سفر و #کوه در example.org" onOpen={open} tags={['سفر']} />
    </div>,
  )
  await screen.getByText('@sara').click()
  await screen.getByText('#سفر').click()
  ;(screen.getByText('example.org').element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}')
  expect(open.mock.calls).toEqual([
    ['mention', '@sara'],
    ['tag', '#سفر'],
    ['link', 'example.org'],
  ])
  expect(bubble).not.toHaveBeenCalled()
  expect(screen.getByRole('link').elements()).toHaveLength(3)
})

test('a text without links has no extra elements, and a composed emoji is rendered as one', async () => {
  const bare = await render(<LinkifiedText text="سلام <b>" onOpen={() => {}} />)
  expect(bare.container.innerHTML).toBe('سلام &lt;b&gt;')
  const drawn: string[] = []
  const emoji = (character: string) => {
    drawn.push(character)
    return character === '👩🏽‍🚀' ? <i>{character}</i> : null
  }
  const screen = await render(<LinkifiedText text="a👩🏽‍🚀b👍🏽" onOpen={() => {}} emoji={emoji} />)
  expect(drawn).toEqual(['👩🏽‍🚀', '👍🏽'])
  expect(screen.container.innerHTML).toBe('a<i>👩🏽‍🚀</i>b👍🏽')
})

test('in a Persian line, mentions and numbers keep their own direction, and a long link wraps', async () => {
  const address = `https://example.org/${'long-way/'.repeat(20)}`
  const screen = await render(
    <p dir="rtl" style={{ width: 200 }}>
      <LinkifiedText text={`با @sara_k. ۰۹۱۲ ۳۴۵ ۶۷۸۹ و ${address} تمام`} onOpen={() => {}} />
    </p>,
  )
  const box = (text: string | RegExp) => screen.getByText(text).element().getBoundingClientRect()
  const line = screen.container.querySelector('p')!
  expect(line.scrollWidth).toBeLessThanOrEqual(200)
  expect(getComputedStyle(screen.getByText('@sara_k').element()).direction).toBe('ltr')
  expect(
    screen
      .getByText(/^https/)
      .element()
      .getClientRects().length,
  ).toBeGreaterThan(2)
  expect(box('@sara_k').right).toBeLessThan(line.getBoundingClientRect().right)
})
