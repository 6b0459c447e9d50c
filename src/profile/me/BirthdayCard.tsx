import { Cake } from 'lucide-react'
import { haptic } from '#/core/device/haptics'
import { useTokenStore } from '#/core/net/tokens'
import { grantRewards } from '#/rewards/grantRewards'
import { useNum, useT } from '#/ui/i18n/hooks'
import { CoinArt, DiamondArt } from '#/ui/identity/CurrencyArt'
import { Button } from '#/ui/kit/Button'
import { Card } from '#/ui/kit/Card'
import { celebrate } from '#/ui/kit/celebrate'
import { IconTile } from '#/ui/kit/IconTile'
import { BIRTHDAY_GRANT } from '#/ui/rules/birthday'
import { playSfx } from '#/ui/sound/sfx'
import { useBirthdayStore, useIsMyBirthday } from './birthdayStore'

const { coins, gems } = BIRTHDAY_GRANT

/**
 * Greets the person on their birthday. The gift is put into this phone's own wallet; where the server keeps the balances it would be
 * gone with the next answer, so it isn't promised there.
 */
export function BirthdayCard({ now }: { now: number }) {
  const t = useT()
  const num = useNum()
  const isToday = useIsMyBirthday(now)
  const gives = !useTokenStore(({ has }) => has)
  const year = new Date(now).getFullYear()
  const taken = useBirthdayStore(({ claimedYear }) => claimedYear === year)
  if (!isToday) return null

  function take(): void {
    if (!useBirthdayStore.getState().claim(year)) return
    grantRewards([
      { kind: 'coin', amount: coins },
      { kind: 'gem', amount: gems },
    ])
    haptic('reward')
    playSfx('coin')
    celebrate('stars')
  }

  return (
    <Card className="flex items-center gap-3 px-3.5 py-3">
      <IconTile tone="love" className="size-11 rounded-2xl">
        <Cake size={22} />
      </IconTile>
      <div className="min-w-0 flex-1">
        <h2 className="h3">{t('bday.mine')}</h2>
        {gives && <p className="small text-ink-muted">{t(taken ? 'bday.mine.taken' : 'bday.mine.sub')}</p>}
      </div>
      {gives && taken && (
        <span className="tiny flex items-center gap-1 font-bold">
          {num(coins)}
          <CoinArt size={16} />
          {num(gems)}
          <DiamondArt size={16} />
        </span>
      )}
      {gives && !taken && (
        <Button size="sm" variant="primary" onClick={take}>
          {t('bday.mine.take')} {num(coins)}
          <CoinArt size={16} />
        </Button>
      )}
    </Card>
  )
}
