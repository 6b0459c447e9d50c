import { type ReactNode, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { haptic } from '#/core/device/haptics'
import { useCount } from '#/core/i18n/hooks'
import { cutText } from '#/core/text/cutText'
import { langAndDir } from '#/core/text/langAndDir'
import { lengthInForm } from '#/core/text/lineBreaks'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { cutTyped } from '#/ui/kit/fields/cutTyped'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { tokenAt } from './captionToken'
import { type CaptionHit, useCaptionHits } from './useCaptionHits'

const CAPTION_MAX = 220
/** How many characters the server still accepts. */
export const captionRoom = (caption: string): number => CAPTION_MAX - lengthInForm(caption)

interface CaptionFieldProps {
  value: string
  onChange: (text: string) => void
  placeholder: string
  /** Shown below the text, in the same card. */
  children?: ReactNode
}

/** The text field for a post's caption, with suggestions for tags and names. */
export function CaptionField({ value, onChange, placeholder, children }: CaptionFieldProps) {
  const count = useCount()
  const field = useRef<HTMLTextAreaElement>(null)
  const [caret, setCaret] = useState(0)
  const token = tokenAt(value, caret)
  const hits = useCaptionHits(token)
  const updateCaret = () => setCaret(field.current?.selectionStart ?? value.length)

  function handleInput(input: HTMLTextAreaElement): void {
    const { text, caret } = cutTyped(input, input.value.length + Math.min(0, captionRoom(input.value)))
    onChange(text)
    setCaret(caret)
  }

  function insertHit({ insert }: CaptionHit): void {
    if (!token) return
    haptic('select')
    const filled = `${value.slice(0, token.at)}${insert} ${value.slice(caret)}`
    const text = cutText(filled, filled.length + Math.min(0, captionRoom(filled)))
    const place = Math.min(text.length, token.at + insert.length + 1)
    // The field must have the new text before the caret can move there.
    flushSync(() => {
      onChange(text)
      setCaret(place)
    })
    field.current?.focus()
    field.current?.setSelectionRange(place, place)
  }

  return (
    <Card className="px-4 py-3 transition-shadow focus-within:ring-4 focus-within:ring-brand/15">
      <textarea
        ref={field}
        {...langAndDir(value)}
        value={value}
        rows={3}
        aria-label={placeholder}
        placeholder={placeholder}
        className="field-sizing-content max-h-48 min-h-[3lh] w-full resize-none bg-transparent leading-[1.9] outline-none placeholder:text-ink-faint"
        onChange={(event) => handleInput(event.target)}
        onSelect={updateCaret}
      />
      {token && hits.length > 0 && (
        <Scroller className="flex gap-2 py-2">
          {hits.map((hit) => (
            <PlainButton
              key={hit.insert}
              className="hit small flex min-h-9 shrink-0 items-center gap-2 rounded-full bg-fill px-3.5 transition-transform active:scale-95"
              // Keeps the keyboard open.
              onPointerDown={(event) => event.preventDefault()}
              onClick={() => insertHit(hit)}
            >
              {hit.person && <PersonAvatar person={hit.person} size={24} className="-ms-2" />}
              <bdi className="max-w-35 truncate font-medium">{hit.insert}</bdi>
              <bdi className="tiny max-w-24 truncate text-ink-muted">{hit.person ? hit.person.name : count(hit.posts ?? 0)}</bdi>
            </PlainButton>
          ))}
        </Scroller>
      )}
      {children}
    </Card>
  )
}
