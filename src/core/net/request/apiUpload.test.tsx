import { expect, onTestFinished, test, vi } from 'vitest'
import { signInGuest } from '#/core/signIn/signInApi'
import { newId } from '#/lib/newId'
import { MINUTE } from '#/lib/time'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { apiUpload } from './apiClient'
import { InvalidResponseError } from './apiErrors'
import { postWithProgress } from './postWithProgress'

const { script } = claimStandIn()

const form = () => {
  const data = new FormData()
  data.append('file', new Blob([new Uint8Array(200_000)]), 'photo.jpg')
  return data
}
const upload = (signal?: AbortSignal) => apiUpload('/posts', form(), { idempotencyKey: newId(), changes: [], signal })

test('an upload reports its progress and survives an expired token', async () => {
  await signInGuest()
  await script('expire')
  const progress: number[] = []
  const response = await apiUpload('/me/photos', form(), {
    idempotencyKey: 'a',
    changes: [],
    onProgress: (percent) => progress.push(percent),
  })
  expect(response).toHaveProperty('photo')
  expect(progress.at(-1)).toBe(100)
})

test('a page instead of JSON doesn’t count as an upload', async () => {
  await script('trouble', { on: 'POST /posts', status: 200, body: '<html>' })
  await expect(upload()).rejects.toBeInstanceOf(InvalidResponseError)
})

test('refusal, broken connection and abort', async () => {
  await script('trouble', { on: 'POST /posts', status: 413, body: { error: 'too_large' } })
  await expect(upload()).rejects.toMatchObject({ status: 413, code: 'too_large' })
  // The browser itself repeats a request whose connection broke.
  await script('trouble', { on: 'POST /posts', drop: 'before', times: 9 })
  await expect(upload()).rejects.toThrow('network')
  await script('endTroubles')
  await expect(upload(AbortSignal.abort())).rejects.toMatchObject({ name: 'AbortError' })
  const abort = new AbortController()
  await script('hold', { on: 'POST /posts', status: 200, body: {} })
  const cut = upload(abort.signal)
  void script('held', { on: 'POST /posts' }).then(() => abort.abort())
  await expect(cut).rejects.toMatchObject({ name: 'AbortError' })
})

/** The attempts of an upload: how many bytes leave the app, and for how many minutes it waits at least. */
test.each<[string, [sent: number, minutes: number][]]>([
  ['a photo', [[600_000, 3]]],
  [
    'a film on a slow network, which gets more time with each attempt,',
    [
      [12_000_000, 3],
      [12_000_000, 6],
    ],
  ],
  [
    'a film after an attempt without any network',
    [
      [0, 0],
      [12_000_000, 3],
    ],
  ],
])('%s may wait in the phone’s buffer, but not for ever', async (name, attempts) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  let loaded = 0
  const sends = vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(function (this: XMLHttpRequest) {
    this.upload.dispatchEvent(new ProgressEvent('progress', { loaded, total: 12_000_000 }))
  })
  onTestFinished(() => {
    vi.useRealTimers()
    sends.mockRestore()
  })
  for (const [sent, minutes] of attempts) {
    loaded = sent
    const failed = vi.fn()
    void postWithProgress('/posts', new Headers({ 'Idempotency-Key': name }), 'file', {}).catch(failed)
    await vi.advanceTimersByTimeAsync(minutes * MINUTE)
    expect(failed).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(MINUTE)
    expect(failed).toHaveBeenCalledWith(expect.objectContaining({ name: 'TimeoutError' }))
  }
})
