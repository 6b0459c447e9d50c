/*
 * Collects a brand, a phone number and a proposal, and files them as an ordinary ticket in the
 * "sponsor" category. The text is kept in the form draft "pitch", the name that `useFiling` gets
 * too. While `filing` is set, the result replaces the form. After a failure the footer offers to
 * send again or, if the server refused the ticket, leads to the list of requests.
 */
import { Phone } from 'lucide-react'
import { useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { useFormDraft } from '#/core/storage/formDrafts'
import { normalizePhone } from '#/safety/support/phone'
import { Button } from '#/ui/kit/buttons/Button'
import { Input } from '#/ui/kit/fields/Input'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { SendResult } from './SendResult'
import { normalizePitchPhone } from './sponsorship'
import { useFiling } from './useFiling'

/**
 * Like the lower bound of the body, this is checked after trimming, so spaces don't count.
 */
const MIN_BRAND = 2
const BODY = { least: 10, most: 2000 }
const NOTHING = { brand: '', phone: '', body: '' }

/** Lets a business make a proposal, which is sent as a ticket. */
export function SponsorPitchSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const navigate = useNavigate()
  const { filing, send, sendAgain, clear } = useFiling('pitch')
  const [text, write] = useFormDraft('pitch', NOTHING)
  // Holds back the error for a bad number until the user has left the field once, because a
  // half-typed number is bound to be incomplete. From then on, the error follows the typing until
  // the sheet is opened again.
  const [leftPhone, setLeftPhone] = useState(false)
  const [wasOpen, setWasOpen] = useState(false)
  // Compares `open` with its last value during rendering, so the reset takes effect before the
  // opened sheet is shown. `wasOpen` has to be updated in the same step, or the rendering would
  // repeat without end.
  if (open !== wasOpen) {
    setWasOpen(open)
    // Resets on opening, not on closing, so the result doesn't turn back into the form while the
    // sheet closes.
    if (open) {
      setLeftPhone(false)
      clear()
    }
  }

  // Sending a refused proposal again unchanged isn't offered, so the main button leads to the
  // requests instead.
  const isRefused = filing?.state === 'failed' && filing.why === 'refused'
  /** Opens the list of requests, where the user can correct the refused one. */
  function toRequests(): void {
    onClose()
    navigate('/settings/support')
  }

  const brand = text.brand.trim()
  const body = text.body.trim()
  // Null means that the number can't be used, which blocks sending. Otherwise the value comes
  // without a leading plus, which `sendPitch` adds.
  const phone = normalizePhone(text.phone, 'IR')
  const isReady = brand.length >= MIN_BRAND && body.length >= BODY.least && phone !== null
  // The brand becomes the subject, and the phone number goes below the body, after an empty line
  // and with its label in the user's language. `phone` can't be null here, because the button is
  // disabled until `isReady` is true.
  const sendPitch = () => send({ category: 'sponsor', subject: brand, body: `${body}\n\n${t('sponsor.pitch.phone')}: +${phone}` })

  // The close button is there in each state of the filing, so the user needn't wait for the
  // sending to end. Closing only reports to the parent and doesn't touch the filing.
  return (
    <Sheet
      open={open}
      onClose={onClose}
      title={t('sponsor.pitch')}
      header={filing ? null : undefined}
      footer={
        filing ? (
          <div className="flex flex-col gap-2">
            {filing.state === 'failed' && (
              <Button variant="primary" size="lg" block onClick={isRefused ? toRequests : sendAgain}>
                {t(isRefused ? 'ticket.view' : 'ticket.send.retry')}
              </Button>
            )}
            <Button size="lg" block onClick={onClose}>
              {t('common.close')}
            </Button>
          </div>
        ) : (
          <Button variant="primary" size="lg" block disabled={!isReady} onClick={sendPitch}>
            {t('sponsor.pitch.send')}
          </Button>
        )
      }
    >
      {filing ? (
        <SendResult filing={filing} />
      ) : (
        <div className="flex flex-col gap-3">
          <Input
            aria-label={t('sponsor.pitch.brand')}
            placeholder={t('sponsor.pitch.brand')}
            value={text.brand}
            onChange={(event) => write({ brand: event.target.value })}
          />
          <Input
            ltr
            type="tel"
            icon={<Phone size={18} aria-hidden="true" />}
            aria-label={t('sponsor.pitch.phone')}
            placeholder={t('sponsor.pitch.phone')}
            value={text.phone}
            error={leftPhone && text.phone && !phone ? t('sponsor.pitch.phone.bad') : undefined}
            onChange={(event) => write({ phone: normalizePitchPhone(event.target.value) })}
            onBlur={() => setLeftPhone(true)}
          />
          <TextArea
            rows={6}
            maxLength={BODY.most}
            aria-label={t('sponsor.pitch.body')}
            placeholder={t('sponsor.pitch.body')}
            value={text.body}
            onChange={(event) => write({ body: event.target.value })}
          />
          <p className="small px-1 text-ink-muted">{t('sponsor.pitch.note')}</p>
        </div>
      )}
    </Sheet>
  )
}
