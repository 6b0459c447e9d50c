import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/ui/i18n/hooks'
import { CoinArt, DiamondArt } from '#/ui/identity/CurrencyArt'
import { openStoreSheet } from './wallet/storeSheet'
import { useWalletStore } from './walletStore'

const CURRENCIES = [
  { currency: 'gem', Art: DiamondArt },
  { currency: 'coin', Art: CoinArt },
] as const

/** Both balances, for the header of a screen with rewards. Won coins and gems fly there. */
export function WalletBalances() {
  const t = useT()
  const num = useNum()
  const { diamonds, coins } = useWalletStore()
  const balances = { gem: diamonds, coin: coins }
  return (
    <span className="glass inline-flex h-10 shrink-0 items-center divide-x divide-line-strong rounded-full px-1">
      {CURRENCIES.map(({ currency, Art }) => (
        <button
          key={currency}
          type="button"
          data-kv-wallet={currency}
          aria-label={t(`reward.unit.${currency}`, { n: num(balances[currency]) })}
          className="hit small inline-flex min-h-6 items-center gap-1 px-2 font-bold tabular-nums"
          onClick={() => {
            haptic('select')
            openStoreSheet(currency)
          }}
        >
          <Art size={18} />
          {num(balances[currency])}
        </button>
      ))}
    </span>
  )
}
