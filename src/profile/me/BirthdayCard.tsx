import { Cake } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { isTemporary } from '#/core/net/request/failure'
import { BIRTHDAY_GRANT } from '#/core/rules/birthday'
import { playSfx } from '#/core/sound/sfx'
import { celebrate } from '#/ui/kit/animation/celebrate'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { takeBirthdayGift, useBirthdayStore, useMyBirthdayYear } from './birthdayStore'

const { coins, gems } = BIRTHDAY_GRANT

/** Congratulates the user on their birthday and offers a gift once a year. The server may refuse the gift. */
export function BirthdayCard({ now }: { now: number }) {
  const t = useT()
  const year = useMyBirthdayYear(now)
  const [busy, setBusy] = useState(false)
  const [isRefused, setRefused] = useState(false)
  const isClaimed = useBirthdayStore(({ claimedYear }) => claimedYear === year)
  const isOffered = useBirthdayStore(({ closedYear }) => closedYear !== year)
  if (year === null) return null
  const gives = isClaimed || (isOffered && !isRefused)

  async function claimGift(forYear: number): Promise<void> {
    setBusy(true)
    const outcome = await takeBirthdayGift(forYear)
    setBusy(false)
    setRefused(outcome === 'refused' || outcome === 'missing')
    if (outcome === 'unsure' || isTemporary(outcome)) pushAlert({ id: 'birthday', tone: 'warning', title: t('bday.mine.unsure') })
    if (outcome !== 'given') return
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
        {(gives || isRefused) && (
          <p role="status" className="small text-ink-muted">
            {t(isClaimed ? 'bday.mine.taken' : isRefused ? 'bday.mine.none' : 'bday.mine.sub')}
          </p>
        )}
      </div>
      {gives && (
        <div className="flex flex-col items-end gap-1.5">
          <span className="tiny flex items-center gap-1 font-bold">
            <CurrencySum currency="coin" value={coins} after />
            <CurrencySum currency="gem" value={gems} after />
          </span>
          {!isClaimed && (
            <Button size="sm" variant="primary" loading={busy} onClick={() => claimGift(year)}>
              {t('bday.mine.take')}
            </Button>
          )}
        </div>
      )}
    </Card>
  )
}
