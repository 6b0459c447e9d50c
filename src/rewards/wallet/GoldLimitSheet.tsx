import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useCloseOnLeave } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { CrownArt } from '../CrownArt'
import { PrizeArt } from '../celebrations/PrizeArt'
import { GoldPerks } from './GoldPerks'
import { hideGoldLimit, useGoldLimit } from './showGoldLimit'

/** Explains that the feature the user has just tried needs gold membership, and what else that includes. */
export function GoldLimitSheet() {
  const t = useT()
  const navigate = useNavigate()
  const { open, source } = useGoldLimit()
  useCloseOnLeave(open, hideGoldLimit)
  return (
    <Sheet
      open={open}
      onClose={hideGoldLimit}
      title={t(`gold.why.${source}`)}
      header={
        <PrizeArt tone="gold">
          <CrownArt size={132} />
        </PrizeArt>
      }
      footer={
        <>
          <Button
            variant="gold"
            size="lg"
            block
            onClick={() => {
              hideGoldLimit()
              navigate('/settings/gold')
            }}
          >
            {t('gold.features.cta')}
          </Button>
          <Button variant="ghost" size="lg" block className="mt-1" onClick={hideGoldLimit}>
            {t('win.later')}
          </Button>
        </>
      }
    >
      <div className="mb-5 text-center">
        <h2 className="h1">{t(`gold.why.${source}`)}</h2>
        <p className="mt-1 text-ink-muted">{t(`gold.why.${source}.line`)}</p>
      </div>
      <GoldPerks />
    </Sheet>
  )
}
