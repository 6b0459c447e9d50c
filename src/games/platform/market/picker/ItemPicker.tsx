/*
 * Lets the user pick an item from a game's shelves, preview it, then wear, buy, rent or renew it
 * from the bar at the bottom. The component stores only ids for the tab and the selection, and
 * looks up the item again in `games` on each render, so the bar follows changes to ownership and
 * price. A tap on a cell sets the selection, which triggers the preview. The button in the bar
 * leads to `takeItem`, which checks the balance where needed before the shelf's own `onTake`
 * carries out the action.
 */
import { Fragment, type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { useNow } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { daysLeft } from '#/core/rules/styleCatalogue'
import { preloadSoundGroups } from '#/core/sound/samples'
import { playSfx } from '#/core/sound/sfx'
import { HOUR } from '#/lib/time'
import { useCanPay, useStoreSheet } from '#/rewards/wallet/storeSheet'
import { useBalances } from '#/rewards/walletStore'
import { SlidingNumber } from '#/ui/kit/animation/SlidingNumber'
import { Button } from '#/ui/kit/buttons/Button'
import { Chip } from '#/ui/kit/buttons/Chip'
import { CoinArt, DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { PickerShelf } from './PickerShelf'
import { findPickedItem, type PickableGame, type PickableItem, type Picked } from './picker'

interface ItemPickerProps {
  /**
   * The first game is the initial tab. With an empty list, nothing is rendered.
   */
  games: readonly PickableGame[]
  /** Shown at the start of the header. */
  head?: ReactNode
  /** Called when the user selects an item, so that it can be previewed. */
  onPeek?: (item: PickableItem, shelf: string) => void
}

/** Shelves of items to wear, buy or rent, with the selected one in a bar at the bottom. Fills its container. */
export function ItemPicker({ games, head, onPeek }: ItemPickerProps) {
  const [tab, setTab] = useState(games[0]?.id)
  // Null until the user taps an item in this tab. Until then, the bar shows the worn item, if
  // there is one. The shelf id is needed too, because the lookup matches both ids.
  const [chosen, setChosen] = useState<{ shelf: string; item: string } | null>(null)
  // The id of the item that the user couldn't pay for. The bar shows the missing amount only while
  // this is the item in it.
  const [shortOf, setShortOf] = useState<string | null>(null)
  const { isAsking, canPay } = useCanPay()
  // The stored tab may match no game, for example if the list was empty at first or has changed
  // since. The first game then takes its place.
  const game = games.find(({ id }) => id === tab) ?? games[0]
  // Null if nothing is selected and nothing is worn, in which case there is no bar.
  const picked = game ? findPickedItem(game, chosen) : null
  const { id, owned } = picked?.item ?? {}

  useEffect(() => preloadSoundGroups(['shop']), [])
  // Reads the latest `picked` and `onPeek` without making them dependencies, so a parent that
  // passes a new function on each render doesn't restart the preview. Without a selection nothing
  // is reported, so the worn item shown at the start doesn't count as a preview.
  const previewPickedItem = useEffectEvent(() => picked && chosen && onPeek?.(picked.item, picked.shelf.id))
  // biome-ignore lint/correctness/useExhaustiveDependencies: the preview changes only with these
  useEffect(() => void previewPickedItem(), [id, picked?.shelf.id, owned, chosen])
  // Forgets the shortage as soon as another item is in the bar, so the message doesn't return when
  // the user comes back to the first one. Setting state during rendering is fine here because the
  // condition is false on the next pass.
  if (shortOf !== null && shortOf !== id) setShortOf(null)

  // Must stay below the hooks, which have to run in the same order on each render.
  if (!game) return null
  // Group headings replace the game's name as the title, which is otherwise shown when there is
  // only one game.
  const grouped = game.shelves.some(({ group }) => group)

  // Wearing an owned item costs nothing and skips the balance check. Buying and renewing both go
  // through `canPay` first. `shelf` and `item` are those of the render in which the button was
  // tapped, even if the user selects something else during the wait.
  async function takeItem({ shelf, item }: Picked, renew = false): Promise<void> {
    if (item.owned && !renew) {
      haptic('select')
      shelf.onTake(item)
      return
    }
    if (!(await canPay(item))) {
      haptic('warning')
      // The sheet stays closed if the balance is unknown.
      if (useStoreSheet.getState().open) setShortOf(item.id)
      return
    }
    // `renew` is added only for a renewal, so that the shelf can tell it from wearing an item that
    // is already owned. The result is false if nothing has changed, and then there is no purchase
    // sound.
    const taken = shelf.onTake(renew ? { ...item, renew } : item)
    haptic(taken ? 'success' : 'error')
    if (taken) playSfx('buy')
  }

  return (
    <div className="flex h-full min-h-0 flex-col">
      <header className="flex shrink-0 items-center gap-3 px-5 pb-3">
        <div className="min-w-0 flex-1">{head}</div>
        <PickerPurse />
      </header>
      {games.length > 1 ? (
        <Scroller role="tablist" className="flex shrink-0 gap-2 px-5 pb-3">
          {games.map(({ id: key, name, icon }) => (
            <Chip
              key={key}
              role="tab"
              active={key === game.id}
              icon={icon && <img src={icon} alt="" width={20} height={20} draggable={false} className="rounded-md" />}
              onClick={() => {
                setTab(key)
                // The selection belongs to the shelves of the previous game. Clearing it lets the
                // bar start with the item worn in the new one.
                setChosen(null)
              }}
            >
              {name}
            </Chip>
          ))}
        </Scroller>
      ) : (
        !grouped && <h2 className="h2 px-5 pb-2">{game.name}</h2>
      )}
      <Scroller axis="y" className="flex min-h-0 flex-1 flex-col gap-5 pb-[calc(20px+var(--kv-safe-bottom))]">
        {game.shelves.map((shelf, place) => (
          <Fragment key={shelf.id}>
            {shelf.group && shelf.group !== game.shelves[place - 1]?.group && (
              <header className="-mb-2 px-5 first:mt-0">
                <h2 className="h2">{shelf.group}</h2>
                {shelf.groupNote && <p className="small text-ink-muted">{shelf.groupNote}</p>}
              </header>
            )}
            <PickerShelf
              shelf={shelf}
              picked={shelf.id === picked?.shelf.id ? id : undefined}
              onPick={(item) => {
                // If the server is still asked about another item, the answer no longer counts.
                guardNavigation()
                // A new object each time, so a second tap on the same item runs the preview effect
                // again.
                setChosen({ shelf: shelf.id, item })
              }}
            />
          </Fragment>
        ))}
      </Scroller>
      {picked && <PickerBar picked={picked} short={shortOf === id} busy={isAsking} onTake={(renew) => takeItem(picked, renew)} />}
    </div>
  )
}

/**
 * Shows both balances. The pictures get a hidden text label each, so that a screen reader can tell
 * the two numbers apart.
 */
function PickerPurse() {
  const t = useT()
  const balances = useBalances()
  return (
    <span className="small relative inline-flex min-h-9 shrink-0 items-center gap-2 rounded-full bg-fill px-3 font-bold shadow-fill">
      <span className="sr-only">{t('wallet.gem')}</span>
      <DiamondArt size={18} />
      <SlidingNumber value={balances.gem} />
      <span aria-hidden="true" className="h-4 w-px bg-line-strong" />
      <span className="sr-only">{t('wallet.coin')}</span>
      <CoinArt size={18} />
      <SlidingNumber value={balances.coin} />
    </span>
  )
}

interface PickerBarProps {
  picked: Picked
  /** The user has tried to buy, but the balance is too low. */
  short: boolean
  /** The server is asked whether the user can pay. */
  busy: boolean
  /**
   * Called with true to extend a rental, and without an argument to wear or buy.
   */
  onTake: (renew?: boolean) => void
}

function PickerBar({ picked: { item }, short, busy, onTake }: PickerBarProps) {
  const t = useT()
  const num = useNum()
  const balances = useBalances()
  const { name, hint, art, price, currency, owned, equipped, days, until } = item
  const now = useNow(HOUR, until ?? null)
  // True only for a rental that the user has now. An item that is still to be rented has `days`
  // too, but gets the normal “Buy” button.
  const rental = owned && (days !== undefined || until !== undefined)
  // Computed from the current balance: with a price of 500 and a balance of 320, 180 is missing.
  // Once the balance reaches 500, the result is 0 and the message disappears, even if `short` is
  // still true.
  const missing = short ? price - balances[currency] : 0
  // Used in one of two places: as the status line of an item to buy, or in the renewal line of a
  // current rental.
  const cost = (
    <>
      <b className="inline-flex items-center gap-1 text-ink">
        <CurrencySum currency={currency} value={price} size={15} />
      </b>
      {days !== undefined && t('shop.rentDays', { n: num(days) })}
    </>
  )

  // A rental in use has “Renew” as its main button, because there is nothing left to put on. A
  // rental that isn't worn gets “Use” and “Renew” side by side.
  return (
    <footer className="shrink-0 rounded-t-sheet bg-surface px-5 pt-3 pb-[calc(12px+var(--kv-safe-bottom))] shadow-elev-sheet">
      <p aria-live="polite" className="small text-center font-medium text-danger">
        {missing > 0 && t(currency === 'gem' ? 'shop.shortByGem' : 'shop.shortBy', { n: num(missing) })}
      </p>
      <div className="flex items-center gap-3">
        <span className="grid size-14 shrink-0 place-items-center overflow-hidden rounded-field bg-fill">{art}</span>
        <span className="min-w-0 flex-1">
          <b className="h3 block truncate">{name}</b>
          {hint && <span className="tiny block truncate text-ink-muted">{hint}</span>}
          <span className="small flex items-center gap-1 text-ink-muted">
            {owned && until !== undefined
              ? t('shop.daysLeft', { n: num(daysLeft(until, now) ?? 0) })
              : equipped
                ? t('shop.inUse')
                : owned
                  ? t('shop.owned')
                  : price === 0
                    ? t('shop.free')
                    : cost}
          </span>
          {rental && (
            <span className="small flex flex-wrap items-center gap-x-1 text-ink-muted">
              {t('shop.renewal')} {cost}
            </span>
          )}
        </span>
        {/* After the purchase, “Renew” replaces “Buy”, and a second tap would pay again. */}
        <span data-pays={`${owned} ${equipped} ${until}`} className="flex shrink-0 gap-3">
          {rental && equipped ? (
            <Button variant="primary" loading={busy} onClick={() => onTake(true)}>
              {t('shop.renew')}
            </Button>
          ) : (
            <>
              <Button variant="primary" disabled={equipped} loading={busy && !owned} onClick={() => onTake()}>
                {t(equipped ? 'shop.inUse' : owned ? 'shop.use' : 'shop.buy')}
              </Button>
              {rental && (
                <Button loading={busy} onClick={() => onTake(true)}>
                  {t('shop.renew')}
                </Button>
              )}
            </>
          )}
        </span>
      </div>
    </footer>
  )
}
