import { useLocation } from 'react-router'
import { useNum, useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { CoinsArt, GemsArt } from '#/ui/kit/currency/CurrencyArt'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { isPlaying } from '#/ui/navigation/interruptions/kinds'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { useCloseOnLeave } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { PrizeArt } from '../celebrations/PrizeArt'
import { ToyArt } from '../ToyArt'
import { TOY_ART } from '../toys'
import { useBalances } from '../walletStore'
import { getShortfall, useStoreSheet } from './storeSheet'

/** One currency: the balance, how much is missing, and how to get more. */
export function CurrencySheet() {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const { pathname } = useLocation()
  const { open, tab, reason, balanceBefore, hide } = useStoreSheet()
  const isInMatch = useSheetQueue(isPlaying)
  useCloseOnLeave(open, hide)
  const balance = useBalances()[tab]
  const short = getShortfall({ reason, balanceBefore }, balance)
  const title = short ? t(`wallet.short.${tab}`, { n: num(short) }) : t(`reward.unit.${tab}`, { n: num(balance) })
  const openPage = (path: string) => {
    hide()
    navigate(path)
  }
  return (
    <Sheet
      open={open}
      onClose={hide}
      title={title}
      header={
        <PrizeArt tone={tab === 'gem' ? 'diamond' : 'gold'}>
          {tab === 'gem' ? (
            <ToyArt src={TOY_ART.gems} size={132} eager fallback={<GemsArt size={96} />} />
          ) : (
            <ToyArt src={TOY_ART.coins} size={132} eager fallback={<CoinsArt size={96} />} />
          )}
        </PrizeArt>
      }
    >
      <div className="text-center">
        <h2 className="h1">{title}</h2>
        {short > 0 && (
          <p className="mt-1 font-medium text-ink">
            {t('win.balance')}: {t(`reward.unit.${tab}`, { n: num(balance) })}
          </p>
        )}
        <p className="mt-2 text-ink-muted">{t(`wallet.short.${tab}.body`)}</p>
      </div>
      {isInMatch ? (
        // All ways to get more lead out of the match.
        <Button size="lg" block className="mt-6" onClick={hide}>
          {t('common.close')}
        </Button>
      ) : (
        <>
          <Button variant="primary" size="lg" block className="mt-6" onClick={() => openPage('/missions')}>
            {t('wallet.short.earn')}
          </Button>
          {/* A user who only checks the balance may want to spend it. Not needed in the shop itself. */}
          {!reason && pathname !== '/shop' && (
            <Button size="lg" block className="mt-2" onClick={() => openPage('/shop')}>
              {t('shop.title')}
            </Button>
          )}
          <Button variant="ghost" size="lg" block className="mt-1" onClick={() => openPage('/settings/wallet')}>
            {t('reward.wallet')}
          </Button>
        </>
      )}
    </Sheet>
  )
}
