/*
 * Shows how far a send has got: an icon, a headline and, once it has ended, a line with the reply
 * promise or the reason for the failure. The ticket sheet and the sponsor pitch sheet both put it
 * in the place of their form and pass it the `filing` from `useFiling`.
 */
import { Check, CloudOff } from 'lucide-react'
import type { ReactNode } from 'react'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { Rise } from '#/ui/kit/animation/Rise'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Spinner } from '#/ui/kit/screens/Spinner'
import type { Tone } from '#/ui/kit/tones'
import { ticketNumber } from './ticketLook'
import { useTicketsStore } from './ticketsStore'
import { ticketErrorKey, unsentKey } from './ticketTexts'
import type { Filing } from './useFiling'
import { useReplyHours } from './useReplyHours'

/**
 * Typed by the states of `Filing`, so a new state doesn't compile until it has a look here.
 */
const LOOKS: Record<Filing['state'], { tone: Tone; icon: ReactNode }> = {
  sending: { tone: 'neutral', icon: <Spinner size={30} /> },
  filed: { tone: 'success', icon: <Check size={34} strokeWidth={2.5} /> },
  failed: { tone: 'danger', icon: <CloudOff size={32} /> },
}

/** The progress and result of sending a ticket. */
export function SendResult({ filing }: { filing: Filing }) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const { promise } = useReplyHours()
  const openMax = useTicketsStore(({ meta }) => meta.openMax)
  const { tone, icon } = LOOKS[filing.state]
  // False unless the send has failed, which leaves the line out. The check on the state also gives
  // access to `why`, which is read only for failures.
  const error = filing.state === 'failed' && ticketErrorKey(filing.why)
  // The state serves as the key, so React mounts a new `Rise` when sending turns into filed or
  // failed, instead of changing the text in the old one.
  return (
    <Rise key={filing.state} role="status" className="flex flex-col items-center gap-2 py-8 text-center">
      <IconTile tone={tone} className="mb-2 size-18 rounded-full">
        {icon}
      </IconTile>
      <h2 className="h1">
        {filing.state === 'filed'
          ? t('support.ticket.filed', { id: ticketNumber(filing.ticket, locale) })
          : t(filing.state === 'sending' ? 'compose.done.sending' : unsentKey(filing))}
      </h2>
      {filing.state === 'filed' && <p className="max-w-72 text-balance text-ink-muted">{promise}</p>}
      {error && <p className="max-w-72 text-balance text-ink-muted">{t(error, { n: num(openMax) })}</p>}
    </Rise>
  )
}
