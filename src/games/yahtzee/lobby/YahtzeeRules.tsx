import { useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { Card } from '#/ui/kit/Card'
import { UPPER_BONUS, UPPER_TARGET, type YahtzeeBox } from '../rules/yahtzeeScore'
import { BOX_KEYS, BoxIcon } from '../table/YahtzeeIcons'

const RULE_ROWS: readonly { box: YahtzeeBox; hint: TextKey; face?: number }[] = [
  { box: 'ones', hint: 'yz.hint.upper', face: 1 },
  { box: 'sixes', hint: 'yz.hint.upper', face: 6 },
  { box: 'three', hint: 'yz.hint.three' },
  { box: 'four', hint: 'yz.hint.four' },
  { box: 'house', hint: 'yz.hint.house' },
  { box: 'small', hint: 'yz.hint.small' },
  { box: 'large', hint: 'yz.hint.large' },
  { box: 'yahtzee', hint: 'yz.hint.yahtzee' },
  { box: 'chance', hint: 'yz.hint.chance' },
]

/** The required dice and the points of each box. */
export function YahtzeeRules() {
  const t = useT()
  const num = useNum()
  return (
    <div className="flex flex-col gap-4">
      <p className="text-ink-muted">{t('yz.sameWhy')}</p>
      <Card className="divide-y divide-line overflow-hidden">
        {RULE_ROWS.map(({ box, hint, face }) => (
          <div key={box} className="flex items-center gap-3 px-3 py-2.5">
            <span className="grid size-10 shrink-0 place-items-center rounded-field bg-brand-soft text-brand">
              <BoxIcon box={box} />
            </span>
            <span>
              <b className="h3 block">{t(BOX_KEYS[box])}</b>
              <span className="small block text-ink-muted">{t(hint, face ? { face: num(face) } : {})}</span>
            </span>
          </div>
        ))}
      </Card>
      <Card className="px-4 py-3">
        <b className="h3 block text-gold">{t('yz.bonus')}</b>
        <span className="small block text-ink-muted">{t('yz.hint.bonus', { at: num(UPPER_TARGET), n: num(UPPER_BONUS) })}</span>
      </Card>
    </div>
  )
}
