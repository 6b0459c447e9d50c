/*
 * Shares links and pictures and saves pictures, through the `ImageShare` plugin or the browser.
 * Links try the web API first, then the plugin, then the clipboard, while pictures go to the
 * plugin whenever there is one. Pictures reach the plugin as base64 text. The plugin is looked up
 * again on each call, and errors of sharing or saving become results instead of exceptions.
 */
import { copyText } from './clipboard'
import { isNative, nativePlugin } from './nativeShell'

interface ImageSharePlugin {
  share: (image: { data: string; name: string; text?: string; target?: string }) => Promise<{ via?: string }>
  shareText: (message: { title?: string; text: string }) => Promise<unknown>
  save: (image: { data: string; name: string }) => Promise<{ saved?: boolean }>
}

const imageShare = () => nativePlugin<ImageSharePlugin>('ImageShare')

const isCancel = (error: unknown) => (error as { name?: unknown } | null)?.name === 'AbortError'

/** `copied`: sharing isn't supported, so the link was copied. */
type ShareOutcome = 'shared' | 'cancelled' | 'copied' | 'failed'

export async function shareLink({ title, text, url }: { title?: string; text?: string; url: string }): Promise<ShareOutcome> {
  if (typeof navigator === 'undefined') return 'failed'
  if (typeof navigator.share === 'function') {
    try {
      await navigator.share({ title, text, url })
      return 'shared'
    } catch (error) {
      // Only a cancellation ends the attempt. After any other error the plugin is tried, then the
      // clipboard. Without this line, closing the sheet would open a second one or copy the link.
      if (isCancel(error)) return 'cancelled'
    }
  }
  const plugin = imageShare()
  if (plugin) {
    try {
      await plugin.shareText({ title, text: text ? `${text}\n${url}` : url })
      return 'shared'
    } catch {
      // the clipboard remains
    }
  }
  // Copies the bare link, without title or text.
  return (await copyText(url)) ? 'copied' : 'failed'
}

/**
 * Answers for the plugin alone. When this is false, `shareImage` may still succeed through the web
 * API.
 */
export async function canShareImage(): Promise<boolean> {
  return imageShare() !== null
}

function toBase64(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    // The plugin takes the data without the prefix: `data:image/png;base64,AAAA` is split at its
    // comma and leaves `AAAA`. A result with no comma becomes an empty string.
    reader.onload = () => resolve(String(reader.result).split(',', 2)[1] ?? '')
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })
}

interface SharedImage {
  blob: Blob
  name: string
  text?: string
  /** The app that should receive the picture directly, such as `instagram`. */
  target?: string
}

/** `unsupported`: pictures can't be shared here. The caller may share a link instead. */
interface ImageShareOutcome {
  result: 'shared' | 'cancelled' | 'failed' | 'unsupported'
  /** Whether the requested app received the picture directly. */
  targeted: boolean
}

export async function shareImage({ blob, name, text, target }: SharedImage): Promise<ImageShareOutcome> {
  const plugin = imageShare()
  try {
    if (plugin) {
      const { via } = await plugin.share({ data: await toBase64(blob), name, text, target })
      return { result: 'shared', targeted: via === 'app' }
    }
    // A blob without a type is handed over as a JPEG, because the browser judges by the file's
    // type whether it can share it.
    const files = [new File([blob], name, { type: blob.type || 'image/jpeg' })]
    if (!navigator.canShare?.({ files })) return { result: 'unsupported', targeted: false }
    await navigator.share({ files, text })
    return { result: 'shared', targeted: false }
  } catch (error) {
    // `AbortError` is the web API's sign of a cancellation, so with the plugin every error counts
    // as `failed`, including one from reading the blob.
    return { result: !plugin && isCancel(error) ? 'cancelled' : 'failed', targeted: false }
  }
}

function downloadFile(blob: Blob, name: string): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(blob)
  link.download = name
  link.click()
  // The browser reads the picture after the click has returned.
  setTimeout(() => URL.revokeObjectURL(link.href), 4000)
}

/** Saves a picture to the user's photos or downloads. */
export async function saveImage(blob: Blob, name: string): Promise<boolean> {
  try {
    const plugin = imageShare()
    // Anything but an explicit `true` counts as not saved, also a missing `saved`.
    if (plugin) return (await plugin.save({ data: await toBase64(blob), name })).saved === true
    if (isNative) return false
    downloadFile(blob, name)
    // Means that the download was started, not that the file has been written.
    return true
  } catch {
    return false
  }
}
