/*
 * Takes a support request through three stages: picking a category, typing a subject and body, and
 * watching the send. The stage on screen is derived, first from `filing` and then from `category`,
 * so a running or finished send hides the form. The typed text lives in a form draft, and
 * `useFiling` works under the same draft name. A refused ticket leaves through `onEdit` and is
 * expected back as `draft`, while other failures can be sent again from here.
 */
import { ArrowLeft } from 'lucide-react'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { useSanctionGuard } from '#/core/access/sanctionSheet'
import { useNum, useT } from '#/core/i18n/hooks'
import { useFormDraft } from '#/core/storage/formDrafts'
import { Button } from '#/ui/kit/buttons/Button'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { Input } from '#/ui/kit/fields/Input'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useBackClose } from '#/ui/navigation/backStack'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { CategoryRow } from './CategoryRow'
import { FaqAnswerCard } from './FaqAnswerCard'
import { faqEntry } from './faqEntries'
import { SendResult } from './SendResult'
import { TICKET_CATEGORIES, type TicketCategory, ticketCategory } from './ticketCategories'
import { draftForm, type UnsentTicket } from './ticketDrafts'
import { useTicketsStore } from './ticketsStore'
import { useFiling } from './useFiling'
import { useReplyHours } from './useReplyHours'

/**
 * The lower bounds are checked on trimmed text, the upper ones are handed to the fields as
 * `maxLength`. A subject of "ab " trims to 2 characters, which is below 3, so the send button
 * stays disabled.
 */
const SUBJECT = { least: 3, most: 120 }
const BODY = { least: 10, most: 2000 }
/**
 * `category` is a plain string here, not a known id, so it has to pass through `ticketCategory`
 * before the sheet can use it.
 */
type Written = { subject: string; body: string; category?: string }
const NOTHING: Written = { subject: '', body: '' }
/**
 * Picks out the written fields only, so that the ticket's `tapKey` doesn't end up in the form's
 * text.
 */
const textOf = ({ subject, body, category }: UnsentTicket): Written => ({ subject, body, category })

interface NewTicketSheetProps {
  open: boolean
  /** The preselected category. */
  seed?: TicketCategory['id']
  /** An unsent ticket that the user wants to change. */
  draft?: UnsentTicket
  /** Receives a ticket that the server has just refused, which becomes `draft`. */
  onEdit: (refused: UnsentTicket) => void
  onClose: () => void
}

/** Lets the user write to support: first the category, then the text. What they have written stays until it is sent. */
export function NewTicketSheet({ open, seed, draft, onEdit, onClose }: NewTicketSheetProps) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  // These counts only drive the notice above the form. With `openMax` at 3, it appears from
  // `openTotal` 3 on, not at 2. The send button looks at the text lengths alone.
  const { openTotal, openMax } = useTicketsStore(({ meta }) => meta)
  useSanctionGuard(open ? 'support' : null, onClose)
  // A draft outranks a seed. The seed "bug" gives "ticket:bug", and without either the name is
  // "ticket", so a text begun as a bug report doesn't mix with one begun from the general button.
  const form = draft ? draftForm(draft) : seed ? `ticket:${seed}` : 'ticket'
  const { filing, send, sendAgain, clear } = useFiling(form, draft?.tapKey)
  const [category, setCategory] = useState<TicketCategory | null>(null)
  // Going back from the fields leads to the category list instead of closing the sheet. It no
  // longer applies once `filing` is set, because the fields are off the screen by then.
  useBackClose(open && category !== null && !filing, () => setCategory(null))
  const [text, write] = useFormDraft<Written>(form, draft ? textOf(draft) : NOTHING)
  const [wasOpen, setWasOpen] = useState(false)
  // Sets state during rendering instead of in an effect, so React renders again before it shows
  // anything, and a reopened sheet doesn't flash its previous stage. `setWasOpen` has to be part
  // of this: without it the condition would stay true and the component would render endlessly.
  if (open !== wasOpen) {
    setWasOpen(open)
    if (open) {
      // The seed wins over the category that was stored with the text. An id that `ticketCategory`
      // doesn't know ends as null, which shows the category list. This runs on opening only, so
      // the content stays as it is while the sheet closes.
      setCategory(ticketCategory(seed ?? text.category ?? '') ?? null)
      clear()
    }
  }

  const subject = text.subject.trim()
  const body = text.body.trim()
  // Tells a refusal from other failures, since the main button differs: a refused ticket goes back
  // to editing, any other failure is sent again with `sendAgain`.
  const isRefused = filing?.state === 'failed' && filing.why === 'refused'
  const isReady = subject.length >= SUBJECT.least && body.length >= BODY.least

  // The id is also written to the draft straight away, so reopening the sheet without a seed
  // returns to this category even if nothing has been typed yet.
  function chooseCategory(next: TicketCategory): void {
    setCategory(next)
    write({ category: next.id })
  }

  /** Opens the ticket, or lets the user correct it or send it again. */
  function handleMainButton(): void {
    if (filing?.state === 'filed') {
      onClose()
      navigate(`/settings/support/${filing.ticket.id}`)
    } else if (isRefused) {
      // `clear` is needed here because the sheet is still open: if the parent answers by setting
      // `open` to true again, as the help screen does, the reset on opening above doesn't run, and
      // the result would stay on screen.
      clear()
      // The ticket keeps its `tapKey`, which `useFiling` receives again once the ticket comes back
      // as `draft`.
      onEdit({ ...filing.fields, tapKey: filing.tapKey })
    } else void sendAgain()
  }

  const title = t(category ? `ticket.cat.${category.id}` : 'support.ticket.new')
  return (
    <Sheet
      open={open}
      onClose={onClose}
      size={0.9}
      tone="grouped"
      title={title}
      header={
        filing ? null : (
          <header className="relative flex min-h-9 items-center justify-center px-14 pb-3">
            {category && (
              <IconButton label={t('ticket.cat.back')} className="absolute! start-3 -top-2 size-11" onClick={() => setCategory(null)}>
                <ArrowLeft size={20} className="mirror" />
              </IconButton>
            )}
            <h2 className="h2 truncate">{title}</h2>
          </header>
        )
      }
      footer={
        filing ? (
          <Button variant="primary" size="lg" block disabled={filing.state === 'sending'} onClick={handleMainButton}>
            {t(isRefused ? 'ticket.draft.edit' : filing.state === 'failed' ? 'ticket.send.retry' : 'ticket.view')}
          </Button>
        ) : (
          category && (
            <Button variant="primary" size="lg" block disabled={!isReady} onClick={() => send({ category: category.id, subject, body })}>
              {t('support.ticket.send')}
            </Button>
          )
        )
      }
    >
      {!filing && openTotal >= openMax && (
        <p role="status" className="mb-3 rounded-field bg-danger-soft px-4 py-3 text-danger">
          {t('ticket.limit', { n: num(openMax) })}
        </p>
      )}
      <Step key={filing ? 'filing' : category?.id}>
        {filing ? (
          <div className="grid min-h-[52dvh] place-items-center">
            <SendResult filing={filing} />
          </div>
        ) : category ? (
          <Fields category={category} text={text} onChange={(change) => write({ ...change, category: category.id })} />
        ) : (
          <ListGroup title={t('ticket.cat.intro')}>
            {TICKET_CATEGORIES.map((option) => (
              <CategoryRow key={option.id} category={option} onPick={() => chooseCategory(option)} />
            ))}
          </ListGroup>
        )}
      </Step>
    </Sheet>
  )
}

/** One step of the sheet. It takes the focus, because the button that led here is gone. */
function Step({ children }: { children: ReactNode }) {
  // The box gets `tabIndex` -1, which lets code focus it without making it a stop for the Tab key.
  const box = useRef<HTMLDivElement>(null)
  // Runs once per mount. It still covers each change of stage, because the sheet gives `Step` a
  // key that changes between the list, a category and the filing, which makes React mount a new
  // one. Without that key, the focus would move only the first time.
  useEffect(() => box.current?.focus({ preventScroll: true }), [])
  return (
    <div ref={box} tabIndex={-1} className="outline-none">
      {children}
    </div>
  )
}

interface FieldsProps {
  category: TicketCategory
  text: Written
  /**
   * Receives only the field that has changed. The sheet adds the category before it writes to the
   * draft.
   */
  onChange: (change: Partial<Written>) => void
}

/**
 * The hint about the minimum length appears only once the subject has some text: "a" shows it,
 * while an empty field or one with spaces alone doesn't. For an urgent category, the note on
 * urgency takes the place of the usual reply promise.
 */
function Fields({ category, text, onChange }: FieldsProps) {
  const t = useT()
  const num = useNum()
  const { gold, promise } = useReplyHours()
  return (
    <div className="flex flex-col gap-3">
      {category.faq && (
        <>
          <FaqAnswerCard entry={faqEntry(category.faq)} />
          <p className="small px-1 text-ink-muted">{t('ticket.cat.maybeAnswered')}</p>
        </>
      )}
      <Input
        aria-label={t('support.ticket.subject')}
        placeholder={t('support.ticket.subject')}
        maxLength={SUBJECT.most}
        hint={
          text.subject.trim() && text.subject.trim().length < SUBJECT.least ? t('common.atLeast', { n: num(SUBJECT.least) }) : undefined
        }
        value={text.subject}
        onChange={(event) => onChange({ subject: event.target.value })}
      />
      <TextArea
        rows={6}
        aria-label={t('support.ticket.body')}
        placeholder={t('support.ticket.body')}
        minLength={BODY.least}
        maxLength={BODY.most}
        value={text.body}
        onChange={(event) => onChange({ body: event.target.value })}
      />
      {category.urgent ? (
        <p className="rounded-field bg-danger-soft px-4 py-3 text-danger">{t('ticket.cat.urgentNote')}</p>
      ) : (
        <p className={gold ? 'small px-1 text-gold' : 'small px-1 text-ink-muted'}>{promise}</p>
      )}
    </div>
  )
}
