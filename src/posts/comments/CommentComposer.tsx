/*
 * Draws a form whose text and gif belong to the parent: an edit hands up a whole new draft, and
 * the form shows what comes back. Its own state is the caret and whether the gif sheet is open.
 * Typing, quick emoji and picked mentions take separate paths to the new text, but each also
 * records the caret, which selects the suggestions together with the text and the thread. Sending
 * passes no data, as the parent already holds the draft, and emptying the field afterwards is up
 * to the parent too.
 */
import { Send, X } from 'lucide-react'
import { type Ref, useState } from 'react'
import { flushSync } from 'react-dom'
import { useMyAvatar } from '#/account/ownIdentity'
import { haptic } from '#/core/device/haptics'
import { useDir, useT } from '#/core/i18n/hooks'
import { useWordsCheck } from '#/core/rules/useWordsCheck'
import { cutText } from '#/core/text/cutText'
import { langAndDir } from '#/core/text/langAndDir'
import { Avatar } from '#/ui/identity/Avatar'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { BlockedWordsNote } from '#/ui/kit/fields/BlockedWordsNote'
import { cutTyped } from '#/ui/kit/fields/cutTyped'
import { isEnter } from '#/ui/kit/fields/isEnter'
import type { CommentThread } from './commentThreads'
import { GifPickerSheet } from './GifPickerSheet'
import type { Gif } from './gifs'
import { MentionText } from './MentionText'
import { COMMENT_MAX_CHARS, type Mentionable, useMentionHits, withMention } from './mentions'

const COMMENT_EMOJI = ['\u2764\ufe0f', '🙌', '🔥', '😂', '😮', '😍', '👏']

export interface Draft {
  text: string
  gif: Gif | null
}

interface CommentComposerProps {
  draft: Draft
  onChange: (draft: Draft) => void
  /** The name of the person whose comment is being replied to. */
  replyingTo: string | null
  onCancelReply: () => void
  onSend: () => void
  thread: CommentThread
  field: Ref<HTMLTextAreaElement>
}

/** The form for a comment, with suggestions for mentions, quick emoji and a gif. */
export function CommentComposer({ draft, onChange, replyingTo, onCancelReply, onSend, thread, field }: CommentComposerProps) {
  const t = useT()
  // Only a default for the field: langAndDir(text) is spread after it, so a direction found in the
  // text wins. Without either, the field would inherit the fixed left-to-right direction of the
  // row around it.
  const dir = useDir()
  const me = useMyAvatar()
  const { text, gif } = draft
  // An index into the text, kept in state because moving the caret without typing must renew the
  // suggestions too.
  const [caret, setCaret] = useState(0)
  const [picksGif, setPicksGif] = useState(false)
  // The parent can shorten the text without an event from the field, which leaves the caret too
  // high. If 12 characters are typed and the draft is then emptied, it can still be 12, and is
  // taken as 0 here.
  const hits = useMentionHits(text, Math.min(caret, text.length), thread)
  const check = useWordsCheck(text, 'comment')
  // Whatever the check says, an empty text isn't blocked, so that a gif can be sent alone.
  const blocked = check.blocked && text !== ''
  const isReady = (text.trim() !== '' || gif !== null) && !blocked

  // For text that doesn't come from typing, such as a tapped emoji. handleInput isn't called then,
  // so the limit has to be applied here as well.
  const changeText = (next: string) => onChange({ ...draft, text: cutText(next, COMMENT_MAX_CHARS) })
  // Takes the element and not just its value, because the cut depends on where the typing
  // happened: in a full comment the new letter gives way, not the end. The caret that comes back
  // fits the cut text.
  function handleInput(input: HTMLTextAreaElement): void {
    const { text, caret } = cutTyped(input, COMMENT_MAX_CHARS)
    onChange({ ...draft, text })
    setCaret(caret)
  }
  // Clamps the caret just as the suggestions do, so that the mention goes where they were looked
  // up. If no field is found, the draft still gets the mention, and only focus and selection are
  // skipped.
  function insertMention({ username }: Mentionable, input: HTMLTextAreaElement | null): void {
    haptic('select')
    const next = withMention(text, Math.min(caret, text.length), username)
    // The field must have the new text before the caret can move there.
    flushSync(() => {
      onChange({ ...draft, text: next.text })
      setCaret(next.caret)
    })
    input?.focus()
    input?.setSelectionRange(next.caret, next.caret)
  }

  return (
    <>
      <form
        className="-mx-5 -mt-2 -mb-5 flex flex-col gap-2 border-line border-t px-3 pt-2 pb-3"
        onSubmit={(event) => {
          event.preventDefault()
          // isReady isn't checked here: the submit button is disabled without it, and the Enter
          // key below checks for itself.
          onSend()
        }}
      >
        {hits.length > 0 && (
          <ul className="scrollbar-none flex max-h-[calc((var(--kv-vh,100dvh)-var(--kv-kb,0px))*0.34)] flex-col overflow-y-auto overscroll-contain">
            {hits.map((person) => (
              <li key={person.username}>
                <PlainButton
                  className="flex w-full items-center gap-3 rounded-field px-2 py-1.5 text-start active:bg-fill"
                  // Keeps the keyboard open.
                  onPointerDown={(event) => event.preventDefault()}
                  onClick={(event) => insertMention(person, event.currentTarget.form?.querySelector('textarea') ?? null)}
                >
                  <Avatar src={person.photo} fallback={person.fallback} size={32} />
                  <bdi dir="ltr" className="font-bold">
                    @{person.username}
                  </bdi>
                  <span {...langAndDir(person.name)} className="small min-w-0 truncate text-ink-faint">
                    {person.name}
                  </span>
                </PlainButton>
              </li>
            ))}
          </ul>
        )}
        {!hits.length && replyingTo === null && (
          <div dir="ltr" className="hide-when-low flex justify-between px-0.5">
            {COMMENT_EMOJI.map((emoji) => (
              <PlainButton
                key={emoji}
                aria-label={emoji}
                className="grid size-11 place-items-center text-[27px] leading-none transition-transform active:scale-85"
                onPointerDown={(event) => event.preventDefault()}
                feel="light"
                onClick={() => {
                  // The emoji goes to the end, wherever the caret is. Positions count UTF-16
                  // units: 'hi' and '🔥' give 2 + 2 = 4. If the limit shortens the text, this lies
                  // past its end, which the clamp for the suggestions absorbs.
                  changeText(text + emoji)
                  setCaret(text.length + emoji.length)
                }}
              >
                {emoji}
              </PlainButton>
            ))}
          </div>
        )}
        {replyingTo !== null && (
          <div className="small flex items-center justify-between rounded-field bg-fill ps-4 text-ink-muted">
            <span className="min-w-0 truncate">{t('explore.comment.replyingTo', { name: replyingTo })}</span>
            <IconButton label={t('common.close')} onClick={onCancelReply}>
              <X size={16} />
            </IconButton>
          </div>
        )}
        <BlockedWordsNote check={check} />
        <div dir="ltr" className="flex items-end gap-2.5">
          <Avatar src={me.src} fallback={me.fallback} size={36} className="mb-1.5" />
          <div className="min-w-0 flex-1 rounded-[24px] bg-fill inset-ring inset-ring-line">
            {gif && (
              <div className="relative m-2 w-fit">
                <img src={gif.preview ?? gif.url} alt={t('explore.comment.gif')} className="h-16 rounded-xl" />
                <IconButton
                  label={t('explore.comment.gifRemove')}
                  className="over-photo -end-2 -top-2 absolute! size-6 rounded-full"
                  onClick={() => onChange({ ...draft, gif: null })}
                >
                  <X size={14} />
                </IconButton>
              </div>
            )}
            <div className="flex items-end px-0.5">
              <PlainButton
                aria-label={t('explore.comment.gif')}
                className="grid h-12 w-11 shrink-0 place-items-center font-bold text-[11px] text-ink-muted"
                feel="light"
                onClick={() => setPicksGif(true)}
              >
                GIF
              </PlainButton>
              {/* The field's own text is transparent. The same text is shown below it, with coloured mentions. */}
              <div dir={dir} {...langAndDir(text)} className="scrollbar-none my-3 grid max-h-29 flex-1 overflow-y-auto">
                <span aria-hidden="true" className="wrap-anywhere col-start-1 row-start-1 whitespace-pre-wrap">
                  <MentionText text={`${text} `} />
                </span>
                <textarea
                  ref={field}
                  value={text}
                  rows={1}
                  enterKeyHint="send"
                  aria-label={t('explore.comment.placeholder')}
                  placeholder={t('explore.comment.placeholder')}
                  className="wrap-anywhere col-start-1 row-start-1 size-full resize-none overflow-hidden whitespace-pre-wrap bg-transparent text-transparent caret-brand outline-none placeholder:text-ink-faint"
                  onChange={(event) => handleInput(event.target)}
                  onSelect={(event) => setCaret(event.currentTarget.selectionStart)}
                  onKeyDown={(event) => {
                    // Shift+Enter is left to the browser, which adds a line break.
                    if (!isEnter(event) || event.shiftKey) return
                    // Comes before the check, so that Enter adds no line when the comment isn't
                    // ready.
                    event.preventDefault()
                    if (isReady) onSend()
                  }}
                />
              </div>
              <PlainButton
                type="submit"
                aria-label={t('explore.comment.send')}
                disabled={!isReady}
                className={cn(
                  'grid size-12 shrink-0 place-items-center transition active:scale-90',
                  isReady ? 'text-brand' : 'text-ink-faint',
                )}
                // Keeps the keyboard open.
                onPointerDown={(event) => event.preventDefault()}
              >
                <Send size={21} />
              </PlainButton>
            </div>
          </div>
        </div>
      </form>
      <GifPickerSheet open={picksGif} onClose={() => setPicksGif(false)} onPick={(picked) => onChange({ ...draft, gif: picked })} />
    </>
  )
}
