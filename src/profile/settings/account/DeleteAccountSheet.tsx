/*
 * Deletes the user's account after they have given a reason and typed a confirmation text. The
 * outer component holds what the sheet itself depends on, while the form holds the input and runs
 * the deletion. The server comes first: only after its success is the event tracked, the phone
 * signed out and the farewell played, so a failed request leaves the session as it was. A user
 * without a way to recover the account is offered to add an address before, in a second sheet.
 */
import { Check, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { useProfileStore } from '#/account/profileStore'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS, failureOf, mayHaveSucceeded } from '#/core/net/request/failure'
import { deleteAccount } from '#/core/session/deleteAccount'
import { hasAccount, isGuest, needsRecovery, useSessionStore } from '#/core/session/sessionStore'
import { signOut } from '#/core/session/signOut'
import { normalizeText } from '#/core/text/normalize'
import { trackEvent } from '#/lib/analytics'
import { rethrowBug } from '#/lib/rethrowBug'
import { scrollIntoSight } from '#/lib/scrollIntoSight'
import { Remaining } from '#/safety/leaving/Remaining'
import { useSendBeforeLeaving } from '#/safety/leaving/useSendBeforeLeaving'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { Input } from '#/ui/kit/fields/Input'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { playFarewell } from '../farewell'
import { IdentityChangeSheet } from './IdentityChangeSheet'

/**
 * Listed in the order shown. Each id completes a `del.reason.…` text key and is passed to
 * deleteAccount unchanged, so renaming one affects more than this list.
 */
const REASONS = ['found', 'nobody', 'harassment', 'noise', 'privacy', 'price', 'other'] as const
type Reason = (typeof REASONS)[number]

/**
 * Counted without the blanks around the note: "no " has 2 characters left and is too short, while
 * "not now" has 7 and is enough.
 */
const MIN_NOTE = 3

/**
 * The spread comes first, so that the text for `refused` replaces the general one.
 */
const ERROR = { ...FAILURE_TEXTS, refused: 'del.refused' } as const

/** The text that the user must type, to prevent an accidental deletion. */
function useConfirmationText(): string {
  const t = useT()
  const username = useSessionStore((session) => session.username)
  const name = useProfileStore((profile) => profile.name.trim())
  return username ? `@${username}` : name || t('del.word')
}

export function DeleteAccountSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  // Kept outside the form because the sheet needs it: while a deletion runs, `onClose` does
  // nothing.
  const [busy, setBusy] = useState(false)
  // Moves this sheet aside while the recovery sheet is open, so the user returns to the form
  // afterwards.
  const [adding, setAdding] = useState(false)
  return (
    <>
      <Sheet open={open} aside={adding} onClose={() => busy || onClose()} title={t('privacy.delete')} tall>
        <Form busy={busy} onBusy={setBusy} onRecovery={() => setAdding(true)} />
      </Sheet>
      <IdentityChangeSheet
        open={open && adding}
        mode="recovery"
        onClose={() => setAdding(false)}
        onDone={(merged) => {
          setAdding(false)
          // The form was about another account.
          if (merged) onClose()
        }}
      />
    </>
  )
}

interface FormProps {
  busy: boolean
  onBusy: (busy: boolean) => void
  /** Adds a recovery email. */
  onRecovery: () => void
}

function Form({ busy, onBusy, onRecovery }: FormProps) {
  const t = useT()
  const handle = useConfirmationText()
  const guest = useSessionStore(isGuest)
  const lacksRecovery = useSessionStore(needsRecovery)
  // Only informs here. Unlike in the sheet for signing out, the button doesn't wait for this list,
  // and until it arrives an empty one is shown.
  const left = useSendBeforeLeaving()
  const [reason, setReason] = useState<Reason | null>(null)
  const [note, setNote] = useState('')
  const [typed, setTyped] = useState('')
  const [error, setError] = useState<TextKey | null>(null)

  const matches = normalizeText(typed) === normalizeText(handle)
  // A reason is required, but a note only for `other`. A note typed before switching to another
  // reason is kept and still handed to deleteAccount.
  const isExplained = reason !== null && (reason !== 'other' || note.trim().length >= MIN_NOTE)

  // On success `busy` stays true, so the sheet can't be closed or the button tapped again while
  // the phone signs out. Only a failure sets it back.
  async function handleDelete(): Promise<void> {
    haptic('warning')
    onBusy(true)
    setError(null)
    try {
      // A guest's phone may not have reached the server yet.
      if (hasAccount()) await deleteAccount(reason, note)
    } catch (error) {
      rethrowBug(error)
      onBusy(false)
      // When the request may have worked in spite of the error, as with a server that keeps
      // answering 503, the text must not claim that the account still exists. Other failures get
      // the text for their kind.
      setError(mayHaveSucceeded(error) ? 'del.failed' : ERROR[failureOf(error)])
      // Returning here is what keeps a failed deletion from going on to the sign-out below.
      return haptic('error')
    }
    // The reason goes only to our own server.
    trackEvent('account_delete')
    // Also reached by a guest whom the server doesn't know. They skip the request, so signing out
    // is all that their deletion consists of.
    await signOut('delete', () => playFarewell('delete'))
  }

  return (
    <div className="flex flex-col gap-5">
      <p className="flex gap-3 rounded-field bg-danger-soft px-4 py-3 text-danger">
        <TriangleAlert aria-hidden="true" size={20} className="mt-0.5 shrink-0" />
        {t(guest ? 'del.guest.warn' : 'privacy.delete.warn')}
      </p>
      {lacksRecovery && (
        <div className="flex flex-col gap-3">
          <p>{t('del.recovery')}</p>
          <Button variant="primary" block disabled={busy} onClick={onRecovery}>
            {t('account.recovery.first')}
          </Button>
        </div>
      )}
      <fieldset disabled={busy}>
        <legend className="h3 pb-2">{t('del.why')}</legend>
        <Card className="divide-y divide-line overflow-hidden">
          {REASONS.map((id) => (
            <label key={id} className="flex min-h-12 cursor-pointer items-center gap-3 px-4 has-focus-visible:bg-fill">
              <input
                type="radio"
                name="reason"
                className="peer sr-only"
                checked={reason === id}
                onChange={() => {
                  haptic('select')
                  setReason(id)
                }}
              />
              <span className="flex-1">{t(`del.reason.${id}`)}</span>
              <span
                aria-hidden="true"
                className={cn(
                  'grid size-5.5 place-items-center rounded-full',
                  reason === id ? 'bg-brand text-on-brand' : 'inset-ring-2 inset-ring-line-strong',
                )}
              >
                {reason === id && <Check size={14} strokeWidth={3} />}
              </span>
            </label>
          ))}
        </Card>
        {reason === 'other' && (
          <div className="pt-3">
            <TextArea
              aria-label={t('del.reason.other')}
              placeholder={t('del.reason.otherPlaceholder')}
              value={note}
              onChange={(event) => setNote(event.target.value)}
            />
          </div>
        )}
      </fieldset>
      <section>
        <h3 className="h3">{t('del.confirm.head')}</h3>
        <p className="small pb-2 text-ink-muted">
          <SentenceWith handle={handle} />
        </p>
        <Input
          ltr
          aria-label={t('del.confirm.body', { handle })}
          placeholder={handle}
          value={typed}
          disabled={busy}
          invalid={typed !== '' && !matches}
          onChange={(event) => setTyped(event.target.value)}
        />
      </section>
      <div className="flex flex-col gap-2">
        <Remaining left={left ?? []} />
        <Button variant="primary" tone="danger" size="lg" block loading={busy} disabled={!isExplained || !matches} onClick={handleDelete}>
          {t(busy ? 'del.busy' : 'privacy.delete.confirm')}
        </Button>
        {error && (
          <p ref={scrollIntoSight} role="alert" className="small scroll-mb-8 text-center text-danger">
            {t(error)}
          </p>
        )}
        {!guest && <p className="small text-center text-ink-muted">{t('del.server')}</p>}
      </div>
    </div>
  )
}

/** The username keeps its own text direction within the sentence: "@sara" instead of "sara@". */
function SentenceWith({ handle }: { handle: string }) {
  const t = useT()
  const [before, after] = t('del.confirm.body', { handle: '\n' }).split('\n')
  return (
    <>
      {before}
      <bdi className="font-bold text-ink">{handle}</bdi>
      {after}
    </>
  )
}
