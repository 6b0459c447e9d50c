/*
 * Shows a ticket from the store and keeps it up to date while it is open. `TicketScreen` starts
 * the load and the live subscription, but it draws what the store holds, so loaded answers,
 * realtime replies and the user's own actions all reach `Shown` the same way. The ticket's status
 * then decides what `Shown` offers: a reply bar and a close button, or a way to reopen it.
 */
import { useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { type Translate, useLocale, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { isRefusal } from '#/core/net/request/apiErrors'
import { FAILURE_TEXTS, type Failure } from '#/core/net/request/failure'
import { useWhen } from '#/core/text/useWhen'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { NotFoundScreen } from '#/ui/kit/screens/NotFoundScreen'
import { Screen } from '#/ui/kit/screens/Screen'
import { Badge } from '#/ui/kit/text/Badge'
import { QueueCard } from './QueueCard'
import { ReplyBar } from './ReplyBar'
import { StaffReportSheet } from './StaffReportSheet'
import { TicketBubble } from './TicketBubble'
import { categoryKey } from './ticketCategories'
import { TICKET_TONES, ticketNumber } from './ticketLook'
import { listenForTickets, watchTicket } from './ticketNews'
import { closeTicket, fetchTicket, reopenTicket } from './ticketsApi'
import { type Ticket, type TicketMessage, useTicketsStore } from './ticketsStore'
import { ticketCloseReasonKey } from './ticketTexts'

/** Returns false without an answer. */
async function checkTicket(id: number): Promise<'here' | 'gone' | false> {
  // Turns the outcome into a value that the screen can tell apart. A refusal by the server is a
  // final answer and becomes `gone`. Other errors are thrown again, so that they count as a failed
  // load that can be retried.
  try {
    return (await fetchTicket(id)) ? 'here' : false
  } catch (error) {
    if (isRefusal(error)) return 'gone'
    throw error
  }
}

/** A ticket with all its messages. */
export function TicketScreen({ id: address }: { id: string }) {
  const t = useT()
  // The address comes from the route as text. "12" becomes 12, while "abc" becomes NaN, which is
  // neither loaded nor watched and shows the not-found screen.
  const id = Number(address)
  const isId = Number.isFinite(id)
  const ticket = useTicketsStore(({ thread }) => thread[id])
  // An answer may have come while the app was in the background.
  const { data, failed, reload } = useLoad(isId && (() => checkTicket(id)), [id], { refreshes: true })
  // Calling `listenForTickets` on every run is harmless, because it returns at once if it is
  // already listening. The function from `watchTicket` is the cleanup, so a change of `id` leaves
  // the old channel before the new one is joined.
  useEffect(() => {
    if (!isId) return
    listenForTickets()
    return watchTicket(id)
  }, [id, isId])

  // This comes before the checks for failure, so a ticket that is already in the store stays
  // visible when reading it again fails.
  if (ticket) return <Shown ticket={ticket} />
  const isGone = !isId || data === 'gone'
  // Only a failed load gets a retry. Asking again wouldn't help with an address that isn't a
  // number or a ticket that the server refuses.
  if (isGone || failed) return <NotFoundScreen title={t('ticket.gone')} onRetry={isGone ? undefined : reload} />
  return (
    <Screen title={t('support.title')}>
      <ListSkeleton rows={4} faces className="-mx-3" />
    </Screen>
  )
}

const showFailure = (t: Translate, why: Failure) => pushAlert({ id: 'ticket-failed', tone: 'warning', title: t(FAILURE_TEXTS[why]) })

function Shown({ ticket }: { ticket: Ticket }) {
  const t = useT()
  const { id, subject, status, messages = [] } = ticket
  // The message that is being reported, or null if there is none. Closing the sheet sets it back
  // to null.
  const [reported, setReported] = useState<TicketMessage | null>(null)

  const box = useRef<HTMLDivElement>(null)
  const last = messages.at(-1)?.id
  // The id of the message that was last scrolled to. It is a ref because changing it must not
  // render the screen again.
  const shown = useRef<number>(undefined)
  // Scrolls to the newest message.
  useEffect(() => {
    // An empty thread doesn't count as shown, so the first messages to arrive still appear without
    // an animation.
    if (last === undefined) return
    // If the thread opens with message 5 as its last, it jumps there at once. When message 6
    // arrives, `shown` is 5, so the scroll follows `scrollBehavior()`. A new render with the same
    // last id doesn't move the list.
    box.current?.scrollTo({ top: box.current.scrollHeight, behavior: shown.current === undefined ? 'instant' : scrollBehavior() })
    shown.current = last
  }, [last])

  const [closing, setClosing] = useState(false)
  // Changes nothing in the ticket here. The button and the footer follow `status`, so they switch
  // once the store has the closed ticket.
  async function confirmAndClose(): Promise<void> {
    haptic('select')
    setClosing(true)
    const closed = await closeTicket(id)
    setClosing(false)
    haptic(closed.ok ? 'success' : 'error')
    if (closed.ok) pushAlert({ id: 'ticket-closed', tone: 'success', title: t('support.state.closedToast') })
    else showFailure(t, closed.why)
  }

  return (
    <Screen
      ref={box}
      title={subject}
      action={
        status !== 'closed' && (
          <Button variant="tonal" tone="success" size="sm" className="me-2 rounded-full" loading={closing} onClick={confirmAndClose}>
            {t('ticket.close')}
          </Button>
        )
      }
      footer={status === 'closed' ? <Reopen ticket={ticket} /> : <ReplyBar id={id} />}
    >
      <StateCard ticket={ticket} />
      <ol role="log" className="flex flex-col gap-2">
        {messages.map((message) => (
          <TicketBubble key={message.id} message={message} onReport={message.from === 'staff' ? () => setReported(message) : undefined} />
        ))}
      </ol>
      <StaffReportSheet ticketId={id} message={reported} onClose={() => setReported(null)} />
    </Screen>
  )
}

function StateCard({ ticket }: { ticket: Ticket }) {
  const t = useT()
  const locale = useLocale()
  const when = useWhen()
  // The defaults cover fields that the ticket may lack. Without a rank it counts as 2, which is
  // not a priority, since that needs 1 or less. `eta_hours` has no default here because it falls
  // back to the usual reply time in `meta`, and then to 24.
  const { category, status, at, ahead = 0, reading_until = null, eta_hours, queue_rank = 2 } = ticket
  const { meta } = useTicketsStore()
  // Stays falsy if the user closed the ticket or the reason has no text. The sentence about the
  // reason is then left out.
  const reason = ticket.closed_by_staff && ticketCloseReasonKey(ticket.close_reason)
  return (
    <Card className="flex flex-col gap-3 p-4">
      <div className="flex items-center justify-between gap-3">
        <span className="small min-w-0 truncate text-ink-muted">
          <b className="text-ink">{ticketNumber(ticket, locale)}</b>{' '}
          {t('support.ticket.meta', { cat: t(categoryKey(category)), when: when(at) })}
        </span>
        <Badge tone={TICKET_TONES[status]} className="font-bold">
          {t(`ticket.state.${status}`)}
        </Badge>
      </div>
      {status === 'closed' && (
        <p>
          {t(ticket.closed_by_staff ? 'ticket.closed.byStaff' : 'ticket.closed.note')}
          {reason && ` ${t('ticket.closed.reason', { r: t(reason) })}`}
        </p>
      )}
      {/* The queue is irrelevant once there is a reply. */}
      {status === 'open' && (
        <QueueCard
          ahead={ahead}
          readingUntil={reading_until}
          hours={eta_hours ?? meta.replyHours.normal ?? 24}
          priority={queue_rank <= 1}
        />
      )}
    </Card>
  )
}

function Reopen({ ticket: { id, can_reopen } }: { ticket: Ticket }) {
  const t = useT()
  const [busy, setBusy] = useState(false)
  // The hooks have to stay above this return, because `can_reopen` may change between two renders
  // and React needs the same hooks each time.
  if (!can_reopen) return <p className="small py-2 text-center text-balance text-ink-muted">{t('ticket.reopen.expired')}</p>
  async function reopen(): Promise<void> {
    haptic('select')
    setBusy(true)
    // The result is `ok`, `expired` or a failure code. `expired` has its own text, so it must be
    // sorted out before `showFailure`, which only knows failure codes.
    const outcome = await reopenTicket(id)
    setBusy(false)
    if (outcome === 'expired') pushAlert({ id: 'ticket-reopen', tone: 'warning', title: t('ticket.reopen.expired') })
    else if (outcome !== 'ok') showFailure(t, outcome)
  }
  return (
    <Button size="lg" block loading={busy} onClick={reopen}>
      {t('ticket.reopen')}
    </Button>
  )
}
