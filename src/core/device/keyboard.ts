import { useEffect } from 'react'
import { isNative, nativePlugin } from './nativeShell'
import { onPluginEvent, type PluginEvents } from './pluginEvents'

/** The detail of the window's `kv:keyboard` event, in px. */
export interface KeyboardInset {
  open: boolean
  /** Height of the page's layout that the keyboard covers. */
  height: number
  viewportHeight: number
}

declare global {
  interface WindowEventMap {
    'kv:keyboard': CustomEvent<KeyboardInset>
  }
}

/** A smaller loss of height is caused by a browser's toolbar, not by a keyboard. */
const MIN_KEYBOARD = 80

/** With less visible height than this, headers and footers leave no space for the text field. */
const LOW = 260

const TYPED_INTO = 'textarea, input:not([type=button], [type=checkbox], [type=file], [type=radio], [type=range], [type=submit])'

function isEditing(): boolean {
  const focused = document.activeElement
  return focused instanceof HTMLElement && (focused.isContentEditable || focused.matches(TYPED_INTO))
}

const toPixels = (value: number) => Math.max(0, Math.round(value))

function writeClosed(): void {
  const page = document.documentElement
  page.style.setProperty('--kv-kb', '0px')
  page.style.setProperty('--kv-vh', `${window.innerHeight}px`)
  page.removeAttribute('data-kb')
  page.removeAttribute('data-kb-low')
}
// Set before the page has content, because changing these variables later recalculates all styles.
if (typeof document !== 'undefined') writeClosed()

/**
 * Keeps `--kv-kb`, `--kv-vh`, `--kv-shrunk`, `data-kb` and `data-kb-low` in step with the on-screen keyboard. Returns a function that ends
 * this. Some phones shrink the page for the keyboard, others cover it. In both cases, `--kv-vh` minus `--kv-kb` is the visible height, and
 * `--kv-vh` plus `--kv-shrunk` is the height without a keyboard.
 */
function followKeyboard(): () => void {
  const page = document.documentElement
  const viewport = window.visualViewport
  /** What the shell has last reported. Some shells don't report that a keyboard closed while the app was in the background. */
  let reported = false
  let open = false
  let keyboardHeight = 0
  /** Since the last report, the phone has made room for this keyboard. */
  let madeRoom = false
  /** The largest height at this width, which is the height without a keyboard. */
  let baseHeight = window.innerHeight
  let baseWidth = window.innerWidth
  /** Whether the keyboard shrinks the page instead of covering it. */
  let shrinks = false
  /** The width has changed while the keyboard was open, for example because the user turned the phone. */
  let turned = false
  let measuredHeight = baseHeight
  let written = ''
  let frame = 0

  function writeKeyboardState(overlap: number, viewportHeight: number): void {
    const height = toPixels(overlap)
    const shrunk = open ? toPixels(baseHeight - viewportHeight) : 0
    const next = `${open} ${height} ${viewportHeight} ${shrunk}`
    if (next === written) return
    written = next
    page.style.setProperty('--kv-kb', `${height}px`)
    page.style.setProperty('--kv-vh', `${viewportHeight}px`)
    page.style.setProperty('--kv-shrunk', `${shrunk}px`)
    page.toggleAttribute('data-kb', open)
    page.toggleAttribute('data-kb-low', open && viewportHeight - height < LOW)
    window.dispatchEvent(new CustomEvent('kv:keyboard', { detail: { open, height, viewportHeight } }))
  }

  /** The shell reports the keyboard, which may or may not shrink the page. */
  function measureInShell(inner: number, top: number): void {
    turned ||= window.innerWidth !== baseWidth
    // After a turn, the page hasn't been seen without the keyboard yet. The keyboard's new height may be reported before or after the turn.
    if (turned) baseHeight = inner + (reported && shrinks ? keyboardHeight : 0)
    else {
      baseHeight = Math.max(baseHeight, inner)
      if (reported) shrinks = baseHeight - inner > MIN_KEYBOARD
    }
    // A hidden keyboard may still shrink the page, until the height changes.
    turned &&= reported || inner === measuredHeight
    measuredHeight = inner
    const hidden = inner - toPixels(viewport?.height ?? inner)
    const isShrunk = baseHeight - inner > MIN_KEYBOARD
    const makesRoom = isShrunk || hidden > MIN_KEYBOARD
    madeRoom ||= reported && makesRoom
    open = reported && (makesRoom || !madeRoom || turned)
    const overlap = hidden > MIN_KEYBOARD ? hidden - top : isShrunk ? 0 : keyboardHeight
    writeKeyboardState(open ? overlap : 0, inner)
  }

  /** A browser reveals the keyboard only by the remaining height. */
  function measureInBrowser(inner: number, top: number): void {
    const visible = toPixels(viewport?.height ?? inner)
    const editing = isEditing()
    if (window.innerWidth !== baseWidth) baseHeight = Math.max(inner, visible)
    else if (!editing) baseHeight = Math.max(baseHeight, inner, visible)
    open = editing && visible < baseHeight - MIN_KEYBOARD
    const shrunk = Math.max(0, baseHeight - inner)
    writeKeyboardState(open ? baseHeight - visible - shrunk - top : 0, open ? baseHeight - shrunk : visible)
  }

  function measureKeyboard(): void {
    frame = 0
    const inner = toPixels(window.innerHeight)
    const top = toPixels(viewport?.offsetTop ?? 0)
    if (isNative) measureInShell(inner, top)
    else measureInBrowser(inner, top)
    baseWidth = window.innerWidth
  }

  const scheduleMeasuring = () => {
    frame ||= requestAnimationFrame(measureKeyboard)
  }

  writeClosed()
  window.addEventListener('resize', scheduleMeasuring)
  viewport?.addEventListener('resize', scheduleMeasuring)
  viewport?.addEventListener('scroll', scheduleMeasuring)
  const plugin = nativePlugin<PluginEvents>('Keyboard')
  // Some keyboards have their final height only after the animation.
  const ends = ['keyboardWillShow', 'keyboardDidShow'].map((event) =>
    onPluginEvent(plugin, event, (shown: { keyboardHeight: number }) => {
      if (event === 'keyboardWillShow') madeRoom = false
      reported = true
      keyboardHeight = toPixels(shown.keyboardHeight)
      scheduleMeasuring()
    }),
  )
  const endHide = onPluginEvent(plugin, 'keyboardWillHide', () => {
    reported = false
    keyboardHeight = 0
    scheduleMeasuring()
  })

  return () => {
    cancelAnimationFrame(frame)
    window.removeEventListener('resize', scheduleMeasuring)
    viewport?.removeEventListener('resize', scheduleMeasuring)
    viewport?.removeEventListener('scroll', scheduleMeasuring)
    for (const end of ends) end()
    endHide()
    page.style.setProperty('--kv-kb', '0px')
    page.style.setProperty('--kv-shrunk', '0px')
  }
}

/** Mounted once, by the root. */
export function useKeyboardInsets(): void {
  useEffect(followKeyboard, [])
}
