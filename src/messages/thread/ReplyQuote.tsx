import { type Translate, useDir, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { langAndDir } from '#/core/text/langAndDir'
import { kindInfo } from '#/messages/kinds'
import type { ReplyRef } from '#/messages/records'
import { loadQuoted } from '#/messages/store/receive/readMessages'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useThreadTools } from './threadTools'

/** Says whose message is quoted. `isReceived`: in a message of the other user. */
export const replyTitle = ({ mine }: ReplyRef, name: string, t: Translate, isReceived = false): string =>
  mine ? t(isReceived ? 'chat.reply.toYou' : 'chat.reply.you') : t('chat.reply.to', { name }).trim()

/** The quoted message in one line. */
export function QuotedLine({ quote }: { quote: ReplyRef }) {
  const t = useT()
  const { label = 'chat.reply.gone', icon, quotesLabel } = kindInfo(quote.kind === 'text' ? undefined : quote.kind)
  const line = (!quotesLabel && quote.text) || t(label)
  const Icon = quotesLabel && icon
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      {Icon && <Icon size={14} className="shrink-0" />}
      <span {...langAndDir(line)} className="min-w-0 truncate">
        {line}
      </span>
    </span>
  )
}

/** Loads the quote of a reply to a message that is older than the loaded ones. */
export function MissingQuote({ threadId, id }: { threadId: number; id: string }) {
  useLoad(() => loadQuoted(threadId, id), [threadId, id])
  return null
}

/** The message that this one replies to. A tap scrolls to it. */
export function ReplyQuote({ quote, isReceived }: { quote: ReplyRef; isReceived: boolean }) {
  const t = useT()
  const { person, jumpTo } = useThreadTools()
  return (
    <PlainButton
      dir={useDir()}
      data-claims="tap"
      className="small -mx-1 mt-0.5 mb-1.5 flex w-[calc(100%+8px)] gap-2 rounded-xl bg-(--tint) px-2 py-1.5 text-start"
      feel="select"
      onClick={() => jumpTo(quote.id)}
    >
      <span className="w-[3px] shrink-0 rounded-full bg-(--accent)" />
      <span className="min-w-0">
        <b className="tiny block truncate">{replyTitle(quote, person.name, t, isReceived)}</b>
        <QuotedLine quote={quote} />
      </span>
    </PlainButton>
  )
}
