/*
 * Checks buttons, the segmented control, the code field and the slider in a real browser, because
 * focus, layout, clipboard and composition events matter here. Most tests render a control with
 * fixed props and look at its callbacks; the code field gets a parent with state, since its value
 * has to change between keys. The vibration spy, the locale and the attributes of the root element
 * are shared by the tests, so whatever a test changes there has to be put back.
 */
import { type SyntheticEvent, useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { getLocale, setLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import '#/ui/theme.css'
import { Button } from '../buttons/Button'
import { CopyButton } from '../buttons/CopyButton'
import { PlainButton } from '../buttons/PlainButton'
import { Segmented } from '../buttons/Segmented'
import { OtpInput } from './OtpInput'
import { composeWord, insertText } from './phoneKeyboard.testing'
import { Slider } from './Slider'
import { linearScale } from './sliderScale'

/**
 * Replaces the device call for all tests here and counts the vibrations.
 */
const vibrate = vi.spyOn(navigator, 'vibrate').mockReturnValue(true)
// `mockClear` forgets the calls but keeps the return value, so each test counts from zero with the
// same spy.
afterEach(() => void vibrate.mockClear())

test('a button vibrates when it is pressed, before its click; while it loads, it keeps its label and the focus and ignores taps', async () => {
  const onClick = vi.fn()
  const button = (loading: boolean) => (
    <Button loading={loading} icon={<i data-testid="icon" />} onClick={onClick}>
      Save
    </Button>
  )
  const { rerender } = await render(button(false))
  const save = page.getByRole('button', { name: 'Save' })
  // A bare `pointerdown` causes no click, which separates the two moments: one vibration, and no
  // call of `onClick` yet.
  save.element().dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  expect([vibrate.mock.calls.length, onClick.mock.calls.length]).toEqual([1, 0])
  ;(save.element() as HTMLElement).focus()
  await rerender(button(true))
  await expect.element(save).toBeDisabled()
  // The key goes to whatever has the focus, so this also relies on the button having kept it after
  // the rerender.
  await userEvent.keyboard('{Enter}')
  expect(onClick).not.toHaveBeenCalled()
  await expect.element(save).toHaveFocus()
  // While loading, the icon makes way for an element with the role `status`.
  expect(page.getByTestId('icon').query()).toBeNull()
  await expect.element(page.getByRole('status')).toBeInTheDocument()
})

test('a button that its own press disables ignores further presses, but keeps the focus until the user moves it', async () => {
  const onClick = vi.fn()
  const keys = (disabled: boolean) => (
    <>
      <Button disabled={disabled} onClick={onClick}>
        Take back
      </Button>
      <Button>Hint</Button>
    </>
  )
  const { rerender } = await render(keys(false))
  const back = page.getByRole('button', { name: 'Take back' })
  await userEvent.tab()
  await rerender(keys(true))
  await expect.element(back).toBeDisabled()
  // Keeps the mouse and the finger away. The keyboard ignores this style, so Enter is tried
  // separately below.
  expect(getComputedStyle(back.element()).pointerEvents).toBe('none')
  await userEvent.keyboard('{Enter}')
  expect(onClick).not.toHaveBeenCalled()
  await expect.element(back).toHaveFocus()
  await userEvent.tab()
  await expect.element(page.getByRole('button', { name: 'Hint' })).toHaveFocus()
  // Going back from “Hint” would land on the first button if it could still take the focus. Once
  // left, it is skipped.
  await userEvent.tab({ shift: true })
  await expect.element(back).not.toHaveFocus()
})

test('a button vibrates before it acts; a disabled one does nothing, also to the form and the card around it', async () => {
  // `send` prevents the real submission, which would navigate away from the test page.
  const [act, send, openCard] = [vi.fn(), vi.fn((event: SyntheticEvent) => event.preventDefault()), vi.fn()]
  const card = (disabled: boolean) => (
    // biome-ignore lint/a11y: a tap anywhere on a card opens it
    <div onClick={openCard}>
      <form onSubmit={send}>
        <PlainButton type="submit" feel="select" disabled={disabled} onClick={act}>
          Send
        </PlainButton>
      </form>
    </div>
  )
  const { rerender } = await render(card(false))
  const button = page.getByRole('button').element() as HTMLElement
  // In the order vibration, button, form, card. All four counts are compared at once, so a click
  // that still bubbles from the disabled button shows up as a 2 in its place.
  const counts = () => [vibrate, act, send, openCard].map(({ mock }) => mock.calls.length)
  button.focus()
  // `click()` fires no pointer events, so the vibration has to come with the click itself, as it
  // does with the keyboard.
  button.click()
  expect(counts()).toEqual([1, 1, 1, 1])
  expect(vibrate).toHaveBeenCalledBefore(act)
  await rerender(card(true))
  button.click()
  expect(counts()).toEqual([1, 1, 1, 1])
})

test.each([undefined, vi.fn()])('copies with and without a callback, and confirms it', async (onCopy) => {
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  const { container } = await render(<CopyButton text="K7" label="Copy the code" onCopy={onCopy} />)
  // The confirmation is visible only briefly.
  const texts = new Set<string | null>()
  // Collects each text that appears, because polling the page could miss the confirmation between
  // two looks.
  new MutationObserver(() => texts.add(container.textContent)).observe(container, { subtree: true, childList: true, characterData: true })
  await page.getByRole('button', { name: 'Copy the code' }).click()
  // Uses the current locale, so the test doesn't depend on the language it runs in.
  await expect.poll(() => [...texts]).toContain(translate(getLocale(), 'common.copied'))
  expect(write.mock.calls).toEqual([['K7']])
  if (onCopy) expect(onCopy.mock.calls).toEqual([[true]])
  write.mockRestore()
})

test('a class from the caller overrides the button’s own', async () => {
  await render(<Button className="absolute px-3">Save</Button>)
  // Computed styles show which class wins in the stylesheet; the class list alone wouldn't tell.
  expect(getComputedStyle(page.getByRole('button').element())).toMatchObject({ position: 'absolute', paddingLeft: '12px' })
})

test('the light mode shortens existing transitions and adds none', async () => {
  // The mode is switched on at the root element. It is removed at the end, or the tests below
  // would run in it too.
  document.documentElement.dataset.perf = 'lite'
  const { container } = await render(<Button>Save</Button>)
  const [plain, button] = [container, page.getByRole('button').element()].map((element) => getComputedStyle(element).transitionDuration)
  // The container has no transition of its own, so `0s` shows that the mode doesn't give one to
  // every element.
  expect([plain, button]).toEqual(['0s', '0.12s'])
  delete document.documentElement.dataset.perf
})

test('long texts stay within a narrow screen', async () => {
  const label = 'برای همیشه پاک کن'
  // The two buttons in a row get (288 − 12) / 2 = 138 px each, too little for long labels on one
  // line. The slider is at the maximum of its scale, where a wide bubble is most likely to stick
  // out on the right.
  const { container } = await render(
    <div style={{ width: 288 }}>
      <Button block>{`${label}، ${label}، ${label}`}</Button>
      <div className="flex gap-3">
        <Button className="flex-1">{label}</Button>
        <Button className="flex-1">{label}</Button>
      </div>
      <OtpInput value="12" length={6} onChange={() => {}} />
      <Slider label="slider" value={10} scale={linearScale(0, 10)} format={() => `${label}، ${label}`} onChange={() => {}} />
    </div>,
  )
  const { left, right } = container.firstElementChild!.getBoundingClientRect()
  // The layout above has requested the font.
  await document.fonts.ready
  for (const part of container.querySelectorAll('button, span')) {
    const box = part.getBoundingClientRect()
    // Allows for the halo of a slider's thumb, and for fractions of a pixel.
    expect(box.left).toBeGreaterThanOrEqual(left - 5)
    expect(box.right).toBeLessThanOrEqual(right + 5)
  }
  // A label that wraps must make its button taller. If it didn't, the content would be higher than
  // the box.
  for (const button of container.querySelectorAll('button')) expect(button.scrollHeight).toBeLessThanOrEqual(button.clientHeight)
})

/**
 * Holds the code as a form would, and marks it as an error for as long as it equals `WRONG`. Any
 * edit therefore ends the error.
 */
function Code({ onComplete, first }: { onComplete: (code: string) => void; first: string }) {
  const [code, setCode] = useState(first)
  return <OtpInput label="code" value={code} error={code === WRONG} onChange={setCode} onComplete={onComplete} />
}
const WRONG = '99999'

// The first row mixes Persian and Arabic digits with a letter and a hyphen: seven characters, of
// which five count. A complete code inserted after “12” replaces it, whereas pasting “34” appends
// to it. After a rejected code, new digits start afresh.
test.for([
  { first: '', how: 'typed', text: '۱۲a۳٤-٥', value: '12345', completes: 1 },
  { first: '', how: 'pasted', text: 'Your code: ۱۲۳۴۵', value: '12345', completes: 1 },
  { first: '', how: 'pasted', text: '123456', value: '12345', completes: 1 },
  { first: '12', how: 'pasted', text: '34', value: '1234', completes: 0 },
  { first: '', how: 'inserted', text: '123 45', value: '12345', completes: 1 },
  { first: '12', how: 'inserted', text: '12345', value: '12345', completes: 1 },
  { first: '', how: 'composed', text: '۱۲۳', value: '123', completes: 0 },
  { first: WRONG, how: 'typed', text: '12345', value: '12345', completes: 1 },
  { first: WRONG, how: 'pasted', text: '12345', value: '12345', completes: 1 },
  { first: WRONG, how: 'composed', text: '123', value: '123', completes: 0 },
])('"$text" $how after "$first" gives $value', async ({ first, how, text, value, completes }) => {
  const onComplete = vi.fn()
  await render(<Code first={first} onComplete={onComplete} />)
  const field = page.getByRole('textbox', { name: 'code' })
  await field.click()
  const input = field.element() as HTMLInputElement
  // Puts the cursor behind the last digit. A position beyond the end is moved back to it, so 5
  // also works for an empty field.
  input.setSelectionRange(5, 5)
  if (how === 'typed') await userEvent.keyboard(text)
  else if (how === 'inserted') await insertText(text)
  else if (how === 'composed') {
    // Sends the growing word, as “1”, “12”, “123”, and then its final text. The digits must count
    // once, not once per step.
    for (let end = 1; end <= text.length; end++) await composeWord(text.slice(0, end))
    await insertText(text)
  } else {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text', text)
    // A paste event created by a script inserts nothing by itself, so the value can only come from
    // the field's own handler.
    input.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  }
  await expect.element(field).toHaveValue(value)
  // Ignores reports of the rejected code that the field starts with. For the new one, the number
  // of calls must match exactly, so a second report fails as well.
  expect(onComplete.mock.calls.filter(([code]) => code !== WRONG)).toEqual(Array(completes).fill([value]))
})

test.for([
  { dir: 'ltr', key: '{ArrowRight}' },
  { dir: 'rtl', key: '{ArrowLeft}' },
])('arrow keys select the next segment in reading direction: $dir', async ({ dir, key }) => {
  const onChange = vi.fn()
  await render(
    <div dir={dir}>
      <Segmented label="letter" value="b" onChange={onChange} options={['a', 'b', 'c'].map((value) => ({ value, label: value }))} />
    </div>,
  )
  await userEvent.tab()
  // Tab enters the group at the selected segment “b”, not at the first one. From there, the next
  // one is “c” in both directions.
  await expect.element(page.getByRole('tab', { selected: true })).toHaveFocus()
  await userEvent.keyboard(key)
  expect(onChange.mock.calls).toEqual([['c']])
})

// Equal widths would give each segment at most 264 / 3 = 88 px, regardless of its label.
test('each segment is as wide as its label needs, and the pill is under the selected one', async () => {
  const labels = ['Light', 'Dark', 'As the phone']
  await render(
    <div style={{ width: 264 }}>
      <Segmented label="theme" value="As the phone" onChange={() => {}} options={labels.map((value) => ({ value, label: value }))} />
    </div>,
  )
  for (const label of labels) {
    const text = page.getByText(label).element()
    // A text wider than its box would be cut off.
    expect(text.scrollWidth).toBeLessThanOrEqual(text.clientWidth)
  }
  const chosen = page.getByRole('tablist', { name: 'theme' }).getByRole('tab', { selected: true }).element()
  const [pill, tab] = [document.querySelector('.segmented-pill')!, chosen].map((element) => element.getBoundingClientRect())
  // With 0 digits, the edges may differ by less than half a pixel.
  expect(pill!.left).toBeCloseTo(tab!.left, 0)
  expect(pill!.right).toBeCloseTo(tab!.right, 0)
})

test('the pill stays under the selected segment when the text direction changes', async () => {
  const before = getLocale()
  setLocale('en')
  await render(
    <Segmented
      value="fa"
      onChange={() => {}}
      options={[
        { value: 'fa', label: 'فارسی' },
        { value: 'en', label: 'English' },
      ]}
    />,
  )
  const left = (selector: string) => Math.round(document.querySelector(selector)!.getBoundingClientRect().left)
  const chosen = left('[aria-selected=true]')
  setLocale('fa')
  // Reads both positions again at each poll, since the segments and the pill needn't move at the
  // same moment.
  await expect.poll(() => left('.segmented-pill')).toBe(left('[aria-selected=true]'))
  // Proves that the direction really changed. Without a move, the check above would say nothing.
  expect(left('[aria-selected=true]')).not.toBe(chosen)
  setLocale(before)
})
