import { Fragment, type MouseEvent } from 'react'
import { haptic } from '#/core/device/haptics'
import { parseTypedUrl } from '#/core/links/parseTypedUrl'
import { type EmojiRenderer, splitEmoji } from '#/core/text/emoji'
import { langAndDir } from '#/core/text/langAndDir'
import { type LinkKind, type LinkToken, linkTokens, normalizeHashtag } from '#/core/text/linkTokens'
import { CopyChip } from '../buttons/CopyChip'

type OpenKind = Extract<LinkKind, 'link' | 'tag' | 'mention'>

interface LinkifiedTextProps {
  text: string
  /** Called with the tapped part. The screen decides where it leads. */
  onOpen: (kind: OpenKind, text: string) => void
  /** The text is from the app itself, so words that look like codes can be copied. */
  service?: boolean
  emoji?: EmojiRenderer
  /** The keys of the hashtags that can be opened. Without the list, all can. */
  tags?: readonly string[]
}

/** A text written by a user. Links, hashtags, mentions, codes and phone numbers react to taps. */
export function LinkifiedText({ text, onOpen, service = false, emoji, tags }: LinkifiedTextProps) {
  const isOpenable = ({ kind, text: piece }: LinkToken) =>
    kind === 'tag' ? !tags || tags.includes(normalizeHashtag(piece)) : kind !== 'link' || parseTypedUrl(piece) !== null
  const drawPlain = (piece: string) =>
    // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the piece
    (emoji && splitEmoji(piece, emoji)?.map((part, k) => <Fragment key={k}>{part}</Fragment>)) || piece

  const tokens = linkTokens(text, service).map((token) => (isOpenable(token) ? token : { ...token, kind: null }))
  return tokens.map(({ kind, text: piece }, k) => {
    const key = `${k}${kind}`
    if (kind === null) return <Fragment key={key}>{drawPlain(piece)}</Fragment>
    if (kind === 'code' || kind === 'phone') return <CopyChip key={key} text={piece} chip={kind === 'code'} />
    return <OpenPiece key={key} kind={kind} text={piece} onOpen={onOpen} />
  })
}

/** Has its own text direction, so that it doesn't reorder the surrounding text. */
function OpenPiece({ kind, text, onOpen }: { kind: OpenKind; text: string; onOpen: LinkifiedTextProps['onOpen'] }) {
  const open = (event: Pick<MouseEvent, 'preventDefault' | 'stopPropagation'>) => {
    event.preventDefault()
    event.stopPropagation()
    haptic('select')
    onOpen(kind, text)
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: a button can't break over lines
    <span
      role="link"
      tabIndex={0}
      data-claims="tap"
      {...(kind === 'tag' ? langAndDir(text) : { dir: 'ltr' })}
      onClick={open}
      onKeyDown={(event) => event.key === 'Enter' && open(event)}
      className="cursor-pointer font-bold underline underline-offset-2 [overflow-wrap:anywhere]"
    >
      {text}
    </span>
  )
}
