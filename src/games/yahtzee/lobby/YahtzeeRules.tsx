import { useNum, useT } from '#/core/i18n/hooks'
import { Card } from '#/ui/kit/Card'
import { LOWER_BOXES, UPPER_BONUS, UPPER_TARGET, type YahtzeeBox } from '../rules/yahtzeeScore'
import { useBoxHint } from '../table/useBoxHint'
import { BOX_KEYS, BoxIcon } from '../table/YahtzeeIcons'

/** The sixes stand for the boxes between them and the ones. */
const RULE_BOXES: readonly YahtzeeBox[] = ['ones', 'sixes', ...LOWER_BOXES]

/** The required dice and the points of each box. */
export function YahtzeeRules() {
  const t = useT()
  const num = useNum()
  const boxHint = useBoxHint()
  return (
    <div className="flex flex-col gap-4">
      <p className="text-ink-muted">{t('yz.sameWhy')}</p>
      <Card className="divide-y divide-line overflow-hidden">
        {RULE_BOXES.map((box) => (
          <div key={box} className="flex items-center gap-3 px-3 py-2.5">
            <span className="grid size-10 shrink-0 place-items-center rounded-field bg-brand-soft text-brand">
              <BoxIcon box={box} />
            </span>
            <span>
              <b className="h3 block">{t(BOX_KEYS[box])}</b>
              <span className="small block text-ink-muted">{boxHint(box)}</span>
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
