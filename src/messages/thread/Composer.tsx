import { Camera, Check, ImagePlus, Images, Keyboard, Mic, SendHorizontal, Smile, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { suspendGestureExclusion } from '#/core/device/gestureExclusion'
import { useDir, useT } from '#/core/i18n/hooks'
import type { PhotoSource } from '#/core/media/shellPhoto'
import { langAndDir } from '#/core/text/langAndDir'
import { useVoiceRecorder } from '#/messages/voice/useVoiceRecorder'
import { warmScreening } from '#/safety/screening/screenMedia'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useBackClose } from '#/ui/navigation/backStack'
import { CapBar } from './CapBar'
import { PhotoStrips, ReferenceStrips } from './ComposerStrips'
import { chatNotice } from './chatNotice'
import { animatedEmojiSrc } from './emojiAnimations'
import { useEmojiPanel } from './emojiPanel'
import { useThreadTools, useThreadView } from './threadTools'
import { canSend as maySend, type ThreadViewState } from './threadView'
import { usePhotoSending } from './usePhotoSending'
import { useTextField } from './useTextField'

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
  const { id, view } = useThreadTools()
  const { editing, changeText, sendAttachment } = useThreadView((state) => state)
  const go = useRef<HTMLButtonElement>(null)
  const spoke = useRef(false)
  const [tray, setTray] = useState(false)
  useBackClose(tray, () => setTray(false))
  useEffect(() => (tray ? suspendGestureExclusion() : undefined), [tray])
  const capped = capLeft <= 0 && !editing

  const sendWithoutText: ThreadViewState['sendAttachment'] = (thing) => {
    const sent = sendAttachment(thing)
    if (sent) onSent()
    return sent
  }
  const photos = usePhotoSending(onSent)
  const recorder = useVoiceRecorder({
    thread: id,
    onVoice: (voice) => sendWithoutText({ voice }),
    onNotice: chatNotice,
    onRecording: (isRecording) => view.setState({ isRecording }),
    blocked: capped,
    mayStart: () => maySend(id, ''),
  })
  const { box, text, canSend, isFlashing, enterSends, submitField, onKeyDown } = useTextField({
    isBlocked: capped,
    isHidden: recorder.active,
    onSent,
  })
  const emoji = useEmojiPanel({
    box,
    value: text,
    onChange: changeText,
    onSticker: editing
      ? null
      : ({ code, char }) => sendWithoutText({ sticker: { set: 'noto', code, char, src: animatedEmojiSrc(code) ?? undefined } }),
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs only when a recording begins or ends
  useEffect(() => {
    if (recorder.active) emoji.hidePanel()
    // The recording has been sent, and the button that had the focus has gone with it.
    else if (spoke.current && document.activeElement === document.body) go.current?.focus({ preventScroll: true })
    spoke.current = recorder.active
  }, [recorder.active])

  const sends = canSend || isFlashing || editing !== null || !recorder.handlePointerDown
  return (
    <div data-composer data-fades className="relative z-10 shrink-0 px-3 pt-1 pb-[calc(12px+var(--kv-safe-bottom))] [[data-kb]_&]:pb-2">
      <CapBar left={capLeft} />
      <ReferenceStrips />
      <PhotoStrips photos={photos} />
      {tray && (
        <PhotoTray
          onChoose={(source) => {
            setTray(false)
            void photos.pickAndSend(source)
          }}
        />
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
          <PlainButton
            aria-label={t(tray ? 'chat.act.cancel' : 'chat.photo.pick')}
            aria-expanded={tray}
            disabled={capped || editing !== null}
            className={cn(ROUND, 'text-ink-muted')}
            feel="select"
            onClick={() => {
              if (!tray) warmScreening()
              setTray(!tray)
            }}
          >
            {tray ? <X size={22} /> : <ImagePlus size={22} />}
          </PlainButton>
          {emoji.available && (
            <PlainButton
              aria-label={t(emoji.open ? 'chat.emoji.keyboard' : 'chat.emoji.open')}
              aria-pressed={emoji.open}
              disabled={capped}
              className={cn(ROUND, '-ms-1.5', emoji.open ? 'text-brand' : 'text-ink-muted')}
              onPointerDown={(event) => event.preventDefault()}
              onClick={emoji.togglePanel}
            >
              {emoji.open ? <Keyboard size={22} /> : <Smile size={22} />}
            </PlainButton>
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
            onChange={(event) => changeText(event.target.value)}
            onKeyDown={onKeyDown}
            onFocus={emoji.closeForKeyboard}
          />
          <PlainButton
            ref={go}
            aria-label={t(editing ? 'chat.edit.save' : sends ? 'msg.composer.send' : 'chat.voice.hold')}
            disabled={capped || (sends && !canSend && !isFlashing)}
            className={cn(
              ROUND,
              'touch-none bg-brand bg-sheen text-on-brand shadow-glow-brand inset-shadow-lit disabled:bg-surface-3 disabled:bg-none disabled:text-ink-faint disabled:shadow-none',
              isFlashing && 'go-flash',
            )}
            // Sends when the button is pressed, so that the message appears before the finger is lifted, and the keyboard stays open.
            onPointerDown={(event) => {
              if (event.button) return
              event.preventDefault()
              if (sends) submitField(true)
              else recorder.handlePointerDown?.(event)
            }}
            onClick={(event) => {
              if (event.detail !== 0) return
              if (sends) submitField(true)
              else recorder.recordHandsFree()
            }}
          >
            {editing ? <Check size={22} /> : sends ? <SendHorizontal size={21} /> : <Mic size={21} />}
          </PlainButton>
        </div>
      )}
    </div>
  )
}

const SOURCES = [
  ['camera', 'chat.photo.camera', Camera],
  ['gallery', 'chat.photo.gallery', Images],
] as const

function PhotoTray({ onChoose }: { onChoose: (source: PhotoSource) => void }) {
  const t = useT()
  return (
    <div className="mb-2 flex gap-2">
      {SOURCES.map(([source, label, Icon]) => (
        <PlainButton
          key={source}
          className="h3 flex h-13 flex-1 items-center justify-center gap-2.5 rounded-field bg-surface shadow-elev-1 inset-ring inset-ring-line transition active:scale-[0.98]"
          feel="select"
          onClick={() => onChoose(source)}
        >
          <Icon size={20} className="text-brand" />
          {t(label)}
        </PlainButton>
      ))}
    </div>
  )
}
