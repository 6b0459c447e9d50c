/*
 * Checks the comment form in a browser: how overlong input is cut, which way the text runs, and
 * when Enter sends. A small wrapper holds the draft as a parent would, is rendered before each
 * test, and passes its text to one shared mock when the form asks to send.
 */
import { useState } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { composeWord, endWord, pressEnter } from '#/ui/kit/fields/phoneKeyboard.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { CommentComposer, type Draft } from './CommentComposer'
import { EMPTY_THREAD } from './commentThreads'
import { COMMENT_MAX_CHARS } from './mentions'

claimStandIn()

const noop = () => {}
const onSend = vi.fn()
function Composer() {
  const [draft, setDraft] = useState<Draft>({ text: '', gif: null })
  return (
    <CommentComposer
      draft={draft}
      onChange={setDraft}
      onSend={() => onSend(draft.text)}
      onCancelReply={noop}
      replyingTo={null}
      thread={EMPTY_THREAD}
      field={null}
    />
  )
}
const field = () => page.getByRole('textbox').element() as HTMLTextAreaElement
/** Inserts text as a keyboard or the clipboard does. */
const typeText = (text: string, at: number) => {
  field().focus()
  field().setSelectionRange(at, at)
  document.execCommand('insertText', false, text)
}

beforeEach(async () => {
  setLocale('en')
  await render(<Composer />)
})

test('a text that is too long is cut before an emoji, not within it', async () => {
  // Leaves room for 4 of the emoji's 11 UTF-16 units (four people of 2, three joiners of 1). A
  // plain slice at the limit would end in half a person.
  const short = 'a'.repeat(COMMENT_MAX_CHARS - 4)
  typeText(`${short}👨‍👩‍👧‍👦`, 0)
  await expect.poll(() => field().value).toBe(short)
})

test('typing into a full comment removes nothing from its end', async () => {
  const full = 'a'.repeat(COMMENT_MAX_CHARS - 1)
  typeText(`${full}z`, 0)
  // The field is full, so this letter is one too many. It must be the one dropped, while the z at
  // the end stays.
  typeText('b', 5)
  await expect.poll(() => field().value).toBe(`${full}z`)
  await expect.poll(() => field().selectionStart).toBe(5)
})

test('a Persian reply runs from right to left, although it begins with a username', async () => {
  typeText('@sara سلام', 0)
  await expect.poll(() => getComputedStyle(field()).direction).toBe('rtl')
})

test('the keyboard’s Send key sends the comment, even while the last word is being composed', async () => {
  field().focus()
  await composeWord('سلام')
  await endWord()
  expect(onSend).not.toHaveBeenCalled()
  await pressEnter()
  expect(onSend.mock.calls).toEqual([['سلام']])
  // The wrapper doesn't clear the draft on sending, so the text is still there.
  expect(field().value).toBe('سلام')
})
