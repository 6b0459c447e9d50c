import { useState } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { useOperation } from '#/core/net/writing/useOperation'
import { GEM_TO_COIN } from '#/core/rules/gemToCoin'
import { clamp } from '#/lib/clamp'
import { Button } from '#/ui/kit/buttons/Button'
import { CoinArt } from '#/ui/kit/currency/CurrencyArt'
import { Slider } from '#/ui/kit/fields/Slider'
import { linearScale } from '#/ui/kit/fields/sliderScale'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { exchangeOperation } from './walletCalls'

interface GemSwapSheetProps {
  open: boolean
  onClose: () => void
  /** The user's gems. */
  balance: number
  busy: boolean
  onSwap: (gems: number) => Promise<void>
}

/** Exchanges gems for coins, and warns that this can't be undone. */
export function GemSwapSheet({ open, onClose, balance, busy, onSwap }: GemSwapSheetProps) {
  const t = useT()
  const num = useNum()
  const [chosen, choose] = useState(1)
  const { isAsking, isUnsure } = useOperation(exchangeOperation(chosen), open)
  // If the outcome of an exchange is unknown, its gems may already be gone from the balance.
  const most = Math.max(1, balance, isUnsure ? chosen : 0)
  const amount = clamp(chosen, 1, most)
  // The balance has decreased. The choice must match the sent amount, because a retry without a response repeats the same exchange.
  if (amount !== chosen && !busy && !isAsking) choose(amount)
  return (
    <Sheet open={open} onClose={onClose} title={t('wallet.swap')}>
      <p className="flex items-center justify-center gap-2">
        <CoinArt size={40} />
        <span className="font-bold text-[40px] text-ink tabular-nums leading-14">{num(amount * GEM_TO_COIN)}</span>
      </p>
      <p className="mb-6 text-center text-gold">{t('wallet.coin')}</p>
      <Slider
        label={t('wallet.swap.amount')}
        value={amount}
        onChange={(gems) => busy || isAsking || choose(gems)}
        scale={linearScale(1, most)}
      />
      {isUnsure ? (
        <p role="alert" className="small mt-2 text-center text-balance text-danger">
          {t('wallet.swap.unsure')}
        </p>
      ) : (
        <p className="small mt-2 text-center text-ink-muted">{t('wallet.swap.spend', { n: num(amount), have: num(balance) })}</p>
      )}
      <p className="small mt-4 rounded-field bg-info-soft px-3 py-2 text-info">{t('wallet.swap.oneWay')}</p>
      <Button
        variant="primary"
        size="lg"
        block
        className="mt-5"
        loading={busy || isAsking}
        disabled={!isUnsure && balance < amount}
        onClick={() => onSwap(amount)}
      >
        {t('wallet.swap.do', { n: num(amount) })}
      </Button>
    </Sheet>
  )
}
