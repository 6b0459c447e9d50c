/*
 * Checks which way of sharing is tried next and which result the caller receives when one fails or
 * is cancelled. Each test sets up a simulated phone or browser first and only then imports
 * `./share`, whose functions run against those surroundings.
 */
import { expect, test, vi } from 'vitest'
import { startInBrowser, startOnPhone } from '../../../dev/shell/surroundings'

const link = { title: 'Sara', text: 'Come and play', url: 'https://kivora.app/r/1' }
const image = { blob: new Blob(['picture']), name: 'card.png' }
/**
 * Stands for a user who closes the share sheet. `share.ts` recognises this by the error's name
 * alone, so the message can stay empty.
 */
const abort = async () => {
  throw Object.assign(new Error(), { name: 'AbortError' })
}
const fail = async () => {
  throw new Error('no share sheet')
}

test('a link is shared by the web API, else by the phone, else copied', async () => {
  const writeText = vi.fn(async () => {})
  const clipboard = { writeText }
  const shell = startOnPhone({}, { clipboard, share: fail })
  const { shareLink } = await import('./share')
  expect(await shareLink(link)).toBe('shared')
  expect(await shareLink({ url: link.url })).toBe('shared')
  // The plugin's message has no field for a URL, so the link goes on a line of its own below the
  // text, or is the whole text.
  expect(shell.calls.map(({ options }) => options)).toEqual([
    { title: 'Sara', text: 'Come and play\nhttps://kivora.app/r/1' },
    { title: undefined, text: link.url },
  ])
  shell.remove('ImageShare')
  expect(await shareLink(link)).toBe('copied')
  expect(writeText).toHaveBeenCalledExactlyOnceWith(link.url)
  writeText.mockImplementation(fail)
  expect(await shareLink(link)).toBe('failed')
})

test('cancelling the share sheet copies nothing', async () => {
  const writeText = vi.fn()
  startInBrowser({ share: abort, clipboard: { writeText } })
  const { shareLink } = await import('./share')
  expect(await shareLink(link)).toBe('cancelled')
  expect(writeText).not.toHaveBeenCalled()
})

test('a browser shares a picture only if it supports files', async () => {
  const share = vi.fn(abort)
  startInBrowser({ canShare: () => true, share })
  const { shareImage } = await import('./share')
  expect(await shareImage(image)).toEqual({ result: 'cancelled', targeted: false })
  startInBrowser({ share })
  // `share` exists here but `canShare` doesn't, so the result is `unsupported` before `share`
  // could be called.
  expect(await (await import('./share')).shareImage(image)).toEqual({ result: 'unsupported', targeted: false })
})
