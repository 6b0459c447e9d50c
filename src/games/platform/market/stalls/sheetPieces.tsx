import { Check, ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { type Currency, useCanPay } from '#/rewards/wallet/storeSheet'
import { useBalances } from '#/rewards/walletStore'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { CurrencyIcon } from './CurrencyIcon'
import { MARKET_ERROR_KEYS } from './stall'

interface RefusedProps {
  /** The missing amount; null while the server is asked. */
  short: number | null
  price: number
  currency: Currency
  error?: TextKey
  /** Whether the user owns the item, which settles an uncertain purchase. */
  owned: boolean
}

/** Why the item can't be bought now: the balance is too low, with a way to get more, or an error. */
export function Refused({ short, price, currency, error, owned }: RefusedProps) {
  const t = useT()
  const num = useNum()
  const { isAsking, canPay } = useCanPay()
  const isSettled = owned && error === MARKET_ERROR_KEYS.unsure
  const messageKey = isSettled ? 'market.owned.now' : error
  return (
    <div role="status" className="small text-center font-medium text-danger">
      {!!short && (
        <Button
          block
          size="lg"
          variant="tonal"
          tone={currency === 'gem' ? 'diamond' : 'gold'}
          className="mt-4"
          loading={isAsking}
          icon={<CurrencyIcon c={currency} size={22} />}
          trailing={<ChevronRight size={18} className="mirror" aria-hidden="true" />}
          onClick={() => canPay({ price, currency })}
        >
          {t(currency === 'gem' ? 'football.shop.short.gems' : 'football.shop.short.coins', { n: num(short) })}
        </Button>
      )}
      {messageKey && (
        <p
          className={cn(
            'mt-3 rounded-field px-3 py-2',
            isSettled || messageKey === MARKET_ERROR_KEYS.owned ? 'bg-live-soft text-live' : 'bg-danger-soft',
          )}
        >
          {t(messageKey)}
        </p>
      )}
    </div>
  )
}

export function Bought({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div role="status" className="text-center">
      <span className="mx-auto mb-2 grid size-11 place-items-center rounded-full bg-live text-surface">
        <Check size={24} strokeWidth={3.5} aria-hidden="true" />
      </span>
      <h2 className="h1">{title}</h2>
      <p className="mt-1 text-ink-muted">{children}</p>
    </div>
  )
}

/**
 * Contains a sheet's buttons, which change with the phase of the purchase. `data-pays` ignores a second tap meant for the previous ones.
 */
export const Counter = ({ phase, children }: { phase: string; children: ReactNode }) => <div data-pays={phase}>{children}</div>

interface BuyButtonProps {
  price: number
  currency: Currency
  busy: boolean
  onBuy: () => void
  children: string
}

/** The button that pays, with the balance left afterwards. */
export function BuyButton({ price, currency, busy, onBuy, children }: BuyButtonProps) {
  const t = useT()
  const num = useNum()
  const balance = useBalances()[currency]
  return (
    <>
      <Button variant="primary" size="lg" block loading={busy} onClick={onBuy}>
        {children}
      </Button>
      {balance >= price && (
        <p className="tiny mt-2 text-center text-ink-muted">{t(`market.after.${currency}`, { n: num(balance - price) })}</p>
      )}
    </>
  )
}

export function CloseButton({ onClose }: { onClose: () => void }) {
  const t = useT()
  return (
    <Button size="lg" block onClick={onClose}>
      {t('common.close')}
    </Button>
  )
}
