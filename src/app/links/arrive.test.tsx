/*
 * Mounts small pages in a browser and checks which element has the focus once a page has come to
 * the front, its content has changed or a match has opened on it. The focus moves only after a
 * paint and a lazy import, so most checks poll for the text of the focused element.
 */
import { type MouseEvent, type ReactNode, useRef } from 'react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useArrival } from './arrive'

function Page({ isInFront, children }: { isInFront: boolean; children?: ReactNode }) {
  const page = useRef<HTMLDivElement>(null)
  useArrival(page, isInFront)
  return (
    <div ref={page} data-page>
      {children}
    </div>
  )
}

/** Brings a page with placeholders to the front. Returns a function that replaces its content. */
async function open(placeholders: ReactNode) {
  // The page on which the app starts doesn't take the focus, so this one is first hidden behind another.
  const { rerender } = await render(<Page isInFront />, { wrapper: MemoryRouter })
  // The first render has stored the entry's key, so the next arrival no longer counts as the
  // start, after which content isn't followed.
  await rerender(<Page isInFront={false} />)
  // The page stays in front in later calls, so the effect doesn't run again and only the mutation
  // observer can move the focus.
  const show = (content: ReactNode) => rerender(<Page isInFront>{content}</Page>)
  await show(placeholders)
  return show
}
const getFocusedText = () => document.activeElement!.textContent

const back = (
  <button key="back" type="button">
    Back
  </button>
)
const heading = [
  <h1 key="hidden" hidden>
    Not shown
  </h1>,
  <h1 key="name">Sara</h1>,
]

// In the second case the key `back` keeps the button connected, so the new heading alone must
// trigger the move. In the third, different keys make React replace the heading instead of
// changing its text.
test.each([
  { what: 'replaces the focused element', placeholders: <p>{back}</p>, first: 'Back', content: heading },
  { what: 'appears next to the focused element', placeholders: [back], first: 'Back', content: [back, ...heading] },
  { what: 'replaces the heading', placeholders: <h1 key="wait">Loading</h1>, first: 'Loading', content: heading },
])('content that $what moves the focus to its heading', async ({ placeholders, first, content }) => {
  const show = await open(placeholders)
  await expect.poll(getFocusedText).toBe(first)
  await show(content)
  await expect.poll(getFocusedText).toBe('Sara')
})

test('content that arrives doesn’t take the focus from a field that the user has chosen', async () => {
  const search = <input key="search" aria-label="Search" />
  const show = await open([back, search])
  await expect.poll(getFocusedText).toBe('Back')
  const field = document.querySelector('input')!
  // The focus is now neither on the remembered element nor on the body, so the observer
  // disconnects at the next change.
  field.focus()
  await show([back, search, ...heading])
  expect(document.activeElement).toBe(field)
})

/** The button is gone while the user waits for the opponent, so nothing has the focus when the match opens. */
function Lobby() {
  const navigate = useNavigate()
  const open = (event: MouseEvent<HTMLElement>) => {
    event.currentTarget.blur()
    // The effect depends on `match`, which goes from null to 7, so it runs again although the page
    // never left the front.
    void navigate('?match=7', { replace: true })
  }
  return (
    <Page isInFront>
      <h1>Chess</h1>
      <button type="button" onClick={open}>
        Play again
      </button>
    </Page>
  )
}

test('a match that opens on the current page moves the focus to its heading', async () => {
  const { getByRole } = await render(<Lobby />, { wrapper: MemoryRouter })
  await getByRole('button').click()
  await expect.poll(getFocusedText).toBe('Chess')
})
