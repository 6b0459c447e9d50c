import { Check } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { playSfx } from '#/core/sound/sfx'
import { PayButton } from '#/rewards/PayButton'
import { useCanPay, useMissingAmount } from '#/rewards/wallet/storeSheet'
import { useWalletStore } from '#/rewards/walletStore'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { isPlaying } from '#/ui/navigation/interruptions/kinds'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { REACTION_PRICE, REACTIONS, type ReactionId, useOwnedReactions, useReactionLabel, useReactionsStore } from './gameReactions'
import { ReactionFace } from './ReactionFace'

const PRICE = { price: REACTION_PRICE, currency: 'coin' } as const

/** All reactions, to look at and to buy. */
export function FacesShop({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const coins = useWalletStore((wallet) => wallet.coins)
  const { buy } = useReactionsStore()
  const ownedIds = useOwnedReactions()
  const affordable = coins >= REACTION_PRICE
  const { isAsking, canPay } = useCanPay()
  // The ways to get coins lead out of the match.
  const isInMatch = useSheetQueue(isPlaying)
  const [chosen, setChosen] = useState<ReactionId | null>(null)
  const wanted = affordable && chosen && !ownedIds.includes(chosen) ? chosen : null

  function buyChosen(): void {
    const bought = wanted !== null && buy(wanted)
    haptic(bought ? 'reward' : 'warning')
    if (bought) playSfx('coin')
  }
  return (
    <Sheet
      open={open}
      onClose={onClose}
      title={t('quiz.shop.title')}
      footer={
        affordable && (
          <PayButton
            buys={wanted ?? ''}
            variant="primary"
            size="lg"
            block
            disabled={!wanted}
            trailing={<CurrencySum currency="coin" value={REACTION_PRICE} size={18} />}
            onClick={buyChosen}
          >
            {t('quiz.shop.buy')}
          </PayButton>
        )
      }
      header={
        <div className="flex items-center gap-3 px-5 pb-3">
          <span className="min-w-0 flex-1">
            <h2 className="h2">{t('quiz.shop.title')}</h2>
            <span className="small block text-ink-muted">{t('quiz.shop.body')}</span>
          </span>
          {!affordable && (
            <span className="h3 inline-flex min-h-9 items-center gap-1.5 rounded-full bg-gold-soft px-3 text-gold">
              <CurrencySum currency="coin" value={REACTION_PRICE} size={18} />
            </span>
          )}
        </div>
      }
    >
      <div className="grid grid-cols-4 gap-2">
        {REACTIONS.map((id) => (
          <FacesShopTile
            key={id}
            id={id}
            owned={ownedIds.includes(id)}
            affordable={affordable}
            chosen={id === wanted}
            onChoose={() => setChosen(id)}
          />
        ))}
      </div>
      {!affordable &&
        (isInMatch ? (
          <MissingCoins />
        ) : (
          <Button variant="ghost" block className="mt-3 text-gold hover:text-gold" loading={isAsking} onClick={() => canPay(PRICE)}>
            {t('quiz.shop.broke')}
          </Button>
        ))}
    </Sheet>
  )
}

function MissingCoins() {
  const t = useT()
  const num = useNum()
  const [opening] = useState({})
  const missing = useMissingAmount(PRICE, opening)
  return !!missing && <p className="small mt-3 text-center text-ink-muted">{t('shop.shortBy', { n: num(missing) })}</p>
}

interface FacesShopTileProps {
  id: ReactionId
  owned: boolean
  affordable: boolean
  chosen: boolean
  onChoose: () => void
}

function FacesShopTile({ id, owned, affordable, chosen, onChoose }: FacesShopTileProps) {
  const t = useT()
  const label = useReactionLabel(id)
  return (
    <PlainButton
      aria-label={owned ? `${label} – ${t('quiz.shop.owned')}` : label}
      aria-pressed={owned ? undefined : chosen}
      disabled={owned || !affordable}
      className={cn(
        'grid aspect-square place-items-center content-center gap-1.5 rounded-card bg-fill transition-transform duration-150 active:scale-95',
        !owned && !affordable && 'opacity-45',
        chosen && 'bg-brand-soft ring-2 ring-brand',
      )}
      feel="select"
      onClick={onChoose}
    >
      <ReactionFace id={id} beat={owned} className="size-10 text-[30px]" />
      <span className="grid h-4 place-items-center">
        {owned && (
          <span className="grid size-4 place-items-center rounded-full bg-live text-surface">
            <Check size={11} strokeWidth={4} aria-hidden="true" />
          </span>
        )}
      </span>
    </PlainButton>
  )
}
