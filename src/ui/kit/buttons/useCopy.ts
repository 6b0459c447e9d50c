import { copyText } from '#/core/device/clipboard'
import { haptic } from '#/core/device/haptics'
import { useBriefly } from '../useBriefly'

/** Copies a text, and remembers it for a moment. `copy` resolves to true if the text is in the clipboard. */
export function useCopy(): [copied: string | null, copy: (text: string) => Promise<boolean>] {
  const [copied, say] = useBriefly<string>()
  async function copy(text: string): Promise<boolean> {
    const done = text !== '' && (await copyText(text))
    haptic(done ? 'success' : 'warning')
    if (done) say(text)
    return done
  }
  return [copied, copy]
}
