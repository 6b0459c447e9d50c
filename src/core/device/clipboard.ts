import { isNative, nativePlugin } from './nativeShell'

interface ClipboardPlugin {
  read: () => Promise<{ text?: string }>
}

const clipboardPlugin = () => nativePlugin<ClipboardPlugin>('ClipboardRead')

/** For pages without access to the clipboard API. */
function copyBySelection(text: string): boolean {
  const area = document.createElement('textarea')
  area.value = text
  area.style.cssText = 'position: fixed; opacity: 0; pointer-events: none'
  document.body.append(area)
  try {
    area.select()
    return document.execCommand('copy')
  } finally {
    area.remove()
  }
}

export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    // missing or refused
  }
  try {
    return copyBySelection(text)
  } catch {
    return false
  }
}

export function canReadClipboard(): boolean {
  return isNative ? clipboardPlugin() !== null : typeof globalThis.navigator?.clipboard?.readText === 'function'
}

/** The clipboard's trimmed text; null if it is empty or can't be read. */
export async function readClipboard(): Promise<string | null> {
  try {
    const text = isNative ? (await clipboardPlugin()?.read())?.text : await navigator.clipboard.readText()
    return text?.trim() || null
  } catch {
    return null
  }
}
