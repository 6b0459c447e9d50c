import { isNative } from '#/core/device/nativeShell'
import { openExternal } from '#/core/device/openExternal'

/** Shows a page beside the app, never in its place. */
export function openSite(url: string): void {
  if (isNative) void openExternal(url)
  else window.open(url, '_blank', 'noopener,noreferrer')
}
