import { useRef } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { ChestArt } from '../ChestArt'
import { RewardChips } from '../RewardChips'
import type { Reward } from '../reward'
import { Segments } from './Segments'

interface DailyChestRowProps {
  gold: boolean
  done: number
  total: number
  rewards: readonly Reward[]
  opened: boolean
  busy: boolean
  onOpen: (from: Element) => void
}

/** The daily chest. Each completed mission fills a step, and the last one unlocks the chest. The background is gold in both themes. */
export function DailyChestRow({ gold, done, total, rewards, opened, busy, onOpen }: DailyChestRowProps) {
  const t = useT()
  const num = useNum()
  const card = useRef<HTMLElement>(null)
  const isFull = total > 0 && done >= total
  return (
    <section ref={card} data-kv-row="missions.chest" data-theme="light" className="mission-chest">
      <div className="flex items-center">
        <div className="min-w-0 flex-1">
          <h2 className="h1 flex items-center gap-2">
            {t('missions.chest.name')}
            {gold && (
              <span className="tiny rounded-full bg-on-gold px-2 py-0.5 font-bold text-gold-bright">{t('missions.chest.mult')}</span>
            )}
          </h2>
          <p className="small font-medium">{t(opened ? 'missions.chest.done' : isFull ? 'missions.chest' : 'missions.chest.left')}</p>
          <Segments count={total} filled={done} className="mt-2.5 max-w-47" />
          <div className="mt-2 flex min-h-6 flex-wrap items-center gap-x-3">
            <span className="tiny font-bold">{t('missions.count', { done: num(done), total: num(total) })}</span>
            {!opened && !isFull && <RewardChips rewards={rewards} max={2} size={18} strong />}
          </div>
        </div>
        <ChestArt tier={gold ? 'gold' : 'silver'} open={opened} size={148} />
      </div>
      {isFull && !opened && (
        <Button variant="primary" size="lg" block loading={busy} className="relative mt-3" onClick={() => onOpen(card.current!)}>
          {t('missions.chest.take')}
        </Button>
      )}
    </section>
  )
}
