/*
 * Shows one ticket message either as a centred note or as a bubble. Events and system messages
 * become notes. The user's own text stays plain, while links and mentions in staff text can be
 * tapped and go through `openPiece`, which picks the way to open them.
 */
import { Flag } from 'lucide-react'
import { openExternally } from '#/core/device/openExternal'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { openUntrustedLink } from '#/core/links/openUntrustedLink'
import { parseTypedUrl } from '#/core/links/parseTypedUrl'
import { langAndDir } from '#/core/text/langAndDir'
import { useWhen } from '#/core/text/useWhen'
import { followInvite } from '#/rewards/invites/followInvite'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { cn } from '#/ui/kit/cn'
import { LinkifiedText } from '#/ui/kit/text/LinkifiedText'
import { useNavigate } from '#/ui/navigation/useNavigate'
import type { TicketMessage } from './ticketsStore'

/**
 * The key type includes null so that `message.event` can be looked up without a check. An event
 * that isn't listed here shows the message's body instead.
 */
const EVENTS = new Map<string | null, TextKey>([
  ['removed', 'ticket.removed'],
  ['reopened', 'ticket.reopened.note'],
  ['closed', 'ticket.closed.byStaff'],
])

/** One message of a ticket. `onReport` is set for messages from the support team. */
export function TicketBubble({ message, onReport }: { message: TicketMessage; onReport?: () => void }) {
  const t = useT()
  const when = useWhen()
  const navigate = useNavigate()
  const { from, event, body, at } = message
  // The event counts more than the sender: a staff message with the event `closed` is a note too,
  // without a report button.
  if (from === 'system' || event !== null) {
    const key = EVENTS.get(event)
    return <li className="small py-1 text-center text-ink-muted">{key ? t(key) : body}</li>
  }
  const isMine = from === 'user'
  function openPiece(kind: string, text: string): void {
    if (kind === 'mention') return void navigate(`/u/${text.slice(1)}`)
    const place = parseTypedUrl(text)
    // Text that doesn't parse as a URL has no target, so tapping it does nothing.
    if (!place) return
    // Exactly one way is taken. Only places inside the app get `navigate`, and whatever is neither
    // inside nor an invite is opened externally.
    if ('inside' in place) openUntrustedLink(place.inside, navigate)
    else if ('invite' in place) void followInvite(place.invite, place)
    else void openExternally(place.outside)
  }
  return (
    <li className={cn('flex max-w-[86%] flex-col', isMine ? 'items-end self-end' : 'items-start self-start')}>
      {!isMine && <span className="tiny px-3 pb-1 font-bold text-ink-muted">{t('ticket.from.staff')}</span>}
      <div
        {...langAndDir(body)}
        className={cn(
          'wrap-anywhere whitespace-pre-line rounded-card px-4 py-2.5',
          isMine ? 'rounded-ee-[7px] bg-cosmic text-white' : 'rounded-es-[7px] border border-line bg-surface shadow-elev-1',
        )}
      >
        {isMine || !body ? body : <LinkifiedText text={body} onOpen={openPiece} tags={[]} />}
      </div>
      <span className="tiny flex min-h-6 items-center gap-1 px-3 text-ink-faint">
        {when(at)}
        {onReport && (
          <IconButton label={t('ticket.report.staff')} className="size-6 text-ink-faint" onClick={onReport}>
            <Flag size={13} />
          </IconButton>
        )}
      </span>
    </li>
  )
}
