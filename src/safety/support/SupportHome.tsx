/*
 * Brings together the ways to get help: a search in the common questions, the user's own tickets,
 * a short list of questions, and the sheet for a new ticket. The screen owns the query and the
 * state of that sheet, and its parts ask for the sheet through callbacks. Tickets reach the list
 * through the shared store, which `loadTickets` and `loadMoreTickets` keep filled, while unsent
 * ones come from `useTicketDrafts`.
 */
import { Bug, CircleCheck, Globe, Library, MessageCircleQuestion, PenLine, Ticket as TicketIcon } from 'lucide-react'
import { useEffect, useState } from 'react'
import { WEBSITE } from '#/core/build/addresses'
import { openExternally } from '#/core/device/openExternal'
import { useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { langAndDir } from '#/core/text/langAndDir'
import { useWhen } from '#/core/text/useWhen'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { SearchInput } from '#/ui/kit/fields/SearchInput'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { NothingFound } from '#/ui/kit/pictures/drawings'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Screen } from '#/ui/kit/screens/Screen'
import { useScrollRestoration } from '#/ui/kit/scrolling/useScrollRestoration'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { FailedDraftRow } from './FailedDraftRow'
import { FaqAnswerCard } from './FaqAnswerCard'
import { FaqItem } from './FaqItem'
import { FAQ, type FaqId, findFaqAnswer } from './faqEntries'
import { NewTicketSheet } from './NewTicketSheet'
import { categoryKey, type TicketCategory } from './ticketCategories'
import type { UnsentTicket } from './ticketDrafts'
import { TICKET_TONES } from './ticketLook'
import { listenForTickets } from './ticketNews'
import { loadMoreTickets, loadTickets, useTicketDrafts } from './ticketsApi'
import { type Ticket, useTicketsStore } from './ticketsStore'
import { useReplyHours } from './useReplyHours'

const ICON_SIZE = 19
const CONTACT_PAGE = `https://${WEBSITE}/contact`

/** The help screen: answers to common questions, and a way to contact the support team. */
export function SupportHome() {
  const t = useT()
  const [query, setQuery] = useState('')
  // Spread into `NewTicketSheet`. Closing changes only `open` and keeps seed and draft, so the
  // sheet doesn't switch to another form's text while it disappears.
  const [sheet, setSheet] = useState<{ open: boolean; seed?: TicketCategory['id']; draft?: UnsentTicket }>({ open: false })
  // Replaces the whole state, so neither a seed nor a draft is left over from the last opening:
  // after a bug report, the general button starts without a category again. Callers wrap it in a
  // function of their own, since a click event passed on as the first argument would become the
  // seed.
  const openNewTicket = (seed?: TicketCategory['id']) => setSheet({ open: true, seed })
  // Also receives a ticket that was refused while the sheet is open. In that case `open` stays
  // true and only the draft changes.
  const editDraft = (draft: UnsentTicket) => setSheet({ open: true, draft })

  // The function itself is the effect, so whatever it returns is what React calls for cleaning up
  // when the screen is left.
  useEffect(listenForTickets, [])
  useLoad(loadTickets, [])

  // The search answers from two characters on, not counting spaces around them: "a " is still too
  // short. The answer is added above the rest of the screen and hides nothing.
  return (
    <Screen
      ref={useScrollRestoration()}
      title={t('support.title')}
      bar={
        <SearchInput
          icon={<MessageCircleQuestion size={18} aria-hidden="true" />}
          label={t('support.ask.placeholder')}
          value={query}
          onChange={setQuery}
        />
      }
    >
      {query.trim().length > 1 && <Found query={query} onWrite={() => openNewTicket()} />}
      <NewTicketCard onPress={() => openNewTicket()} />
      <Mine onEdit={editDraft} />
      <Questions />
      <ListGroup>
        <ListRow
          icon={<Bug size={ICON_SIZE} />}
          tone="danger"
          title={t('support.bug')}
          hint={t('support.bug.hint')}
          onClick={() => openNewTicket('bug')}
        />
        <ListRow
          icon={<Globe size={ICON_SIZE} />}
          tone="diamond"
          title={t('support.contact')}
          hint={t('support.contact.hint')}
          onClick={() => void openExternally(CONTACT_PAGE)}
        />
      </ListGroup>
      <NewTicketSheet {...sheet} onEdit={editDraft} onClose={() => setSheet({ ...sheet, open: false })} />
    </Screen>
  )
}

/** The best answer to the query, or a button to contact support. */
function Found({ query, onWrite }: { query: string; onWrite: () => void }) {
  const t = useT()
  // Without a matching entry, the user is offered a new ticket. It opens without a category, and
  // the query isn't carried over, because `onWrite` takes no arguments.
  const entry = findFaqAnswer(query, t)
  return (
    <div role="status">
      {entry ? (
        <FaqAnswerCard entry={entry} />
      ) : (
        <EmptyState
          small
          drawing={<NothingFound />}
          title={t('support.ask.none')}
          text={t('support.ask.none.sub')}
          action={{ label: t('support.ticket.new'), onPress: onWrite }}
        />
      )}
    </div>
  )
}

function NewTicketCard({ onPress }: { onPress: () => void }) {
  const t = useT()
  const num = useNum()
  // `priority` is needed only for the line that advertises the faster reply, which users with
  // `gold` don't see.
  const { gold, priority, promise } = useReplyHours()
  return (
    <PlainButton
      data-row="ticket"
      className="kv-focusable flex w-full items-center gap-4 rounded-card border-[1.5px] border-brand/55 bg-surface p-4 text-start shadow-elev-1 transition-transform duration-150 ease-kv active:scale-98"
      feel="medium"
      onClick={onPress}
    >
      <IconTile className="size-12 rounded-[16px]">
        <PenLine size={22} />
      </IconTile>
      <span className="min-w-0 flex-1">
        <b className="h2 block">{t('support.ticket.new')}</b>
        <span className={cn('small block text-pretty', gold ? 'text-gold' : 'text-ink-muted')}>{promise}</span>
        {!gold && <span className="tiny block text-pretty text-gold">{t('support.eta.upsell', { h: num(priority) })}</span>}
      </span>
    </PlainButton>
  )
}

/** The user's tickets, including unsent ones. */
function Mine({ onEdit }: { onEdit: (draft: UnsentTicket) => void }) {
  const t = useT()
  const num = useNum()
  const { rows, cursor, meta, state } = useTicketsStore()
  // Listed before the tickets and independent of loading them: if the list fails to load, only the
  // tickets give way to the error, and the drafts can still be edited.
  const drafts = useTicketDrafts()
  // Keeps the error state visible while its retry is running.
  const [retrying, setRetrying] = useState(false)
  const isLost = state === 'error' || retrying
  // Hides the whole section while there is nothing to show, which includes the first loading. An
  // error counts as something to show, so the user can retry even with an empty list. Hooks have
  // to stay above this return, because React needs the same ones in each render.
  if (!drafts.length && !rows.length && !isLost) return null
  async function retry(): Promise<void> {
    setRetrying(true)
    // The result isn't read here. If loading fails again, the `state` in the store keeps the error
    // visible after `retrying` is reset.
    await loadTickets()
    setRetrying(false)
  }
  // The button for more tickets depends on `cursor` alone, so it disappears once the store has
  // none. The number of open tickets is left out when it is 0.
  return (
    <div className="flex flex-col gap-2">
      <ListGroup title={t('support.mine')} hint={meta.openTotal > 0 && t('support.openCount', { n: num(meta.openTotal) })}>
        {drafts.map((draft) => (
          <FailedDraftRow key={draft.tapKey} draft={draft} onEdit={() => onEdit(draft)} />
        ))}
        {isLost ? <OfflineState onRetry={retry} /> : rows.map((ticket) => <TicketRow key={ticket.id} ticket={ticket} />)}
      </ListGroup>
      {cursor && (
        <Button variant="ghost" className="self-center" loading={state === 'loading'} onClick={loadMoreTickets}>
          {t('ticket.more')}
        </Button>
      )}
    </div>
  )
}

function TicketRow({ ticket }: { ticket: Ticket }) {
  const t = useT()
  const when = useWhen()
  const navigate = useNavigate()
  const { id, subject, category, status, last_reply_at } = ticket
  // Colours both the icon and the badge, so they can't disagree. A new status needs a tone in
  // `TICKET_TONES` and a text named "ticket.state." plus the status.
  const tone = TICKET_TONES[status]
  // The subject gets its own language and direction, because users may write in another language
  // than that of the interface.
  return (
    <ListRow
      icon={status === 'closed' ? <CircleCheck size={ICON_SIZE} /> : <TicketIcon size={ICON_SIZE} />}
      tone={tone}
      title={<span {...langAndDir(subject)}>{subject}</span>}
      hint={t('support.ticket.meta', { cat: t(categoryKey(category)), when: when(last_reply_at) })}
      badge={t(`ticket.state.${status}`)}
      badgeTone={tone}
      onClick={() => navigate(`/settings/support/${id}`)}
    />
  )
}

function Questions() {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  // Holds one id, so at most one answer is open: opening another closes the first, and a tap on
  // the open one sets this to null.
  const [opened, setOpened] = useState<FaqId | null>(null)
  // Shows only the entries marked `top`. The number beside the link to all questions counts the
  // full `FAQ`, including those listed here.
  return (
    <ListGroup title={t('support.faq')}>
      {FAQ.filter(({ top }) => top).map((entry) => (
        <FaqItem
          key={entry.id}
          entry={entry}
          open={opened === entry.id}
          onToggle={() => setOpened(opened === entry.id ? null : entry.id)}
        />
      ))}
      <ListRow
        icon={<Library size={ICON_SIZE} />}
        title={t('faq.all')}
        hint={t('faq.all.hint', { n: num(FAQ.length) })}
        onClick={() => navigate('/settings/support/faq')}
      />
    </ListGroup>
  )
}
