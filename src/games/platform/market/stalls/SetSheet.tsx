/*
 * Shows a sheet with the items of a set, which can be bought together and then worn together. The
 * set comes from the store, but a copy is kept in state so that the sheet still has its content
 * when the store no longer lists the set. `resolveSetItems` connects the set to the items in the
 * stalls. `usePurchase` runs buying and wearing, and its phase decides what is shown.
 */
import { useEffect, useState } from 'react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { useMissingAmount } from '#/rewards/wallet/storeSheet'
import { celebrate } from '#/ui/kit/animation/celebrate'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { buyGameSet, loadGameSets, resolveSetItems, type SetLine, separatePrice, useGameSetsStore, wearGameSet } from '../gameSets'
import { CurrencyIcon } from './CurrencyIcon'
import { PriceApart } from './PriceApart'
import { PriceTag } from './PriceTag'
import { SetLineArt } from './SetLineArt'
import { Bought, BuyButton, CloseButton, Counter, Refused } from './sheetPieces'
import type { BuyOutcome, MarketStall } from './stall'
import { usePurchase } from './usePurchase'

export interface SetPick {
  set: string
}

interface SetSheetProps {
  stalls: readonly MarketStall[]
  /** Null closes the sheet. */
  pick: SetPick | null
  onClose: () => void
  /** The user sees how much is missing. */
  onShort: () => void
}

/** Shows the items of a set, to buy them together. */
export function SetSheet({ stalls, pick, onClose, onShort }: SetSheetProps) {
  const t = useT()
  const num = useNum()
  const pickName = usePick()
  const { phase, error, isUnsure, runPurchase } = usePurchase(pick, onShort)
  const done = phase === 'done'
  // Undefined without a pick, or if the store doesn't list the set.
  const offered = useGameSetsStore(({ sets }) => sets.find(({ id }) => id === pick?.set))
  // A bought set disappears from the list, but stays visible here.
  const [set, setSet] = useState(offered)
  // Follows the store until the purchase is done. If set A vanishes while A is still picked, the
  // copy stays, because the ids match and there is nothing newer. If the pick changes to B or
  // null, the copy no longer matches and is replaced, even by undefined. The comparison with `set`
  // ends the repeated rendering once both are the same.
  if (!done && offered !== set && (offered || set?.id !== pick?.set)) setSet(offered)
  // What may already be paid can be bought with any balance.
  const missing = useMissingAmount(isUnsure ? null : set, pick)
  useEffect(() => {
    if (done) return celebrate('burst')
  }, [done])

  const lines = set && resolveSetItems(set, stalls)
  // Also narrows the types: below this line, the pick, the set and its lines all exist.
  if (!pick || !lines) return <Sheet open={pick !== null} onClose={onClose} title={undefined} />
  const { currency, price, items } = set
  const name = t('market.set.name', { name: pickName(set.name) })
  // Ownership comes from the set's own items, while whether something is worn comes from the stall
  // items in `lines`.
  const isOwned = items.every(({ owned }) => owned)
  // After the purchase, or if everything is owned, there is nothing left to pay. As a result, null
  // is left only for an unknown amount, which keeps the buy button busy.
  const short = done || isOwned ? 0 : missing

  async function buySet(all: SetLine[]): Promise<BuyOutcome> {
    // TypeScript doesn't carry the check above into a function declaration, hence the `!`.
    const outcome = await buyGameSet(set!, all)
    if (outcome.ok) void loadGameSets()
    return outcome
  }

  async function wearSet(all: SetLine[]): Promise<void> {
    // Closes the sheet only if wearing the set succeeded, so an error remains visible.
    if (await runPurchase('wear', () => wearGameSet(all))) onClose()
  }

  // A set that is owned and fully worn leaves nothing to do, so it gets the same close button as a
  // finished purchase. If only some items are worn, “Use” is still offered. With too low a balance
  // there is no footer.
  const footer =
    done || (isOwned && lines.every(({ item }) => item.equipped)) ? (
      <CloseButton onClose={onClose} />
    ) : isOwned ? (
      <Button variant="primary" size="lg" block loading={phase === 'busy'} onClick={() => wearSet(lines)}>
        {t('market.use')}
      </Button>
    ) : (
      !short && (
        <BuyButton
          price={price}
          currency={currency}
          busy={phase === 'busy' || short === null}
          onBuy={() => runPurchase('buy', () => buySet(lines))}
        >
          {t(`market.set.buy.${currency}`, { n: num(price) })}
        </BuyButton>
      )
    )
  return (
    <Sheet open onClose={onClose} title={name} header={null} footer={footer && <Counter phase={phase}>{footer}</Counter>}>
      {done ? (
        <Bought title={t('market.set.done')}>
          {t(lines.every(({ item }) => item.equipped) ? 'market.set.doneBody' : 'market.set.kept')}
        </Bought>
      ) : (
        <>
          <h2 className="h1">{name}</h2>
          <p className="text-ink-muted">
            {t('market.set.count', { n: num(items.length) })}
            {!isOwned && ` · ${t('market.set.hint')}`}
          </p>
        </>
      )}
      <ul className="mt-4 grid gap-2">
        {lines.map((line, place) => {
          // `items[place]` pairs each line with the set item at the same position, so both lists
          // must have the same order and length. After the purchase, each item counts as owned
          // without waiting for new data. `equipped` is forced to false, so the tag says “owned”
          // or shows the price, but never “in use”.
          const { stall, shelf, item } = line
          return (
            <li key={`${shelf} ${item.id}`} className="flex items-center gap-3">
              <SetLineArt line={line} className="w-16" />
              <span className="min-w-0 flex-1">
                <b className="h3 block truncate">{item.name}</b>
                <span className="tiny block truncate text-ink-muted">
                  {stall.shelves.find(({ id }) => id === shelf)!.label} · {stall.name}
                </span>
              </span>
              <PriceTag item={{ ...item, owned: done || items[place]!.owned, equipped: false }} />
            </li>
          )
        })}
      </ul>
      {!done && (
        <>
          {!isOwned && (
            <p className="h2 mt-4 flex items-center justify-end gap-1.5">
              <PriceApart price={separatePrice(set, lines)} />
              <CurrencyIcon c={currency} size={20} />
              {t(`market.price.${currency}`, { n: num(price) })}
            </p>
          )}
          <Refused short={short} price={price} currency={currency} error={error} owned={isOwned} />
        </>
      )}
    </Sheet>
  )
}
