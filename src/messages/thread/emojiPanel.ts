import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { haptic } from '#/core/device/haptics'
import type { KeyboardInset } from '#/core/device/keyboard'
import { nativePlugin } from '#/core/device/nativeShell'
import { getPerfMode } from '#/core/device/perfMode'
import { onPluginEvent, type PluginEvents } from '#/core/device/pluginEvents'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'
import { graphemeSegmenter } from '#/core/text/emoji'
import { clamp } from '#/lib/clamp'
import { useWalletStore } from '#/rewards/walletStore'
import { rootPx } from '#/ui/kit/sheets/restHeights'
import { useBackClose } from '#/ui/navigation/backStack'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useAnimatedEmoji } from './emojiAnimations'

interface EmojiPanelPlugin extends PluginEvents {
  open: (options: object) => Promise<unknown>
  close: (options: { animate: boolean }) => Promise<unknown>
}

const panel = nativePlugin<EmojiPanelPlugin>('EmojiPanel')
const closePanel = (animate: boolean) => void panel?.close({ animate }).catch(() => {})
// The panel may still be open after a reload.
closePanel(false)

const GLIDE_MS = 320
const MIN_KEYBOARD = 150
const KEYBOARD_WAIT_MS = 700
const HEIGHT_KEY = phoneKey('kv.kbh')

const SECTIONS = ['smileys', 'people', 'animals', 'food', 'travel', 'activities', 'objects', 'symbols', 'flags'] as const

/** Colours of the app that the native panel uses. */
const COLORS = {
  bg: '--kv-surface',
  surface: '--kv-surface-2',
  ink: '--kv-ink',
  muted: '--kv-ink-muted',
  brand: '--kv-brand',
  brandSoft: '--kv-brand-soft',
  line: '--kv-line',
  gold: '--kv-gold',
  onGold: '--kv-on-gold',
}

let probe: CanvasRenderingContext2D | null | undefined

/** A CSS colour in the phone's format: `#AARRGGBB`. */
function argbOf(variable: string): string | null {
  const color = getComputedStyle(document.documentElement).getPropertyValue(variable).trim()
  probe ??= Object.assign(document.createElement('canvas'), { width: 1, height: 1 }).getContext('2d', { willReadFrequently: true })
  if (!color || !probe) return null
  probe.clearRect(0, 0, 1, 1)
  probe.fillStyle = color
  probe.fillRect(0, 0, 1, 1)
  const [red, green, blue, alpha] = probe.getImageData(0, 0, 1, 1).data
  return `#${[alpha, red, green, blue].map((part) => part!.toString(16).padStart(2, '0')).join('')}`
}

type PanelInset = KeyboardInset & { panel?: true }

/** Makes room for the panel in the same way as for the keyboard. */
function setInset(height: number, glide: boolean): void {
  const page = document.documentElement
  const px = Math.max(0, Math.round(height))
  if (glide) {
    page.toggleAttribute('data-emoji-glide', true)
    setTimeout(() => page.removeAttribute('data-emoji-glide'), GLIDE_MS)
  }
  page.style.setProperty('--kv-emoji', `${px}px`)
  page.toggleAttribute('data-emoji', px > 0)
  const detail: PanelInset = { open: px > 0, height: px, viewportHeight: innerHeight, panel: true }
  dispatchEvent(new CustomEvent('kv:keyboard', { detail }))
}

/** Some phones shrink the page for the keyboard, others cover it. */
const keyboardHeight = () => rootPx('--kv-kb') + rootPx('--kv-shrunk')
const isKeyboard = ({ detail }: CustomEvent<PanelInset>) => !detail.panel && detail.open && keyboardHeight() > MIN_KEYBOARD

/** The panel is as high as the last keyboard. */
function panelHeight(): number {
  const now = keyboardHeight()
  if (now > MIN_KEYBOARD) return now
  const kept = Number(readText(HEIGHT_KEY))
  return kept > MIN_KEYBOARD ? kept : Math.round(clamp(innerHeight * 0.36, 260, 360))
}
if (panel)
  addEventListener('kv:keyboard', (event) => {
    if (isKeyboard(event) && Math.abs(keyboardHeight() - Number(readText(HEIGHT_KEY))) > 2) writeText(HEIGHT_KEY, String(keyboardHeight()))
  })

interface Edit {
  text: string
  caret: number
}

/** Replaces the selection with `added`. */
const insertAt = (text: string, start: number, end: number, added: string): Edit => ({
  text: text.slice(0, start) + added + text.slice(end),
  caret: start + added.length,
})

/** Deletes the selection, or else the character before the caret. An emoji of several code points, such as a flag, goes as a whole. */
function deleteAt(text: string, start: number, end: number): Edit {
  if (start !== end) return insertAt(text, start, end, '')
  const before = text.slice(0, start)
  const last = [...(graphemeSegmenter()?.segment(before) ?? [])].at(-1)
  return insertAt(text, last?.index ?? Math.max(0, start - 1), start, '')
}

interface EmojiPanelOptions {
  box: { readonly current: HTMLTextAreaElement | null }
  value: string
  onChange: (text: string) => void
  /** Sends an animated emoji. Null: it is inserted into the text. */
  onSticker: ((sticker: { code: string; char: string }) => void) | null
}

/** The phone's native emoji panel, which replaces the keyboard. Browsers have none. */
export function useEmojiPanel({ box, value, onChange, onSticker }: EmojiPanelOptions) {
  const navigate = useNavigate()
  const animated = useAnimatedEmoji()
  const [open, setOpen] = useState(false)

  function openPanel(): void {
    const overKeyboard = document.documentElement.hasAttribute('data-kb')
    const height = panelHeight()
    const locale = getLocale()
    setInset(height, !overKeyboard)
    panel!
      .open({
        height,
        animate: !overKeyboard,
        gold: useWalletStore.getState().gold,
        lite: getPerfMode() === 'lite',
        ...(animated && {
          src: animated.src,
          animatedKey: [animated.set, animated.items.length, animated.src].join(':'),
          animated: animated.items,
        }),
        sections: Object.fromEntries(SECTIONS.map((name) => [name, translate(locale, `chat.emoji.cat.${name}`)])),
        goldLine: translate(locale, 'chat.emoji.goldLine'),
        goldCta: translate(locale, 'chat.emoji.goldCta'),
        locale,
        colors: Object.fromEntries(
          Object.entries(COLORS).flatMap(([role, variable]) => [[role, argbOf(variable)]].filter(([, color]) => color)),
        ),
      })
      .catch(() => {
        setInset(0, false)
        setOpen(false)
      })
    setOpen(true)
    // Also after the keyboard was closed by Back, which leaves the focus: the next tap on the field must focus it again.
    box.current?.blur()
  }

  function hidePanel(): void {
    if (!open) return
    setOpen(false)
    closePanel(true)
    setInset(0, true)
  }

  /** Keeps the panel's room until the keyboard has taken it. */
  function closeForKeyboard(): void {
    if (!open) return
    setOpen(false)
    const finishClosing = () => {
      clearTimeout(timer)
      removeEventListener('kv:keyboard', listener)
      closePanel(false)
      setInset(0, false)
    }
    const listener = (event: WindowEventMap['kv:keyboard']) => isKeyboard(event) && finishClosing()
    const timer = setTimeout(finishClosing, KEYBOARD_WAIT_MS)
    addEventListener('kv:keyboard', listener)
  }

  function togglePanel(): void {
    if (!panel) return
    haptic('select')
    if (open) {
      box.current?.focus({ preventScroll: true })
      closeForKeyboard()
    } else openPanel()
  }

  const editText = useEffectEvent((change: (text: string, start: number, end: number) => Edit) => {
    const { selectionStart, selectionEnd } = box.current ?? {}
    const next = change(value, selectionStart ?? value.length, selectionEnd ?? value.length)
    // The field must have the new text before the caret can move there.
    flushSync(() => onChange(next.text))
    box.current?.setSelectionRange(next.caret, next.caret)
  })

  const insertSticker = useEffectEvent(({ code, emoji }: { code: string; emoji: string }) => {
    if (onSticker) onSticker({ code, char: emoji })
    else editText((now, start, end) => insertAt(now, start, end, emoji))
  })
  const leave = useEffectEvent(hidePanel)
  const openGoldPage = useEffectEvent(() => {
    hidePanel()
    navigate('/settings/gold')
  })
  useEffect(() => {
    const cleanups = [
      onPluginEvent(panel, 'emoji', ({ text }: { text: string }) => editText((now, start, end) => insertAt(now, start, end, text))),
      onPluginEvent(panel, 'backspace', () => editText(deleteAt)),
      onPluginEvent(panel, 'sticker', (sticker: { code: string; emoji: string }) => insertSticker(sticker)),
      onPluginEvent(panel, 'locked', () => leave()),
      onPluginEvent(panel, 'gold', () => openGoldPage()),
    ]
    return () => {
      for (const end of cleanups) end()
    }
  }, [])

  useBackClose(open, hidePanel)
  useEffect(() => {
    if (!open) return
    const listener = ({ target }: PointerEvent) => {
      if (!(target as Element).closest('[data-composer]')) leave()
    }
    addEventListener('pointerdown', listener, true)
    return () => removeEventListener('pointerdown', listener, true)
  }, [open])
  const isOpen = useRef(open)
  useEffect(() => {
    isOpen.current = open
  }, [open])
  useEffect(
    () => () => {
      if (!isOpen.current) return
      closePanel(false)
      setInset(0, false)
    },
    [],
  )

  return { available: panel !== null, open, togglePanel, closeForKeyboard, hidePanel }
}
