import { resizePhoto } from '#/core/media/resizePhoto'
import { type PhotoSource, shellPhoto } from '#/core/media/shellPhoto'
import type { ChatPhoto } from '#/messages/records'

const WIDTH = 1280
const QUALITY = 78

/** Opens the browser's file picker. */
function chooseFile(source: PhotoSource): Promise<{ file: File } | { file: null; why: 'cancelled' }> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*' })
  if (source === 'camera') input.capture = 'environment'
  return new Promise((resolve) => {
    const cancel = () => resolve({ file: null, why: 'cancelled' })
    input.onchange = () => (input.files?.[0] ? resolve({ file: input.files[0] }) : cancel())
    input.oncancel = cancel
    input.click()
  })
}

/** Falls back to a default size, so that the picture always has a place. */
async function measurePhoto(src: string): Promise<ChatPhoto> {
  const image = Object.assign(new Image(), { src })
  await image.decode().catch(() => {})
  return image.naturalWidth && image.naturalHeight ? { src, w: image.naturalWidth, h: image.naturalHeight } : { src, w: 1280, h: 960 }
}

/** Also removes the place where the photo was taken, which the shell's file still contains. */
export const toChatPhoto = async (file: Blob): Promise<ChatPhoto> => measurePhoto(await resizePhoto(file))

type PickOutcome = { photo: ChatPhoto } | { photo: null; why: 'cancelled' | 'denied' | 'failed' }

/** Gets one picture for a conversation from the camera or the gallery. `onChosen` runs as soon as the user has chosen one, before it has been resized. */
export async function pickPhoto(source: PhotoSource, threadId: number, onChosen = () => {}): Promise<PickOutcome> {
  const choice = await (shellPhoto(source, { place: `/messages/${threadId}`, width: WIDTH, quality: QUALITY }) ?? chooseFile(source))
  if (!choice.file) return { photo: null, why: choice.why }
  onChosen()
  try {
    return { photo: await toChatPhoto(choice.file) }
  } catch {
    return { photo: null, why: 'failed' }
  }
}
