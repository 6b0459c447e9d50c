/*
 * Shows the details of one earlier spin in a sheet: its picture, prize, state, stake and time, and
 * the contents of its chest if it was opened. The parent opens it by passing a record and closes
 * it by passing null. The last record stays in local state, so the sheet still has something to
 * show on its way out. If the spin brought a code, a second sheet with the coupon opens over this
 * one, and its open state is kept here.
 */
import { useState } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { formatDay, formatHourMinute } from '#/core/text/dates'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { PrizeArt } from '../celebrations/PrizeArt'
import { ChestPrizeTiles } from './ChestPrizeTiles'
import { CouponSheet } from './CouponSheet'
import type { Coupon } from './coupons'
import { socketArt, useCouponState, usePrizeText } from './prizeText'
import { WheelPrizeArt } from './WheelPrizeArt'
import { recordPrize, type SpinRecord } from './wheelStore'
import { socketAt, stakeOf } from './wheelTables'

interface SpinRecordSheetProps {
  record: SpinRecord | null
  /**
   * Belongs to `record`. Null if the spin brought no code or its coupon is no longer at hand.
   */
  coupon: Coupon | null
  onClose: () => void
}

/** The result of an earlier spin. */
export function SpinRecordSheet({ record, coupon, onClose }: SpinRecordSheetProps) {
  const t = useT()
  const num = useNum()
  const text = usePrizeText()
  const couponState = useCouponState()
  /** Keeps the content while the sheet closes. */
  const [shown, setShown] = useState({ record, coupon })
  // Setting state during the render makes React render again at once, before the old record can be
  // seen. The comparison stops the loop after one round. A null record changes nothing, and the
  // coupon is taken over together with its record.
  if (record && record !== shown.record) setShown({ record, coupon })
  const [codeOpen, setCodeOpen] = useState(false)

  const spin = shown.record
  const socket = spin && socketAt(spin.socket)
  const prize = spin && recordPrize(spin)
  // Nothing is drawn before the first record, or if the tables don't yield its socket or prize.
  // This has to stay below all hooks, since their number must not change between renders.
  if (!spin || !socket || !prize) return null
  const { opening, level, at } = spin
  // Only a code that can still be shown gets a button. That button is then the main one and Close
  // steps back. Otherwise Close is the main button.
  const isCode = prize.kind === 'promo' && !!shown.coupon

  // Picks the line under the title by the kind of prize. A promo shows the state of its coupon, a
  // box whether it was opened, and other prizes count as credited.
  function getStateText(): string {
    // TypeScript doesn't carry the null check from above into a function declaration, hence the
    // `?.`.
    if (prize?.kind === 'promo') return shown.coupon ? couponState(shown.coupon) : t('wheel.spin.code.gone')
    if (prize?.kind === 'box') return t(opening ? 'wheel.spin.box.opened' : 'wheel.spin.box.paid')
    return t('wheel.spin.credited')
  }
  return (
    <>
      <Sheet
        open={record !== null}
        onClose={onClose}
        title={t('wheel.spin.title')}
        header={
          <PrizeArt tone={prize.kind === 'gem' ? 'diamond' : 'gold'}>
            <WheelPrizeArt art={socketArt(socket, level)} size={160} eager />
          </PrizeArt>
        }
        footer={
          <div className="flex flex-col gap-1">
            {isCode && (
              <Button variant="primary" size="lg" block onClick={() => setCodeOpen(true)}>
                {t('coupon.see')}
              </Button>
            )}
            <Button variant={isCode ? 'ghost' : 'primary'} size="lg" block onClick={onClose}>
              {t('common.close')}
            </Button>
          </div>
        }
      >
        <h2 className="h1 text-center text-balance">{text(prize).title}</h2>
        <p className="mt-1 text-center text-ink-muted">{getStateText()}</p>
        <p className="tiny mt-1 mb-4 text-center text-ink-muted">
          {t('wheel.mult', { n: num(stakeOf(level)) })} · {formatDay(at)} · {formatHourMinute(at)}
        </p>
        {opening && <ChestPrizeTiles opening={opening} onCode={shown.coupon ? () => setCodeOpen(true) : undefined} />}
      </Sheet>
      <CouponSheet coupon={shown.coupon} open={codeOpen} onClose={() => setCodeOpen(false)} />
    </>
  )
}
