/*
 * Handles the code of the friend who invited this user, from typing it to seeing the reward's
 * conditions. InviterCode picks one view from the stores: the recorded invitation, a code still
 * held, the entry field, or the reason why entry is closed. CodeEntry parses the input, redeems it
 * and passes the result up. After a success it hydrates the invite store, and the `mine` that this
 * brings replaces the field with MyInvite.
 */
import { Check, ClipboardPaste, Hourglass, Info } from 'lucide-react'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { useNow } from '#/core/clock/useNow'
import { canReadClipboard, readClipboard } from '#/core/device/clipboard'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { parseInvite } from '#/core/links/inviteText'
import { FAILURE_TEXTS, type Failure, failureOf, isFailure } from '#/core/net/request/failure'
import { isolateName } from '#/core/text/isolate'
import { daysUntil, HOUR } from '#/lib/time'
import { Button } from '#/ui/kit/buttons/Button'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { Input } from '#/ui/kit/fields/Input'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { conditionsOf, needText, unmetConditions } from './inviteConditions'
import { useInviteSheet } from './inviteSheetStore'
import { hydrateInvite, useInviteStore } from './inviteStore'
import { ConditionMark } from './PendingInvites'
import { heldCode, type ReferralOutcome, redeemCode, useReferralStore } from './referralStore'

/** The result of entering a code. `bad`: it isn't a code. After a `Failure`, the server hasn't decided. */
type Outcome = ReferralOutcome | 'bad' | Failure

/** Lets a new user enter the code of the friend who invited them. Afterwards it shows the result. */
export function InviterCode() {
  const t = useT()
  // The order of the views matters. A recorded invitation wins over everything, and a held code
  // hides the field, so that a second code can't be entered while the first one is undecided.
  const { mine, canRedeem } = useInviteStore()
  const { outcome, seen } = useReferralStore()
  const kept = useReferralStore(heldCode)
  // Kept here and not in CodeEntry, so it survives when MyInvite replaces the field and the effect
  // below can still scroll to the new view.
  const [answer, setAnswer] = useState<Outcome | null>(null)
  const box = useRef<HTMLDivElement>(null)
  // It is at the end of a long sheet, and grows with the message.
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls again when the recorded invitation replaces the field
  useEffect(() => {
    // Without an answer nothing moves, so opening the sheet doesn't jump to its end. 'nearest'
    // also leaves the page alone if the box is already in view.
    if (answer) box.current?.scrollIntoView({ block: 'nearest' })
  }, [answer, mine])
  // Only these two outcomes have a message once entry is impossible. For others the box stays
  // empty, and `empty:hidden` removes it so that it leaves no gap in the sheet.
  const isClosed = outcome === 'window' || outcome === 'device'
  return (
    <div ref={box} className="scroll-mb-4 empty:hidden">
      {mine ? (
        <MyInvite />
      ) : kept ? (
        <p role="status" className="small flex gap-2.5 rounded-field bg-brand-soft px-3.5 py-3">
          <Hourglass aria-hidden="true" size={18} className="mt-0.5 shrink-0 text-brand" />
          {t('invite.mine.kept', { code: kept })}
        </p>
      ) : canRedeem ? (
        <CodeEntry answer={answer} onAnswer={setAnswer} />
      ) : (
        isClosed && (
          <Notice tone="warn" onDismiss={seen}>
            {t(`invite.mine.err.${outcome}`)}
          </Notice>
        )
      )}
    </div>
  )
}

interface CodeEntryProps {
  /** The result of the last code. */
  answer: Outcome | null
  /**
   * Null clears the result.
   */
  onAnswer: (answer: Outcome | null) => void
}

function CodeEntry({ answer: result, onAnswer: setResult }: CodeEntryProps) {
  const t = useT()
  const num = useNum()
  const { redeemUntil, windowDays } = useInviteStore()
  // An outcome recorded in the store, which may come from a code that wasn't entered in this
  // field.
  const stored = useReferralStore(({ outcome }) => outcome)
  // Read once at mounting. If the flag changes later, the field doesn't open or close by itself.
  const [open, setOpen] = useState(() => useInviteSheet.getState().entersCode)
  const [value, setValue] = useState('')
  const [busy, setBusy] = useState(false)
  const [inviter, setInviter] = useState('')
  const now = useNow(HOUR, redeemUntil)
  // Null means that no deadline is known, and the hint then names the general number of days.
  // Otherwise 3 shows three days left, while 1 or less shows the text for the last day.
  const left = redeemUntil === null ? null : daysUntil(redeemUntil, now)
  // A result from this field goes before the stored one. The warning leaves out 'ok', and the
  // success message needs a local `result`, so a stored 'ok' shows nothing here. 'offline' has its
  // own text for invites, while other failures use the general ones.
  const shown = result ?? stored
  const form = useRef<HTMLFormElement>(null)
  useEffect(() => {
    if (open) form.current?.scrollIntoView({ block: 'nearest' })
  }, [open])

  /** The message refers to the previous code. */
  function dismissResult(): void {
    // Both sources must be cleared. With only the local one gone, `shown` would fall back to the
    // stored outcome and the message would stay.
    setResult(null)
    useReferralStore.getState().seen()
  }

  async function submitCode(): Promise<void> {
    // The form's Enter key and the button both lead here, so a second call during a request has to
    // be ignored.
    if (busy) return
    const code = parseInvite(value)
    // Text that holds no code is answered at once, without a request.
    if (!code) {
      setResult('bad')
      return haptic('warning')
    }
    setBusy(true)
    // A rejected request becomes a failure string here instead of an exception. So the line that
    // ends `busy` runs in both cases, and the type of `answer` tells them apart.
    const answer = await redeemCode(code, 'manual').catch(failureOf)
    setBusy(false)
    if (typeof answer === 'string') {
      // The field keeps its text, so the user can send the same code again.
      setResult(answer)
      return haptic('error')
    }
    setResult(answer.outcome)
    const { outcome, receipt } = answer
    // The name may be missing at any level of the receipt. An empty one selects the message
    // without a name.
    setInviter(receipt?.referrer?.name?.trim() ?? '')
    haptic(outcome === 'ok' ? 'success' : 'warning')
    // After these two the field is finished with: it is emptied and closed, and the store is
    // loaded again without waiting. Any other outcome leaves the code in place to be corrected.
    if (outcome === 'ok' || outcome === 'already') {
      setValue('')
      setOpen(false)
      void hydrateInvite()
    }
  }

  async function pasteCode(): Promise<void> {
    const text = await readClipboard()
    // An empty or unreadable clipboard changes nothing, not even the message on screen.
    if (!text) return
    const code = parseInvite(text)
    // Must come before the new result is set, because it would otherwise wipe out the 'bad' set
    // below. Text without a code leaves the typed value as it was.
    dismissResult()
    if (code) setValue(code)
    else setResult('bad')
  }

  return (
    <div className="flex flex-col gap-2.5">
      {open ? (
        <form
          ref={form}
          className="flex scroll-mb-4 flex-col gap-2.5"
          onSubmit={(event) => {
            // Keeps the browser from submitting the form itself, which would load the page anew.
            event.preventDefault()
            void submitCode()
          }}
        >
          <Input
            autoFocus
            ltr
            aria-label={t('invite.mine.open')}
            placeholder={t('invite.mine.placeholder')}
            autoCapitalize="characters"
            autoCorrect="off"
            enterKeyHint="done"
            className="text-center font-bold tracking-[0.2em]"
            value={value}
            onChange={(event) => {
              setValue(event.target.value)
              // An edited code no longer matches the message, so typing removes it.
              dismissResult()
            }}
            suffix={
              canReadClipboard() && (
                <IconButton label={t('invite.mine.paste')} className="-me-2" onClick={pasteCode}>
                  <ClipboardPaste size={19} />
                </IconButton>
              )
            }
          />
          <Button block variant="tonal" loading={busy} onClick={submitCode}>
            {t('invite.mine.save')}
          </Button>
        </form>
      ) : (
        <PlainButton
          className="flex min-h-15.5 items-center gap-3 rounded-card border-[1.5px] border-line-strong border-dashed px-4 py-2.5 text-start"
          feel="light"
          onClick={() => setOpen(true)}
        >
          <span className="min-w-0 flex-1">
            <span className="h3 block">{t('invite.mine.have')}</span>
            <span className="tiny block text-ink-muted">
              {left === null
                ? t('invite.mine.hint', { days: num(windowDays) })
                : left <= 1
                  ? t('invite.mine.lastDay')
                  : t('invite.mine.left', { n: num(left) })}
            </span>
          </span>
          <span className="small shrink-0 font-bold text-brand">{t('invite.mine.open')}</span>
        </PlainButton>
      )}
      {shown && shown !== 'ok' && (
        <Notice tone="warn" onDismiss={dismissResult}>
          {t(isFailure(shown) && shown !== 'offline' ? FAILURE_TEXTS[shown] : `invite.mine.err.${shown}`)}
        </Notice>
      )}
      {result === 'ok' && (
        <Notice tone="ok" onDismiss={() => setResult(null)}>
          <b className="block">{inviter ? t('invite.mine.done', { name: isolateName(inviter) }) : t('invite.mine.doneAnon')}</b>
          {t('invite.mine.next')}
        </Notice>
      )}
    </div>
  )
}

/** The code with which the user joined, and the missing conditions for its reward. */
function MyInvite() {
  const t = useT()
  const num = useNum()
  const { mine, minLevel } = useInviteStore()
  // Placed after the hooks, which React must call in the same order on each render. It also rules
  // out null for the lines below.
  if (!mine) return null
  const { state, code, progress } = mine
  const paid = state === 'qualified'
  // Every state other than 'qualified' and 'pending_review' counts as waiting, including one this
  // code doesn't know. The list of conditions appears only then.
  const waits = !paid && state !== 'pending_review'
  const unmet = unmetConditions(progress)
  return (
    <Card className="p-4">
      <div className="flex items-center gap-3">
        <IconTile tone={paid ? 'success' : 'brand'}>{paid ? <Check size={20} /> : <Hourglass size={19} />}</IconTile>
        <span className="min-w-0 flex-1">
          <span className="tiny block text-ink-muted">{t('invite.mine.state')}</span>
          <span className="h3 block">{t(paid ? 'invite.mine.paid' : waits ? 'invite.mine.waiting' : 'invite.mine.review')}</span>
        </span>
        <bdi dir="ltr" className="small font-bold text-ink-muted tracking-[0.15em]">
          {code}
        </bdi>
      </div>
      {waits && (
        <ul className="mt-3.5 flex flex-col gap-2.5">
          {conditionsOf(progress).map((key) => {
            // A condition without a text is left out of the list. For the level, a current value
            // of 0 is shown as 1, and a missing goal falls back to `minLevel`: level 0 with a
            // minimum of 6 reads as 1 of 6.
            const text = needText(key)
            const done = !unmet.includes(key)
            return (
              text && (
                <li key={key} className={cn('small flex items-center gap-2.5', done && 'text-ink-muted line-through')}>
                  <ConditionMark done={done} />
                  {t(text, { at: num(progress.level || 1), need: num(progress.need || minLevel) })}
                </li>
              )
            )
          })}
        </ul>
      )}
    </Card>
  )
}

/** A message that disappears when tapped. */
function Notice({ tone, onDismiss, children }: { tone: 'ok' | 'warn'; onDismiss: () => void; children: ReactNode }) {
  // The whole message is the button. `role="status"` sits on the inner text, so it can be
  // announced without taking the button's own role away.
  const Icon = tone === 'ok' ? Check : Info
  return (
    <PlainButton
      className={cn('small flex w-full gap-2.5 rounded-field px-3.5 py-3 text-start', tone === 'ok' ? 'bg-brand-soft' : 'bg-surface-2')}
      onClick={onDismiss}
    >
      <Icon aria-hidden="true" size={18} className={cn('mt-0.5 shrink-0', tone === 'ok' ? 'text-brand' : 'text-ink-muted')} />
      <span role="status" className="text-pretty">
        {children}
      </span>
    </PlainButton>
  )
}
