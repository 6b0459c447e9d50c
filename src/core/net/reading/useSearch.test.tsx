import { expect, test } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { useSearch } from './useSearch'

/** A search field whose requests are answered by the test. */
async function mount() {
  const requests: { query: string; signal: AbortSignal; done: (found: string) => void; fail: (error: Error) => void }[] = []
  const hook = await renderHook(
    ({ query }: { query: string | null } = { query: null }) =>
      useSearch(query, (signal) => new Promise<string>((done, fail) => requests.push({ query: query!, signal, done, fail }))),
    { initialProps: { query: null as string | null } },
  )
  return {
    requests,
    shown: () => [hook.result.current.state, hook.result.current.found],
    type: (query: string | null) => hook.rerender({ query }),
    /** The request that follows when the user pauses. */
    pause: async (count: number) => {
      await expect.poll(() => requests.length).toBe(count)
      return requests.at(-1)!
    },
  }
}

test('only the text before a pause is searched for, and earlier results stay until its response', async () => {
  const { type, pause, shown, requests } = await mount()
  expect(shown()).toEqual(['known', null])
  await type('a')
  await type('ab')
  const first = await pause(1)
  expect([first.query, shown()]).toEqual(['ab', ['waiting', null]])
  first.done('Abbas')
  await expect.poll(shown).toEqual(['known', 'Abbas'])
  await type('abc')
  const outdated = await pause(2)
  await type('abcd')
  expect([outdated.signal.aborted, shown()]).toEqual([true, ['waiting', 'Abbas']])
  const last = await pause(3)
  last.done('nobody')
  outdated.done('too late')
  await expect.poll(shown).toEqual(['known', 'nobody'])
  await type(null)
  await type('x')
  expect([shown(), requests.length]).toEqual([['waiting', null], 3])
})

test('a failed search is repeated when the network returns', async () => {
  const { type, pause, shown } = await mount()
  await type('ab')
  const first = await pause(1)
  first.fail(new Error('no answer'))
  await expect.poll(shown).toEqual(['lost', null])
  dispatchEvent(new Event('online'))
  const again = await pause(2)
  again.done('Abbas')
  await expect.poll(shown).toEqual(['known', 'Abbas'])
})
