import { isNative, nativePlugin } from './nativeShell'

interface SystemBarsPlugin {
  setStyle: (options: { style: 'DARK' | 'LIGHT' }) => Promise<void>
}

interface BootInterface {
  setChromeColor?: (color: string) => void
}

let sentStyle: 'DARK' | 'LIGHT' | null = null

const pageColor = () => getComputedStyle(document.documentElement).getPropertyValue('--kv-bg').trim()

function sendChromeColor(color: string): void {
  try {
    ;(window as { KVBoot?: BootInterface }).KVBoot?.setChromeColor?.(color)
  } catch {
    // the bars keep their colour
  }
}

function sendStyle(style: 'DARK' | 'LIGHT'): void {
  if (style === sentStyle) return
  sentStyle = style
  nativePlugin<SystemBarsPlugin>('SystemBars')
    ?.setStyle({ style })
    .catch(() => {})
}

/** Gives the phone's status and navigation bars the page's background colour, with icons that contrast with it. */
export function applySystemBars(dark: boolean): void {
  if (typeof document === 'undefined') return
  const color = pageColor()
  if (!isNative) {
    if (color) for (const meta of document.querySelectorAll<HTMLMetaElement>('meta[name="theme-color"]')) meta.content = color
    return
  }
  if (color) sendChromeColor(color)
  else
    requestAnimationFrame(() => {
      const late = pageColor()
      if (late) sendChromeColor(late)
    })
  sendStyle(dark ? 'DARK' : 'LIGHT')
}

/** Keeps the bars in step with the page's theme. Returns a function that ends this. */
export function watchTheme(): () => void {
  const page = document.documentElement
  const applyCurrentTheme = () => applySystemBars(page.dataset.theme === 'dark')
  applyCurrentTheme()
  // The style sheet may load after the first call.
  window.addEventListener('load', applyCurrentTheme, { once: true })
  const observer = new MutationObserver(applyCurrentTheme)
  observer.observe(page, { attributeFilter: ['data-theme'] })
  return () => observer.disconnect()
}
