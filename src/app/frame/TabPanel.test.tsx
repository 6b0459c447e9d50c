import { type ReactNode, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useOverlay } from '#/ui/kit/sheets/useOverlay'
import { handleBack, hasOverlayOnCurrentLayer } from '#/ui/navigation/backStack'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { TabPanel } from './TabPanel'

const Note = () => <input aria-label="Note" />

/** A sheet with a nested question that opens later. */
function AskingSheet() {
  const [isOpen, setOpen] = useState(true)
  const [asks, setAsks] = useState(true)
  return (
    <Sheet title="List" open={isOpen} onClose={() => setOpen(false)}>
      <Note />
      <Sheet title="Sure?" open={asks} onClose={() => setAsks(false)} />
    </Sheet>
  )
}

/** Rendered outside its page. */
function Viewer() {
  const [isOpen, setOpen] = useState(true)
  return isOpen && createPortal(<OpenViewer onClose={() => setOpen(false)} />, document.body)
}
function OpenViewer({ onClose }: { onClose: () => void }) {
  const layer = useRef<HTMLDivElement>(null)
  useOverlay(layer, onClose)
  return (
    <div ref={layer} role="dialog" aria-label="Photos" tabIndex={-1} className="fixed inset-0 z-60">
      <Note />
    </div>
  )
}

const Tabs = ({ front, children }: { front: 'me' | 'play'; children: ReactNode }) => (
  <MemoryRouter>
    <div data-tabs>
      <TabPanel visible={front === 'me'} covered={false}>
        <h1>Me</h1>
        {children}
      </TabPanel>
      <TabPanel visible={front === 'play'} covered={false}>
        <h1>Play</h1>
        <button type="button">Begin</button>
      </TabPanel>
    </div>
  </MemoryRouter>
)
/** Only the topmost dialog is accessible. */
const dialog = (name: string) => page.getByRole('dialog', { name })

test.each([
  { what: 'sheets', piece: <AskingSheet />, names: ['Sure?', 'List'] },
  { what: 'a dialog that is rendered outside of its page', piece: <Viewer />, names: ['Photos'] },
])('$what: what is open on a tab is inert behind another tab, and returns unchanged', async ({ piece, names }) => {
  const { rerender } = await render(<Tabs front="me">{piece}</Tabs>)
  await expect.element(dialog(names[0]!)).toBeVisible()
  const note = document.querySelector('input')!
  note.value = 'Half a word'
  expect(page.getByRole('heading', { name: 'Me' }).query()).toBeNull()

  await rerender(<Tabs front="play">{piece}</Tabs>)
  const begin = page.getByRole('button', { name: 'Begin' })
  await expect.element(begin).toBeVisible()
  await begin.click()
  expect(hasOverlayOnCurrentLayer()).toBe(false)
  expect(document.body.style.overflow).toBe('')
  const shown: string[] = []
  whenFree('newMatch', () => shown.push('Sara'))
  await expect.poll(() => shown).toEqual(['Sara'])

  await rerender(<Tabs front="me">{piece}</Tabs>)
  expect(document.querySelector('input')).toBe(note)
  expect(note.value).toBe('Half a word')
  for (const name of names) {
    await expect.element(dialog(name)).toBeVisible()
    handleBack()
    await expect.element(dialog(name)).not.toBeInTheDocument()
  }
  await expect.element(page.getByRole('heading', { name: 'Me' })).toBeVisible()
})
