import { useRef, useState } from 'react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useEmojiPanel } from './emojiPanel'

// The native shell must exist before the app's modules load.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../../dev/shell/installShell')
  const { phonePlugins } = await import('../../../dev/shell/plugins')
  return installShell(phonePlugins())
})

function Field() {
  const [value, setValue] = useState('')
  const box = useRef<HTMLTextAreaElement>(null)
  useEmojiPanel({ box, value, onChange: setValue, onSticker: null })
  return <textarea ref={box} value={value} onChange={(event) => setValue(event.target.value)} />
}

test('the emoji panel edits the text at the caret, and typing continues there', async () => {
  await render(<Field />, { wrapper: MemoryRouter })
  const field = page.getByRole('textbox')
  await vi.waitFor(() => expect(shell.listening('EmojiPanel', 'backspace')).toBe(1))
  const insert = (text: string) => shell.emit('EmojiPanel', 'emoji', { text })
  const pressBackspace = () => shell.emit('EmojiPanel', 'backspace')

  insert('👨‍👩‍👧')
  pressBackspace()
  pressBackspace()
  await userEvent.type(field, 'salam')
  await expect.element(field).toHaveValue('salam')

  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}')
  insert('🇮🇷')
  insert('🎉')
  await userEvent.keyboard('!')
  await expect.element(field).toHaveValue('sal🇮🇷🎉!am')
})
