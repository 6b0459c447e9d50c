import { expect, test, vi } from 'vitest'
import { storeTokens } from '#/core/session/tokens'
import { dedupe } from './dedupe'

test('concurrent callers share a response, except after a change of user and for callers that know of a change', async () => {
  const answers: (() => void)[] = []
  const read = dedupe((of: string) => new Promise<string>((resolve) => answers.push(() => resolve(`${of}${answers.length}`))))
  const [first, same, other] = [read('a'), read('a'), read('b')]
  const afresh = read.runAgain('a')
  await storeTokens({ token: 'next' })
  const next = read('a')
  expect(answers).toHaveLength(3)
  for (const answer of answers) answer()
  expect(first).toBe(same)
  expect(await Promise.all([first, other, next])).toEqual(['a3', 'b3', 'a3'])
  await Promise.resolve()
  answers.at(-1)!()
  expect(await afresh).toContain('a')
})

test('a caller whose user leaves while they wait for the pending read doesn’t start another one for the next user', async () => {
  let answer = (_: string) => {}
  const request = vi.fn(() => new Promise<string>((resolve) => (answer = resolve)))
  const read = dedupe(request)
  void read()
  const again = read.runAgain()
  await storeTokens({ token: 'next' })
  answer('old')
  expect(await again).toBe('old')
  expect(request).toHaveBeenCalledTimes(1)
})
