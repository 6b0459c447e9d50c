import { expect, test } from 'vitest'
import { ApiError } from '#/core/net/request/apiErrors'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { fetchPublishRequests, publishError, sendPublishRequest, toPublishWish } from './publishRequests'

/**
 * Valid as it stands, so each case below changes just the field it is about. The outer spaces also
 * show that `title` and `about` are trimmed.
 */
const typed = { title: ' Rook ', maker: 'Two Sisters', kind: 'board', url: '', about: 'A quiet game about towers ' } as const

test.each([
  ['an address of only spaces counts as none', { url: '  ' }, { url: null, title: 'Rook', about: 'A quiet game about towers' }, false],
  ['a safe address is accepted', { url: ' https://rook.example/play ' }, { url: 'https://rook.example/play' }, false],
  ['an address without its scheme is completed', { url: 'rook.example' }, { url: 'https://rook.example' }, false],
  ['an unsafe address is refused', { url: 'http://rook.example' }, null, true],
  ['a host without a dot is refused', { url: 'https://localhost' }, null, true],
  ['19 letters', { about: ` ${'a'.repeat(19)} ` }, null, false],
  ['20 letters', { about: 'a'.repeat(20) }, { about: 'a'.repeat(20) }, false],
  ['a title of one letter is refused', { title: ' R ' }, null, false],
])('%s', (_, change, wish, isLinkWrong) => {
  const read = toPublishWish({ ...typed, ...change })
  expect(read.isLinkWrong).toBe(isLinkWrong)
  // `toMatchObject` compares just the fields a case names. A null wish means the input must give
  // no request at all: 19 letters between two spaces are 21 characters, but trimming leaves 19,
  // below the minimum of 20.
  if (wish) expect(read.wish).toMatchObject(wish)
  else expect(read.wish).toBeNull()
})

const server = standInForTests()

test('two requests can wait for their review, and the newest comes first', async () => {
  await server.signIn()
  const { wish } = toPublishWish(typed)
  await sendPublishRequest(wish!)
  await sendPublishRequest({ ...wish!, title: 'Bishop' })
  expect(await fetchPublishRequests()).toMatchObject([{ title: 'Bishop', state: 'pending' }, { title: 'Rook' }])
  // Two requests are pending by now, so this third one must fail. The `catch` turns the rejection
  // into a value; if the call succeeded, the `ApiError` check would fail.
  const refused = await sendPublishRequest({ ...wish!, title: 'Knight' }).catch((error: ApiError) => error)
  expect(refused).toBeInstanceOf(ApiError)
  expect(publishError(refused)).toBe('games.publish.limit')
  // Changes the wish after `toPublishWish`, so the short text reaches the server. `publishError`
  // tests for the limit first, so this result shows that the refusal didn't carry the limit's
  // code, although two requests are still pending.
  const wrong = await sendPublishRequest({ ...wish!, about: 'Chess' }).catch((error: ApiError) => error)
  expect(publishError(wrong)).toBe('games.publish.invalid')
  expect(publishError(new ApiError(500, null))).toBe('failure.server')
})
