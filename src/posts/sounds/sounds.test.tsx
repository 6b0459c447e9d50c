import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { LOOPS, loopSeconds } from './loops'
import { encodeWav, loopSeamless, RATE, scaleFrequency } from './renderLoop'
import { SoundRecordSheet } from './SoundRecordSheet'
import { SoundWave } from './SoundWave'
import { soundPlayer } from './soundPlayer'
import { useSoundsStore } from './soundsStore'
import { peaksFromSamples, waveformPeaks } from './waveform'

setLocale('en')

test('a scale continues in both directions', () => {
  const scale = LOOPS[0]!.recipe.scale
  expect(scaleFrequency(200, scale, 7)).toBe(400)
  expect(scaleFrequency(200, scale, -1)).toBeCloseTo(scaleFrequency(200, scale, 6) / 2)
})

test('the sound after the end of a loop is mixed into its beginning', () => {
  const loop = loopSeamless(Float32Array.from([0, 0, 0, 1]), 3)
  expect([...loop].map((sample) => Math.round(sample * 10))).toEqual([9, 0, 0])
})

test('samples are encoded with their full amplitude', async () => {
  const view = new DataView(await encodeWav(Float32Array.from([-1, 1, -7])).arrayBuffer())
  expect([view.byteLength, ...[44, 46, 48].map((at) => view.getInt16(at, true))]).toEqual([50, -32_768, 32_767, -32_768])
})

test('silence has a waveform too', () => expect(peaksFromSamples(new Float32Array(10), 4)).toEqual([0.06, 0.06, 0.06, 0.06]))

test('a loop that failed to render is rendered at the next attempt', async () => {
  const { ensure } = useSoundsStore.getState()
  const broken = vi.spyOn(OfflineAudioContext.prototype, 'startRendering').mockRejectedValueOnce(new Error('no memory'))
  await expect(ensure('kv:daf')).rejects.toThrow('no memory')
  broken.mockRestore()
  await ensure('kv:daf')
  const { src, duration } = useSoundsStore.getState().byId['kv:daf']!
  expect(duration).toBeCloseTo(loopSeconds(LOOPS[3]!.recipe), 3)
  const peaks = (await waveformPeaks(src))!
  expect([peaks.length, Math.max(...peaks)]).toEqual([48, 1])
  const audio = new Audio(src)
  await new Promise((resolve) => audio.addEventListener('loadedmetadata', resolve))
  expect(Math.round(audio.duration * RATE)).toBe(Math.floor(duration * RATE + 0.5))
})

function Waves() {
  const byId = useSoundsStore((sounds) => sounds.byId)
  return LOOPS.map(({ id }) => <SoundWave key={id} sound={byId[id]!} playing={false} />)
}

test('each built-in loop shows its own waveform before it is played', async () => {
  const { container } = await render(<Waves />)
  const waves = () => [...container.children].map((wave) => wave.querySelector('.wave-bars')!.innerHTML)
  await expect.poll(() => new Set(waves()).size).toBe(LOOPS.length)
})

test('recording stops the playing sound', async () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
  soundPlayer.play({ id: 'a', src: URL.createObjectURL(encodeWav(new Float32Array(RATE))), start: 0, end: 1 })
  await render(
    <MemoryRouter>
      <SoundRecordSheet open onClose={() => {}} onSaved={() => {}} />
    </MemoryRouter>,
  )
  expect(soundPlayer.current).toBe('a')
  await page.getByRole('button', { name: 'Record' }).click()
  expect(soundPlayer.current).toBeNull()
  play.mockRestore()
})

test('a sound that is still being rendered when the user leaves the screen doesn’t play', async () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
  const sound = { id: 'a', src: URL.createObjectURL(encodeWav(new Float32Array(RATE))), start: 0, end: 1 }
  const late = soundPlayer.playWhenRendered(Promise.resolve(sound))
  soundPlayer.stop()
  await late
  expect(play).not.toHaveBeenCalled()
  await soundPlayer.playWhenRendered(Promise.resolve(sound))
  expect([play.mock.calls.length, soundPlayer.current]).toEqual([1, 'a'])
  soundPlayer.stop()
  play.mockRestore()
})
