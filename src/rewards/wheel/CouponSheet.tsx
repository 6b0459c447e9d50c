/*
 * Presents one coupon in a sheet, with its discount, its state and a large button that copies the
 * code. Whether the coupon can still be used is worked out from the current time at each render,
 * and this decides both the colour of the state and whether the button works. The parent owns
 * `open` and the coupon.
 */
import { Check, Copy } from 'lucide-react'
import { useNow } from '#/core/clock/useNow'
import { useNum, useT } from '#/core/i18n/hooks'
import { playSfx } from '#/core/sound/sfx'
import { HOUR } from '#/lib/time'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useCopy } from '#/ui/kit/buttons/useCopy'
import { cn } from '#/ui/kit/cn'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { PrizeArt } from '../celebrations/PrizeArt'
import { type Coupon, isCouponUsable } from './coupons'
import { couponOff, useCouponState } from './prizeText'
import { WheelPrizeArt } from './WheelPrizeArt'

interface CouponSheetProps {
  /**
   * Null renders nothing at all, even if `open` is true.
   */
  coupon: Coupon | null
  open: boolean
  onClose: () => void
}

/** Shows a won discount code, and lets the user copy it. */
export function CouponSheet({ coupon, open, onClose }: CouponSheetProps) {
  const t = useT()
  const num = useNum()
  const stateOf = useCouponState()
  const [copied, copyText] = useCopy()
  // The expiry time is passed along so that the sheet can follow it while open. It is null without
  // a coupon, because this hook runs before the check below.
  const now = useNow(HOUR, coupon?.expiresAt ?? null)
  // Must stay below the hooks, since React needs the same hooks in each render, with or without a
  // coupon.
  if (!coupon) return null
  const { code } = coupon
  const usable = isCouponUsable(coupon, now)
  // Compares the text instead of keeping a flag, so a different coupon in the same sheet starts
  // with "copy" again.
  const isCopied = copied === code

  async function copy(): Promise<void> {
    // The sound confirms a successful copy, so it waits for the result.
    if (await copyText(code)) playSfx('tap')
  }
  // The code is set left to right, also in right-to-left languages, and stays selectable for
  // copying by hand.
  return (
    <Sheet
      open={open}
      onClose={onClose}
      title={t('coupon.title')}
      header={
        <PrizeArt tone="gold">
          <WheelPrizeArt art="promo" size={168} eager />
        </PrizeArt>
      }
      footer={
        <Button variant="ghost" size="lg" block onClick={onClose}>
          {t('coupon.later')}
        </Button>
      }
    >
      <h2 className="h1 text-center text-balance">{t('wheel.prize.promo', { n: num(couponOff(code)) })}</h2>
      <p className={cn('small mt-1 text-center', usable ? 'text-gold' : 'text-ink-faint')}>{stateOf(coupon)}</p>
      <PlainButton
        disabled={!usable}
        className="mt-5 flex w-full flex-col items-center gap-1 rounded-card border-2 border-gold-metal border-dashed bg-gold-soft px-4 py-4 disabled:opacity-55"
        onClick={copy}
      >
        <span dir="ltr" className="select-text font-bold text-[24px] text-ink tabular-nums leading-9 tracking-[0.14em]">
          {code}
        </span>
        <span role="status" className="small flex items-center gap-1.5 text-gold">
          {isCopied ? <Check size={16} aria-hidden="true" /> : <Copy size={16} aria-hidden="true" />}
          {t(isCopied ? 'coupon.copied' : 'coupon.copy')}
        </span>
      </PlainButton>
    </Sheet>
  )
}
