import { useNum, useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useCloseOnLeave } from '#/ui/navigation/navigation'
import { CrownArt } from '../CrownArt'
import { PrizeArt } from '../celebrations/PrizeArt'
import { showGoldLimit } from '../wallet/showGoldLimit'
import { useAdGapStore } from './adGapStore'
import { useAdRestSheet } from './adRest'

/** Offers gold membership, which removes ads. Shown after several ads. */
export function AdRestSheet() {
  const t = useT()
  const num = useNum()
  const { open, seconds, hide } = useAdRestSheet()
  useCloseOnLeave(open, hide)
  const declineRest = () => {
    useAdGapStore.getState().restDeclined()
    hide()
  }
  const acceptRest = () => {
    useAdGapStore.getState().restTaken()
    hide()
    showGoldLimit('adRest')
  }
  return (
    <Sheet
      open={open}
      onClose={declineRest}
      title={t('ads.rest.title')}
      header={
        <PrizeArt tone="gold">
          <CrownArt size={132} />
        </PrizeArt>
      }
    >
      <div className="text-center">
        <h2 className="h1">{t('ads.rest.title')}</h2>
        {seconds > 0 && <p className="mt-2 text-ink-muted">{t('ads.rest.held', { n: num(seconds) })}</p>}
        <p className="mt-2 text-ink-muted">{t('ads.rest.body')}</p>
      </div>
      <Button variant="gold" size="lg" block className="mt-6" onClick={acceptRest}>
        {t('ads.rest.cta')}
      </Button>
      <Button variant="ghost" size="lg" block className="mt-1" onClick={declineRest}>
        {t('ads.rest.later')}
      </Button>
    </Sheet>
  )
}
