import { sendTyping } from '#/messages/store/chatApi'
import type { ThreadView } from './threadView'

const BEAT_MS = 4000

/** Tells the other user that this user is typing or recording. Returns a function that stops this. */
export function tellTyping(id: number, view: ThreadView): () => void {
  let told: { kind: 'text' | 'voice'; at: number } | null = null
  let timer: ReturnType<typeof setInterval> | undefined

  const tell = () => {
    const { isRecording, text } = view.getState()
    const kind = isRecording ? 'voice' : text.trim() ? 'text' : null
    if (!kind) {
      if (told) void sendTyping(id, false)
      told = null
    } else if (told?.kind !== kind || performance.now() - told.at >= BEAT_MS) {
      told = { kind, at: performance.now() }
      void sendTyping(id, true, kind)
    }
  }
  const end = view.subscribe(({ text, isRecording }, before) => {
    if (text === before.text && isRecording === before.isRecording) return
    clearInterval(timer)
    // A recording causes no further state changes, so a timer repeats the signal.
    if (isRecording) timer = setInterval(tell, BEAT_MS)
    tell()
  })
  return () => {
    clearInterval(timer)
    end()
  }
}
