import { Plus } from 'lucide-react'
import { useCount, useNum, useT } from '#/core/i18n/hooks'
import { openStoreSheet } from '#/rewards/wallet/storeSheet'
import { useBalances } from '#/rewards/walletStore'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { CoinArt, DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { useIsAccountRead } from './useIsAccountRead'

const CURRENCIES = [
  { currency: 'gem', Art: DiamondArt },
  { currency: 'coin', Art: CoinArt },
] as const

/** Up to this many characters, there is room for the plus signs on a small phone. */
const ROOMY = 7
const MAX_SHOWN = 9

/** Both balances; a tap opens the store. `narrow` hides the plus signs to leave room beside it. */
export function WalletChip({ narrow }: { narrow: boolean }) {
  const t = useT()
  const num = useNum()
  const balances = useBalances()
  const isKnown = useIsAccountRead()
  const short = useCount()
  const letters = `${num(balances.gem)}${num(balances.coin)}`.length
  const isLong = letters > MAX_SHOWN
  const write = (balance: number, to = isLong ? short : num) => (isKnown ? to(balance) : '–')
  return (
    <span className="glass inline-flex h-11 items-center divide-x divide-line-strong rounded-full px-1">
      {CURRENCIES.map(({ currency, Art }) => (
        <PlainButton
          key={currency}
          aria-label={`${t(`me.wallet.buy.${currency}`)}: ${write(balances[currency], num)}`}
          className={cn(
            'small inline-flex min-h-7 items-center gap-1 font-bold tabular-nums transition duration-150 ease-kv active:scale-95',
            isLong ? 'px-1.5' : 'px-2',
          )}
          feel="select"
          onClick={() => openStoreSheet(currency)}
        >
          <Art size={18} />
          {write(balances[currency])}
          {!narrow && letters <= ROOMY && (
            <span className="grid size-3.5 place-items-center rounded-full bg-brand text-on-brand">
              <Plus size={10} strokeWidth={3.5} aria-hidden="true" />
            </span>
          )}
        </PlainButton>
      ))}
    </span>
  )
}
