import { useIsCardOutdated } from '#/account/useIsCardOutdated'
import { useNum, useT } from '#/core/i18n/hooks'
import { useBoostMinutesLeft } from '#/discovery/boost/countdown'
import { MyCardPreview } from '#/discovery/deck/MyCardPreview'
import { useHiddenCardText } from '#/discovery/hiddenCard'
import { levelOf, TOP_LEVEL, useProgressStore } from '#/rewards/level/progressStore'
import { Progress } from '#/ui/kit/screens/Progress'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { LevelChip } from './LevelChip'

/** The user's card as others see it, and their level. */
export function MyCardSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const boostLeft = useBoostMinutesLeft()
  const hidden = useHiddenCardText()
  const isOutdated = useIsCardOutdated()
  return (
    <Sheet open={open} onClose={onClose} title={t('me.card.open')} tall>
      <div className="flex flex-col gap-4">
        <MyCardPreview boostLeft={boostLeft} />
        <p className="small text-center text-ink-muted">{t(hidden ?? (isOutdated ? 'privacy.waits' : 'me.card.caption'))}</p>
        <LevelBar />
      </div>
    </Sheet>
  )
}

function LevelBar() {
  const t = useT()
  const num = useNum()
  const { level, into, need } = levelOf(useProgressStore(({ xp }) => xp))
  return (
    <div className="flex items-center gap-3">
      <LevelChip level={level} />
      <Progress aria-label={t('level.open')} value={into} max={need} className="flex-1" />
      <span className="tiny text-ink-muted">
        {level === TOP_LEVEL ? t('level.top') : t('me.level.next', { n: num(need - into), lvl: num(level + 1) })}
      </span>
    </div>
  )
}
