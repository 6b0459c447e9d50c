import { sendTyping } from '#/messages/store/chatApi'
import type { ThreadView } from './threadView'

const BEAT_MS = 4000

/** Tells the other user that this user is typing or recording. Returns a function that stops this. */
export function reportTyping(id: number, view: ThreadView): () => void {
  let lastSent: { kind: 'text' | 'voice'; at: number } | null = null
  let timer: ReturnType<typeof setInterval> | undefined

  const sendState = () => {
    const { isRecording, text } = view.getState()
    const kind = isRecording ? 'voice' : text.trim() ? 'text' : null
    if (!kind) {
      if (lastSent) void sendTyping(id, false)
      lastSent = null
    } else if (lastSent?.kind !== kind || performance.now() - lastSent.at >= BEAT_MS) {
      lastSent = { kind, at: performance.now() }
      void sendTyping(id, true, kind)
    }
  }
  const end = view.subscribe(({ text, isRecording }, before) => {
    if (text === before.text && isRecording === before.isRecording) return
    clearInterval(timer)
    // A recording causes no further state changes, so a timer repeats the signal.
    if (isRecording) timer = setInterval(() => void sendTyping(id, true, 'voice'), BEAT_MS)
    sendState()
  })
  return () => {
    clearInterval(timer)
    end()
  }
}
