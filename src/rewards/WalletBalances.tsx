import { useNum, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { CoinArt, DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { openStoreSheet } from './wallet/storeSheet'
import { balancesOf, useWalletStore, type WalletState } from './walletStore'

const CURRENCIES = [
  { currency: 'gem', Art: DiamondArt },
  { currency: 'coin', Art: CoinArt },
] as const

/**
 * Both balances, for the header of a screen with rewards. Won coins and gems fly there. If they have to shrink, they wrap. `shown`: other
 * balances than the present ones.
 */
export function WalletBalances({ shown }: { shown?: Pick<WalletState, 'coins' | 'diamonds'> }) {
  const t = useT()
  const num = useNum()
  const wallet = useWalletStore()
  const balances = balancesOf(shown ?? wallet)
  return (
    <span className="glass inline-flex min-h-10 shrink-0 flex-wrap items-center overflow-clip rounded-[20px]">
      {CURRENCIES.map(({ currency, Art }) => (
        <PlainButton
          key={currency}
          data-kv-wallet={currency}
          aria-label={t(`reward.unit.${currency}`, { n: num(balances[currency]) })}
          // The first border of a line is outside and cut off.
          className="hit small -ms-px inline-flex min-h-6 grow items-center justify-center gap-1 border-line-strong border-s px-2.5 font-bold tabular-nums"
          feel="select"
          onClick={() => openStoreSheet(currency)}
        >
          <Art size={18} />
          {num(balances[currency])}
        </PlainButton>
      ))}
    </span>
  )
}
