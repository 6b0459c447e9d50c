/*
 * Checks how crash texts lose what is private or differs between builds. The tables feed single
 * strings to the hash, `scrub`, `routeShape` and `normalizeFrame`. The last test joins the steps:
 * `normalizeStack` makes the frames, then `fingerprint` scrubs the message and hashes it with
 * them.
 */
import { expect, test } from 'vitest'
import { fnv1a } from '#/lib/fnv1a'
import { routeShape, scrub } from './scrub'
import { fingerprint, normalizeFrame, normalizeStack } from './stack'

// All three hashes have the top bit set, so a signed 32-bit result would be negative and fail.
test.each([
  ['', 0x811c9dc5],
  ['a', 0xe40c292c],
  ['foobar', 0xbf9cf968],
])('the published FNV-1a value of "%s"', (text, hash) => expect(fnv1a(text)).toBe(hash))

const JWT = ['eyJhbGciOiJIUzI1NiJ9', 'eyJzdWIiOiIxMjM0NTY3ODkwIn0', 'dozjgNryP4J3jVmNHl0w5N'].join('.')
// Some rows fix what must survive: `code 404` stays while a quoted `code` field is hidden, and
// `verify` stays where another last segment becomes a token.
test.each([
  [`token ${JWT} refused`, 'token ‹token› refused'],
  ['Authorization: bearer abc.def-ghi+jkl/=', 'Authorization: ‹token›'],
  ['no sara.k+x@mail.example.ir here', 'no ‹email› here'],
  ['call 09121234567 or +989121234567', 'call ‹phone› or ‹phone›'],
  ['ring 0912 123 45 67, +98 (912) 123-4567, ۰۹۱۲ ۱۲۳ ۴۵۶۷ or ٠٩١٢١٢٣٤٥٦٧', 'ring ‹phone›, ‹phone›, ‹phone› or ‹phone›'],
  ['mine is 912 123 4567', 'mine is ‹phone›'],
  ['card ۶۰۳۷۹۹۱۲', 'card ‹num›'],
  ['{"token":"a b","new_password": "x,y","n":5}', '{"token":‹secret›,"new_password": ‹secret›,"n":5}'],
  ['sent {\\"code\\":\\"12345\\"} and secret=xyz; code 404', 'sent {\\"code\\":‹secret›} and secret=‹secret›; code 404'],
  ['{"password":"a\\"b c","recovery_codes":["ABCDE-12345","FGHIJ-67890"],"n":5}', '{"password":‹secret›,"recovery_codes":‹secret›,"n":5}'],
  [`${'no '.repeat(60)}${'x'.repeat(1e6)}`, 'no '.repeat(60)],
  ['id 3f2b8a1c-9d4e-4f6a-8b7c-1a2b3c4d5e6f', 'id ‹id›'],
  ['GET /search?q=secret 500', 'GET /search?‹query› 500'],
  ['GET /auth/link/s3cr3tTok 404', 'GET /auth/link/‹token› 404'],
  ['no screen for kivora://l/s3cr3tTok', 'no screen for kivora://l/‹token›'],
  ['POST /auth/link/verify 422', 'POST /auth/link/verify 422'],
])('%s is scrubbed', (text, clean) => expect(scrub(text)).toBe(clean))

test.each([
  ['/u/123', '/u/:id'],
  ['/post/3f2b8a1c-9d4e-4f6a-8b7c-1a2b3c4d5e6f', '/post/:id'],
  ['/user/u42', '/user/:id'],
  ['/auth/link/abc', '/auth/link/:id'],
  ['/l/abc', '/l/:id'],
  ['/me', '/me'],
  ['', '/'],
])('the shape of %s is %s', (path, shape) => expect(routeShape(path)).toBe(shape))

// Only one prefix is removed, so `async Object.run` keeps `Object.`. In the first row the position
// goes together with the query, in the second by itself.
test.each([
  ['    at async Object.run (https://a.example/assets/chunk-a1b2c3d4e5.js?v=1:10:22)', 'Object.run (chunk.js)'],
  ['run@https://a.example/assets/chunk-a1b2c3d4e5.js:10:22', 'run (chunk.js)'],
  ['    at https://a.example/main.js:1:2', '? (main.js)'],
  ['TypeError: x is not a function', null],
  ['something else', null],
])('the frame of "%s"', (line, frame) => expect(normalizeFrame(line)).toBe(frame))

test('a fingerprint doesn’t depend on the build or on spaces, and tells a failed start from a running app', () => {
  const stack = (hash: string) => normalizeStack(`Error: x\n at run (https://a.example/main-${hash}.js:1:2)`)
  const print = fingerprint('error', 'Error', 'no  user 1234567', stack('a1b2c3d4'))
  expect(print).toMatch(/^[0-9a-f]{8}$/)
  // The same print, because `error` and `unhandled` both count as `run`, the number and the spaces
  // are evened out, and both stacks become `run (main.js)`.
  expect(fingerprint('unhandled', 'Error', ' no user 7654321', stack('ffffffff'))).toBe(print)
  expect(fingerprint('boot', 'Error', 'no user 1234567', stack('a1b2c3d4'))).not.toBe(print)
})
