/*
 * Shows a sheet in which one market item can be previewed, bought or put on. The pick holds only
 * ids, and `findPick` resolves them against the current stalls on each render. `usePurchase` runs
 * both actions and supplies the phase, which decides the footer and the text. The stall itself
 * does the buying and wearing.
 */
import { Check } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { useMissingAmount } from '#/rewards/wallet/storeSheet'
import { celebrate } from '#/ui/kit/animation/celebrate'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { loadGameSets } from '../gameSets'
import { CurrencyIcon } from './CurrencyIcon'
import { Bought, BuyButton, CloseButton, Counter, Refused } from './sheetPieces'
import type { BuyOutcome, MarketStall } from './stall'
import { usePurchase } from './usePurchase'

/**
 * The path to an item: stall, then shelf, then item. Each id is looked up only within the level
 * above.
 */
export interface ItemPick {
  stall: string
  shelf: string
  item: string
}

interface ItemSheetProps {
  stalls: readonly MarketStall[]
  /** Null closes the sheet. */
  pick: ItemPick | null
  onClose: () => void
  /** The user sees how much is missing. */
  onShort: () => void
}

/** Finds the current data of a picked item, so that `owned` and `equipped` are up to date. */
export function findPick(stalls: readonly MarketStall[], pick: ItemPick | null) {
  const stall = stalls.find(({ id }) => id === pick?.stall)
  const shelf = stall?.shelves.find(({ id }) => id === pick?.shelf)
  const item = shelf?.items.find(({ id }) => id === pick?.item)
  // One missing level makes the whole result null, so callers never get a stall without its item.
  return stall && shelf && item ? { stall, shelf, item } : null
}

/** Previews one item, to buy it or put it on. */
export function ItemSheet({ stalls, pick, onClose, onShort }: ItemSheetProps) {
  const t = useT()
  const num = useNum()
  const stage = useRef<HTMLDivElement>(null)
  const { phase, error, isUnsure, runPurchase } = usePurchase(pick, onShort)
  const found = findPick(stalls, pick)
  // What may already be paid can be bought with any balance.
  const missing = useMissingAmount(isUnsure ? null : found?.item, pick)
  const done = phase === 'done'
  // Runs when the phase turns to done, with the preview as the place of the animation. The return
  // value of `celebrate` goes to React as the effect's cleanup.
  useEffect(() => {
    if (done) return celebrate('pop', { at: stage.current })
  }, [done])

  // The sheet is rendered even without an item, so that it gets `open={false}` when the pick
  // becomes null.
  if (!found) return <Sheet open={pick !== null} onClose={onClose} title={undefined} />
  const { stall, shelf, item } = found
  const { name, price, currency, owned, equipped } = item
  // Has three cases: 0 means the user can go ahead, a positive number is the missing amount, and
  // null means it isn't known yet. Null keeps the buy button visible but busy, while a positive
  // number removes it.
  const short = owned ? 0 : missing

  async function buyItem(): Promise<BuyOutcome> {
    const outcome = await stall.buy(shelf.id, item)
    // A set may contain the item, and says what is already owned.
    if (outcome.ok) void loadGameSets()
    // `runPurchase` needs the outcome. Reloading the sets isn't awaited, so it doesn't delay the
    // result.
    return outcome
  }
  async function wearItem(): Promise<void> {
    // The sheet closes only after success. Otherwise it stays open, with room for the error.
    if (await runPurchase('wear', () => stall.wear(shelf.id, item))) onClose()
  }

  // The order matters: after a purchase the item also becomes owned, and testing `done` first
  // keeps the close button in place instead of offering “Use”. If the balance is too low, the
  // value is false and the sheet has no footer.
  const footer = done ? (
    <CloseButton onClose={onClose} />
  ) : equipped ? (
    <Button size="lg" block disabled icon={<Check size={20} />}>
      {t('market.equipped')}
    </Button>
  ) : owned ? (
    <Button variant="primary" size="lg" block loading={phase === 'busy'} onClick={wearItem}>
      {t('market.use')}
    </Button>
  ) : (
    !short && (
      <BuyButton
        price={price}
        currency={currency}
        busy={phase === 'busy' || short === null || !!stall.isPricing}
        onBuy={() => runPurchase('buy', buyItem)}
      >
        {t(`market.buy.${currency}`, { n: num(price) })}
      </BuyButton>
    )
  )
  return (
    <Sheet open onClose={onClose} title={name} header={null} footer={footer && <Counter phase={phase}>{footer}</Counter>}>
      <div ref={stage} className="overflow-hidden rounded-card">
        <stall.Preview shelf={shelf.id} item={item} />
      </div>
      <div className="pt-4">
        {done ? (
          <Bought title={t('market.done')}>{t(equipped ? 'market.done.worn' : 'market.done.kept', { name })}</Bought>
        ) : (
          <>
            <div className="flex items-baseline justify-between gap-3">
              <h2 className="h1 min-w-0">{name}</h2>
              <span className="small shrink-0 text-ink-muted">
                {shelf.label} · {stall.name}
              </span>
            </div>
            <p className="text-ink-muted">{shelf.hint}</p>
            {!owned && (
              <p className="h2 mt-2 flex items-center gap-1.5">
                <CurrencyIcon c={currency} size={20} />
                {t(`market.price.${currency}`, { n: num(price) })}
              </p>
            )}
            <Refused short={short} price={price} currency={currency} error={error} owned={owned} />
          </>
        )}
      </div>
    </Sheet>
  )
}
