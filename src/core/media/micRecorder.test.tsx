import { afterEach, expect, test, vi } from 'vitest'
import { createMicRecorder, MIN_TAKE_MS, type MicPhase } from './micRecorder'

const isHidden = vi.spyOn(document, 'hidden', 'get')
function setVisible(shown: boolean): void {
  isHidden.mockReturnValue(!shown)
  document.dispatchEvent(new Event('visibilitychange'))
}
afterEach(() => setVisible(true))

/** Connects a silent microphone. */
function plugIn(): MediaStreamTrack {
  const { stream } = new AudioContext().createMediaStreamDestination()
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream)
  return stream.getTracks()[0]!
}

test('when the app goes to the background, the microphone closes, and the recording is kept for the preview', async () => {
  const track = plugIn()
  const onDone = vi.fn()
  let lasted = 0
  const phases: MicPhase[] = []
  const options = {
    onDone,
    onFrame: (_: number, elapsed: number) => {
      lasted = elapsed
    },
  }
  const recorder = createMicRecorder(
    () => options,
    (phase) => phases.push(phase),
  )
  void recorder.start()
  recorder.lock()
  await expect.poll(() => lasted).toBeGreaterThan(MIN_TAKE_MS)
  setVisible(false)
  expect(track.readyState).toBe('ended')
  await vi.waitFor(() => expect(onDone).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ blob: expect.any(Blob) }), 'keep'))
  expect(phases).toEqual(['asking', 'locked', 'idle'])
})

test('a microphone that opens only after the user has left the app records nothing', async () => {
  const track = plugIn()
  const phases: MicPhase[] = []
  const recorder = createMicRecorder(
    () => ({ onDone: vi.fn(), onFrame: vi.fn() }),
    (phase) => phases.push(phase),
  )
  setVisible(false)
  await recorder.start()
  expect([track.readyState, phases]).toEqual(['ended', ['asking', 'idle']])
})
