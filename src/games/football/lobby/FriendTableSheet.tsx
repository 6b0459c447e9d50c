/*
 * Shows the waiting room of a friend's table: its code, the time it stays open, and the faces of
 * the user and the friend. The table itself belongs to the caller, which passes its state in and
 * is told when the user folds the sheet or leaves. The one state kept here is the short
 * confirmation after a copy. Until there is a code, dots stand in its place and the share and copy
 * buttons are disabled.
 */
import { Check, Copy, Plus, Send } from 'lucide-react'
import { copyText } from '#/core/device/clipboard'
import { shareLink } from '#/core/device/share'
import { useMePerson } from '#/people/ownIdentity'
import type { Person } from '#/people/person'
import { localizeDigits } from '#/ui/i18n/format'
import { useLocale, useT } from '#/ui/i18n/hooks'
import { PersonFace } from '#/ui/identity/PersonFace'
import { PersonName } from '#/ui/identity/PersonName'
import { Button } from '#/ui/kit/Button'
import { Sheet } from '#/ui/kit/Sheet'
import { clockText } from './clockText'
import { useBriefly, useTableInvite } from './tableInvite'

/**
 * Time in ms for which the copy button shows its check mark and changed label.
 */
const COPIED_MS = 1400

/**
 * Folding and leaving are separate on purpose of use: closing the sheet or pressing the wait
 * button calls onFold, while the leave button is the one control that calls onLeave. A caller that
 * ended the table in onFold would end it on a simple close.
 */
interface FriendTableSheetProps {
  open: boolean
  /** None while the table is being made. */
  code: string | null
  /**
   * Null hides the line with the time. A 0 is still shown, because the check is against null and
   * not for a falsy value.
   */
  secondsLeft: number | null
  /**
   * Null until someone has joined. A dashed circle with a plus then keeps the place, and the face
   * and name replace it as soon as a person is passed.
   */
  friend: Person | null
  onFold: () => void
  onLeave: () => void
}

/** A table that waits for a friend, who finds it by its code. */
export function FriendTableSheet({ open, code, secondsLeft, friend, onFold, onLeave }: FriendTableSheetProps) {
  // No effect or timer for the table runs here. The remaining time moves on when the caller passes
  // a new number.
  const t = useT()
  // Needed to write the code in the digits of the user's language. The line with the code is still
  // set from left to right, so its order stays the same in languages written the other way.
  const locale = useLocale()
  const me = useMePerson()
  // Runs without a code too, since hooks can't be skipped. What it gives then isn't sent, as the
  // buttons that use it are disabled.
  const { text, link } = useTableInvite(code)
  // There is one thing to copy here, so the value is true or nothing, where the ticket sheet has
  // to tell several buttons apart.
  const [copied, sayCopied] = useBriefly<true>(COPIED_MS)
  return (
    <Sheet open={open} onClose={onFold} title={t('football.room.title')}>
      <div className="grid gap-4 text-center">
        <div className="rounded-card bg-fill px-4 py-4">
          <p className="small text-ink-muted">{t('football.lobby.code.title')}</p>
          <p dir="ltr" className="font-bold text-[38px] text-brand tabular-nums leading-14 tracking-[0.14em]">
            {code ? localizeDigits(code, locale) : '······'}
          </p>
          {secondsLeft !== null && (
            <p className="tiny text-ink-muted tabular-nums">{t('football.room.open.for', { time: clockText(secondsLeft) })}</p>
          )}
        </div>
        <div className="flex justify-center gap-8">
          <span className="grid w-24 justify-items-center gap-2">
            <PersonFace person={me} size={72} frame="var(--kv-pitch-blue)" />
            <span className="small font-bold">{t('football.room.you')}</span>
          </span>
          <span className="grid w-24 justify-items-center gap-2">
            {friend ? (
              <>
                <PersonFace person={friend} size={72} frame="var(--kv-pitch-red)" />
                <PersonName person={friend} className="small font-bold" />
              </>
            ) : (
              <>
                <span className="grid size-18 place-items-center rounded-full border-2 border-line-strong border-dashed text-ink-faint">
                  <Plus aria-hidden="true" size={26} />
                </span>
                <span className="small text-ink-muted">{t('football.room.waiting')}</span>
              </>
            )}
          </span>
        </div>
        <div className="flex gap-2.5">
          <Button
            variant="primary"
            size="lg"
            className="min-w-0 flex-[1.4] px-3"
            disabled={!code}
            icon={<Send size={18} className="mirror" />}
            onClick={() => void shareLink({ title: t('game.football'), text, url: link })}
          >
            {t('football.room.share')}
          </Button>
          <Button
            size="lg"
            className="min-w-0 flex-1 px-3"
            disabled={!code}
            icon={copied ? <Check size={18} /> : <Copy size={18} />}
            onClick={async () => {
              // Copies the bare link without the text that the share button sends along. The check
              // mark waits for the clipboard's answer, so a copy that failed isn't shown as done.
              if (await copyText(link)) sayCopied(true)
            }}
          >
            {t(copied ? 'football.room.copied' : 'football.room.copy')}
          </Button>
        </div>
        <div className="flex gap-2.5">
          <Button size="lg" className="min-w-0 flex-1 px-2" onClick={onFold}>
            {t('football.room.wait')}
          </Button>
          <Button variant="ghost" size="lg" className="min-w-0 flex-1 px-2" onClick={onLeave}>
            {t('football.room.leave')}
          </Button>
        </div>
      </div>
    </Sheet>
  )
}
