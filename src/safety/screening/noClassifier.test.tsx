import { expect, test, vi } from 'vitest'
import { drawnPhoto } from '#/core/media/drawn.testing'
import { screenPhoto, warmScreening } from './screenMedia'
import { isScreeningImpossible, screeningSkipReason, screeningTrouble } from './skipReason'

const RealWorker = Worker
let started = 0

/** From now on, the classifier's worker runs this script first. */
function spoilWorkers(script: string): void {
  class SpoiltWorker extends RealWorker {
    constructor(url: URL) {
      started++
      const first = `data:text/javascript,${encodeURIComponent(script)}`
      const code = `import ${JSON.stringify(first)}; import ${JSON.stringify(String(url))}`
      super(URL.createObjectURL(new Blob([code], { type: 'text/javascript' })), { type: 'module' })
    }
  }
  vi.stubGlobal('Worker', SpoiltWorker)
}

// Without real timeouts, a busy machine has enough time to report the error.
vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })

test('a model that fails to load is tried again, but not on a phone without WebGL', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const photo = drawnPhoto(100, 100)
  const unknown = { level: 'unknown', score: 0 }

  spoilWorkers(`self.fetch = () => Promise.reject(new TypeError('no such file'))`)
  expect(await screenPhoto(photo)).toEqual(unknown)
  expect([screeningSkipReason(), started]).toEqual(['load-failed', 1])
  // It gives up after three attempts, until the user asks for another one.
  for (let k = 0; k < 4; k++) await screenPhoto(photo)
  expect(started).toBe(3)
  warmScreening()
  expect(await screenPhoto(photo)).toEqual(unknown)
  expect([isScreeningImpossible(), started]).toEqual([false, 4])

  // The model has loaded, but the GPU fails. Loading it again would be no use.
  spoilWorkers(`const { fetch } = self
    self.fetch = (path, options) => fetch(new URL(path, '${location.origin}'), options)
    WebGL2RenderingContext.prototype.drawElements = () => { throw new Error('the GPU is gone') }`)
  warmScreening()
  expect(await screenPhoto(photo)).toEqual(unknown)
  expect([screeningTrouble(), started]).toEqual(['unchecked', 5])

  spoilWorkers(`const { getContext } = OffscreenCanvas.prototype
    OffscreenCanvas.prototype.getContext = function (kind, ...rest) { return /webgl/.test(kind) ? null : getContext.call(this, kind, ...rest) }`)
  expect(await screenPhoto(photo)).toEqual(unknown)
  expect(await screenPhoto(photo)).toEqual(unknown)
  expect([screeningSkipReason(), isScreeningImpossible(), started]).toEqual(['no-webgl', true, 6])
  expect(warn.mock.calls.filter(([text]) => String(text).startsWith('[nsfw]'))).toHaveLength(2)
})
