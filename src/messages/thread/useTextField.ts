import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useChatSettingsStore } from '#/messages/chatSettingsStore'
import { isEnter } from '#/ui/kit/fields/isEnter'
import { useThreadView } from './threadTools'

const TALLEST = 116
/** Older browsers need a script that sets the field's height. Measuring it costs a layout for every letter. */
const growsByItself = globalThis.CSS?.supports('field-sizing', 'content')
const FLASH_MS = 460

interface TextFieldOptions {
  /** Nothing may be written now. */
  isBlocked: boolean
  isHidden: boolean
  /** Called when a message is sent, but not after an edit, because the user stays at the edited message. */
  onSent: () => void
}

/** The text field of a conversation, which writes new messages and edits older ones. */
export function useTextField({ isBlocked, isHidden, onSent }: TextFieldOptions) {
  const text = useThreadView((view) => view.text)
  const replyTo = useThreadView((view) => view.replyTo)
  const editing = useThreadView((view) => view.editing)
  const submit = useThreadView((view) => view.submitText)
  const enterSends = useChatSettingsStore((settings) => settings.enterSends)
  const box = useRef<HTMLTextAreaElement>(null)
  const [flash, setFlash] = useState(0)
  const canSend = text.trim() !== '' && !isBlocked

  // biome-ignore lint/correctness/useExhaustiveDependencies: adapts the height to the text
  useLayoutEffect(() => {
    const field = box.current
    if (!field || growsByItself) return
    field.style.height = '0'
    field.style.height = `${Math.min(field.scrollHeight, TALLEST)}px`
  }, [text, isHidden])
  useEffect(() => {
    const field = box.current
    if (!replyTo && !editing) return
    field?.focus({ preventScroll: true })
    if (editing) field?.setSelectionRange(field.value.length, field.value.length)
  }, [replyTo, editing])
  useEffect(() => {
    if (!flash) return
    const timer = setTimeout(setFlash, FLASH_MS, 0)
    return () => clearTimeout(timer)
  }, [flash])

  /** Sends the message or saves the edit. `withFlash`: the send button lights up. */
  function submitField(withFlash: boolean): void {
    // While the user answers a notice, this button lies above the keyboard, and they mean the notice's own.
    if (!canSend || document.activeElement?.closest('[data-heard]')) return
    haptic('medium')
    if (!submit()) return
    if (withFlash && !editing) setFlash(performance.now())
    if (!editing) onSent()
    box.current?.focus({ preventScroll: true })
  }

  function onKeyDown(event: KeyboardEvent): void {
    const asks = event.ctrlKey || event.metaKey || (enterSends && !event.shiftKey)
    if (!isEnter(event) || !asks || !canSend) return
    event.preventDefault()
    submitField(false)
  }

  return { box, text, canSend, isFlashing: flash > 0, enterSends, submitField, onKeyDown }
}
