import { Camera, Check, ImagePlus, Images, Keyboard, Mic, SendHorizontal, Smile, X } from 'lucide-react'
import { type KeyboardEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { haptic } from '#/core/device/haptics'
import type { PhotoSource } from '#/core/media/shellPhoto'
import { useChatSettingsStore } from '#/messages/chatSettingsStore'
import { changeUnchecked, useDrafts, useUnchecked } from '#/messages/draftsStore'
import { type ChatPhoto, quoteOf, type ReplyRef } from '#/messages/records'
import { useThread } from '#/messages/store/messagesStore'
import { useVoiceRecorder } from '#/messages/voice/useVoiceRecorder'
import { screenPhoto, warmScreening } from '#/safety/screening/screenMedia'
import { isScreeningImpossible } from '#/safety/screening/skipReason'
import { useDir, useT } from '#/ui/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { isEnter } from '#/ui/kit/isEnter'
import { Spinner } from '#/ui/kit/Spinner'
import { langAndDir } from '#/ui/text/langAndDir'
import { animatedEmojiSrc } from './animatedEmoji'
import { CapBar } from './CapBar'
import { chatNotice } from './chatNotice'
import { useEmojiPanel } from './emojiPanel'
import { pickPhoto } from './pickPhoto'
import { QuotedLine, replyTitle } from './ReplyQuote'
import { useThreadTools, useThreadView } from './threadTools'
import type { TakenWords } from './threadView'

const TALLEST = 116
/** Older browsers need a script that sets the field's height. Measuring it costs a layout for every letter. */
const growsByItself = globalThis.CSS?.supports('field-sizing', 'content')
const FLASH_MS = 460
const ROUND = 'grid size-11 shrink-0 place-items-center rounded-full transition active:scale-90 disabled:opacity-45'

interface ComposerProps {
  /** First messages that the user may still send. Infinite if the next message isn't a first one. */
  capLeft: number
  /** Called when something is sent, so that the list scrolls along. */
  onSent: () => void
}

/** The text field of a conversation, with its buttons. */
export function Composer({ capLeft, onSent }: ComposerProps) {
  const t = useT()
  const dir = useDir()
  const { id, view, person } = useThreadTools()
  const { text, replyTo, editing, write, submit, sendThing, takeWords, endEdit } = useThreadView((state) => state)
  const quote = useQuoteNow(id, replyTo)
  const enterSends = useChatSettingsStore((settings) => settings.enterSends)
  const box = useRef<HTMLTextAreaElement>(null)
  const go = useRef<HTMLButtonElement>(null)
  const spoke = useRef(false)
  const [tray, setTray] = useState(false)
  const checking = useDrafts(useShallow(({ lent }) => lent.filter((one) => one.id === id)))
  const unchecked = useUnchecked(id)
  const [flash, setFlash] = useState(0)

  const capped = capLeft <= 0 && !editing
  const hasText = text.trim() !== ''
  const canSend = hasText && !capped

  const sendAlone: typeof sendThing = (thing) => {
    const sent = sendThing(thing)
    if (sent) onSent()
    return sent
  }
  const recorder = useVoiceRecorder({
    thread: id,
    onVoice: (voice) => sendAlone({ voice }),
    onNotice: chatNotice,
    onRecording: (isRecording) => view.setState({ isRecording }),
    blocked: capped,
  })
  const emoji = useEmojiPanel({
    box,
    value: text,
    onChange: write,
    onSticker: editing
      ? null
      : ({ code, char }) => sendAlone({ sticker: { set: 'noto', code, char, src: animatedEmojiSrc(code) ?? undefined } }),
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: adapts the height to the text
  useLayoutEffect(() => {
    const field = box.current
    if (!field || growsByItself) return
    field.style.height = '0'
    field.style.height = `${Math.min(field.scrollHeight, TALLEST)}px`
  }, [text, recorder.active])
  useEffect(() => {
    const field = box.current
    if (!replyTo && !editing) return
    field?.focus({ preventScroll: true })
    if (editing) field?.setSelectionRange(field.value.length, field.value.length)
  }, [replyTo, editing])
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs only when a recording begins or ends
  useEffect(() => {
    if (recorder.active) emoji.hide()
    // The recording has been sent, and the button that had the focus has gone with it.
    else if (spoke.current && document.activeElement === document.body) go.current?.focus({ preventScroll: true })
    spoke.current = recorder.active
  }, [recorder.active])
  useEffect(() => {
    if (!flash) return
    const timer = setTimeout(setFlash, FLASH_MS, 0)
    return () => clearTimeout(timer)
  }, [flash])

  function send(withFlash: boolean): void {
    if (!canSend) return
    haptic('medium')
    const isEdit = editing !== null
    if (!submit()) return
    if (withFlash && !isEdit) setFlash(performance.now())
    // After correcting an older message, the user stays there.
    if (!isEdit) onSent()
    box.current?.focus({ preventScroll: true })
  }

  function onKey(event: KeyboardEvent): void {
    const asks = event.ctrlKey || event.metaKey || (enterSends && !event.shiftKey)
    if (!isEnter(event) || !asks || !canSend) return
    event.preventDefault()
    send(false)
  }

  /** Scrolls to the end now. When the photo is sent, the user may be reading older messages. */
  function takeAlong(): TakenWords {
    onSent()
    return takeWords()
  }

  async function sendPhoto(source: PhotoSource): Promise<void> {
    setTray(false)
    let taken: TakenWords | undefined
    const picked = await pickPhoto(source, () => {
      taken = takeAlong()
    })
    if (!picked.photo) {
      taken?.end(false)
      const denied = source === 'camera' ? 'chat.photo.denied' : 'chat.photo.denied.gallery'
      if (picked.why !== 'cancelled') chatNotice(picked.why === 'denied' ? denied : 'chat.photo.failed')
      return
    }
    await sendChecked(picked.photo, taken)
  }

  async function sendChecked(photo: ChatPhoto, taken = takeAlong()): Promise<void> {
    // Also removes the photo if the user has chosen it again instead of retrying it.
    const withoutIt = (photos: readonly ChatPhoto[]) => photos.filter(({ src }) => src !== photo.src)
    const keepUnchecked = () => changeUnchecked(id, (before) => [...withoutIt(before), photo])
    warmScreening()
    changeUnchecked(id, withoutIt)
    let { level } = await screenPhoto(photo.src)
    if (level === 'unknown') level = (await screenPhoto(photo.src)).level
    await taken.turn
    if (level === 'explicit' || level === 'unknown') {
      taken.end(false)
      const unable = level === 'unknown' && isScreeningImpossible()
      haptic('warning')
      chatNotice(level === 'explicit' ? 'chat.photo.blocked' : unable ? 'chat.photo.unable' : 'chat.photo.unchecked')
      if (level === 'unknown' && !unable) keepUnchecked()
      return
    }
    haptic('medium')
    const isSent = sendThing({ photo }, taken)
    taken.end(isSent)
    if (!isSent) keepUnchecked()
  }

  const words = checking.map(({ text: caption }) => caption.trim()).join(' ')
  const sends = canSend || flash > 0 || editing !== null || !recorder.press
  return (
    <div data-composer data-fades className="relative z-10 shrink-0 px-3 pt-1 pb-[calc(12px+var(--kv-safe-bottom))] [[data-kb]_&]:pb-2">
      <CapBar left={capLeft} />
      {editing && (
        <Strip title={t('chat.edit.title')} onCancel={endEdit}>
          <span {...langAndDir(editing.text)} className="block truncate">
            {editing.text}
          </span>
        </Strip>
      )}
      {quote && (
        <Strip title={replyTitle(quote, person.name, t)} onCancel={() => view.setState({ replyTo: null })}>
          <QuotedLine quote={quote} />
        </Strip>
      )}
      {unchecked.length > 0 && (
        <Strip title={t('chat.photo.label')} onCancel={() => changeUnchecked(id, () => [])}>
          <span className="flex items-center gap-2.5 pt-1">
            {unchecked.map(({ src }) => (
              <img key={src} src={src} alt="" className="size-10 min-w-0 rounded-xl object-cover" />
            ))}
            <button
              type="button"
              className="hit shrink-0 font-semibold text-brand"
              onClick={() => {
                for (const photo of unchecked) void sendChecked(photo)
              }}
            >
              {t('chat.state.retry')}
            </button>
          </span>
        </Strip>
      )}
      {checking.length > 0 && (
        <p role="status" className="small flex items-center justify-center gap-2 pb-2 text-ink-muted">
          <Spinner size={14} />
          <span className="shrink-0">{t('moderate.checking')}</span>
          {words && (
            <span {...langAndDir(words)} className="truncate">
              {words}
            </span>
          )}
        </p>
      )}
      {tray && (
        <div className="mb-2 flex gap-2">
          {(
            [
              ['camera', 'chat.photo.camera', Camera],
              ['gallery', 'chat.photo.gallery', Images],
            ] as const
          ).map(([source, label, Icon]) => (
            <button
              key={source}
              type="button"
              className="h3 flex h-13 flex-1 items-center justify-center gap-2.5 rounded-field bg-surface shadow-elev-1 inset-ring inset-ring-line transition active:scale-[0.98]"
              onClick={() => {
                haptic('select')
                void sendPhoto(source)
              }}
            >
              <Icon size={20} className="text-brand" />
              {t(label)}
            </button>
          ))}
        </div>
      )}
      {recorder.node}
      {!recorder.active && (
        <div
          dir="ltr"
          className={cn(
            'relative flex min-h-14 items-end gap-0.5 rounded-[28px] bg-surface p-1.5 shadow-elev-2 inset-ring inset-ring-line transition-shadow duration-200 focus-within:inset-ring-[1.5px] focus-within:inset-ring-brand/55',
            capped && 'opacity-80',
          )}
        >
          <button
            type="button"
            aria-label={t(tray ? 'chat.act.cancel' : 'chat.photo.pick')}
            aria-expanded={tray}
            disabled={capped || editing !== null}
            className={cn(ROUND, 'text-ink-muted')}
            onClick={() => {
              haptic('select')
              if (!tray) warmScreening()
              setTray(!tray)
            }}
          >
            {tray ? <X size={22} /> : <ImagePlus size={22} />}
          </button>
          {emoji.available && (
            <button
              type="button"
              aria-label={t(emoji.open ? 'chat.emoji.keyboard' : 'chat.emoji.open')}
              aria-pressed={emoji.open}
              disabled={capped}
              className={cn(ROUND, '-ms-1.5', emoji.open ? 'text-brand' : 'text-ink-muted')}
              onPointerDown={(event) => event.preventDefault()}
              onClick={emoji.toggle}
            >
              {emoji.open ? <Keyboard size={22} /> : <Smile size={22} />}
            </button>
          )}
          <textarea
            ref={box}
            rows={1}
            value={text}
            disabled={capped}
            dir={dir}
            {...langAndDir(text)}
            aria-label={t('msg.composer.placeholder')}
            placeholder={t(capped ? 'msg.cap.blocked' : 'msg.composer.placeholder')}
            enterKeyHint={enterSends ? 'send' : 'enter'}
            className="field-sizing-content scrollbar-none my-2.5 max-h-29 min-w-0 flex-1 resize-none bg-transparent px-1.5 text-ink leading-6 outline-none placeholder:text-ink-faint"
            onChange={(event) => write(event.target.value)}
            onKeyDown={onKey}
            onFocus={emoji.closeForKeyboard}
          />
          <button
            ref={go}
            type="button"
            aria-label={t(editing ? 'chat.edit.save' : sends ? 'msg.composer.send' : 'chat.voice.hold')}
            disabled={capped || (sends && !canSend && !flash)}
            className={cn(
              ROUND,
              'touch-none bg-brand bg-sheen text-on-brand shadow-glow-brand inset-shadow-lit disabled:bg-surface-3 disabled:bg-none disabled:text-ink-faint disabled:shadow-none',
              flash > 0 && 'go-flash',
            )}
            // Sends when the button is pressed, so that the message appears before the finger is lifted, and the keyboard stays open.
            onPointerDown={(event) => {
              if (event.button) return
              event.preventDefault()
              if (sends) send(true)
              else recorder.press?.(event)
            }}
            onClick={(event) => {
              if (event.detail !== 0) return
              if (sends) send(true)
              else recorder.speak()
            }}
          >
            {editing ? <Check size={22} /> : sends ? <SendHorizontal size={21} /> : <Mic size={21} />}
          </button>
        </div>
      )}
    </div>
  )
}

/** The current quote of a message, which may have been edited or deleted since the user chose it. */
function useQuoteNow(id: number, chosen: ReplyRef | null): ReplyRef | null {
  const thread = useThread(id)
  const message = chosen && thread?.messages.find((one) => one.id === chosen.id || one.clientId === chosen.id)
  return message ? quoteOf(message) : chosen
}

/** Shows above the field what the next message refers to. */
function Strip({ title, onCancel, children }: { title: string; onCancel: () => void; children: ReactNode }) {
  const t = useT()
  return (
    <div className="small mx-2 -mb-3.5 flex items-center gap-2.5 rounded-t-[20px] bg-surface px-3.5 pt-2 pb-5.5 shadow-elev-1 inset-ring inset-ring-line">
      <span className="h-8.5 w-[3px] shrink-0 rounded-full bg-brand" />
      <span className="min-w-0 flex-1">
        <b className="tiny block truncate text-brand">{title}</b>
        {children}
      </span>
      <button
        type="button"
        aria-label={t('chat.act.cancel')}
        className="hit -me-1.5 grid size-9 place-items-center rounded-full text-ink-muted"
        onPointerDown={(event) => event.preventDefault()}
        onClick={() => {
          haptic('select')
          onCancel()
        }}
      >
        <X size={18} />
      </button>
    </div>
  )
}
