/*
 * Shows the ludo shop as a sheet with a tab per kind of item, a grid to choose from and one button
 * that buys or puts on the choice. The shelves are computed at each render from the wallet and the
 * loadout, so a purchase, or its refusal by the server, shows without copying ownership into local
 * state. Local state holds just the tab, the tapped id and the host's mood. A tap in the grid
 * merely selects; coins are spent by the footer button.
 */
import { Check } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { openStoreSheet } from '#/rewards/wallet/storeSheet'
import { useWalletStore } from '#/rewards/walletStore'
import { useNum, useT } from '#/ui/i18n/hooks'
import { CoinArt } from '#/ui/identity/CurrencyArt'
import { Button } from '#/ui/kit/Button'
import { cn } from '#/ui/kit/cn'
import { Segmented } from '#/ui/kit/Segmented'
import { Sheet } from '#/ui/kit/Sheet'
import { playSfx } from '#/ui/sound/sfx'
import { diceSkinOf } from './diceSkins'
import { LudoDie } from './LudoDie'
import { type LudoKind, useLudoLoadout } from './ludoLoadout'
import { pawnArt, pawnSetOf } from './ludoPawnSets'
import { OWN_SEAT } from './ludoSeats'
import { ludoShelves, takeLudoItem } from './ludoStall'
import { boardThumb, LUDO_THEMES } from './ludoThemes'

function ItemArt({ kind, id }: { kind: LudoKind; id: string }) {
  if (kind === 'dice') return <LudoDie value={5} turn={0} skin={diceSkinOf(id)} className="text-[44px]" />
  if (kind === 'pawns') return <img src={pawnArt(pawnSetOf(id), OWN_SEAT)} alt="" draggable={false} className="h-19" />
  // What is neither dice nor pawns is a board, whose id must be a key of LUDO_THEMES.
  return <img src={boardThumb(LUDO_THEMES[id]!)} alt="" draggable={false} className="size-19 rounded-lg" />
}

interface LudoShopProps {
  open: boolean
  onClose: () => void
}

/** Dice, pawns and boards, to look at, to buy and to play with. */
export function LudoShop({ open, onClose }: LudoShopProps) {
  const t = useT()
  const num = useNum()
  const wallet = useWalletStore()
  const worn = useLudoLoadout()
  const [kind, setKind] = useState<LudoKind>('dice')
  const [chosen, setChosen] = useState<string | null>(null)
  // Changed by take() alone, so the host's last message stays while the user looks at other items.
  const [mood, setMood] = useState<'idle' | 'bought' | 'short'>('idle')
  const shelves = ludoShelves(wallet, worn)
  const shelf = shelves.find((one) => one.kind === kind)!
  // Before a tap, the worn item is selected, and if none on this shelf is worn, the first. The
  // last step needs a shelf with at least one item.
  const item = shelf.items.find(({ id }) => id === chosen) ?? shelf.items.find((one) => one.worn) ?? shelf.items[0]!

  function take(): void {
    // False means that the item was neither bought nor put on. The store sheet then gets the
    // missing amount: a price of 450 with 300 coins asks for 150.
    if (!takeLudoItem(kind, item)) {
      haptic('warning')
      setMood('short')
      openStoreSheet('coin', { kind: 'short', need: item.price - wallet.coins })
      return
    }
    // This item comes from the render before the purchase, so owned still tells a new purchase
    // from a change to something already owned.
    haptic(item.owned ? 'success' : 'reward')
    playSfx(item.owned ? 'tap' : 'buy')
    setMood('bought')
    // The board lies under the sheet: it should be seen.
    if (kind === 'boards') onClose()
  }

  return (
    <Sheet
      open={open}
      onClose={onClose}
      title={t('ludo.shop')}
      footer={
        <Button variant={item.owned ? 'primary' : 'gold'} size="lg" block disabled={item.worn} onClick={take}>
          {item.worn ? t('market.equipped') : item.owned ? t('market.use') : t('market.buy.coin', { n: num(item.price) })}
        </Button>
      }
    >
      <p role="status" className="mb-3 flex items-center gap-3 text-ink-muted">
        <img src="/toys/shop.webp" alt="" width={44} height={44} draggable={false} />
        {t(`ludo.host.${mood}`)}
      </p>
      <Segmented
        value={kind}
        label={t('ludo.shop')}
        options={shelves.map((one) => ({ value: one.kind, label: t(one.label) }))}
        onChange={(next) => {
          setKind(next)
          // Lets the next tab start with its worn item, and keeps an old choice from returning
          // when the user comes back to this tab.
          setChosen(null)
        }}
      />
      <p className="small my-3 text-ink-muted">{t(shelf.hint)}</p>
      <div className="grid grid-cols-3 gap-2">
        {shelf.items.map(({ id, name, price, owned, worn: inUse }) => (
          <button
            key={id}
            type="button"
            aria-pressed={item.id === id}
            className={cn(
              'tone-brand grid h-36 content-between justify-items-center rounded-card bg-fill px-1 py-2.5 transition-transform active:scale-95',
              item.id === id && 'edge-active',
            )}
            onClick={() => {
              haptic('select')
              setChosen(id)
            }}
          >
            <span className="grid h-20 place-items-center">
              <ItemArt kind={kind} id={id} />
            </span>
            <span className="grid justify-items-center">
              <b className="small">{t(name)}</b>
              <span className="tiny inline-flex items-center gap-1 text-ink-muted">
                {owned ? inUse && <Check size={12} strokeWidth={3} className="text-live" /> : <CoinArt size={13} />}
                {owned ? t(inUse ? 'market.equipped' : 'market.have') : num(price)}
              </span>
            </span>
          </button>
        ))}
      </div>
    </Sheet>
  )
}
