import { useNum, useT } from '#/core/i18n/hooks'
import { type LOWER_BOXES, UPPER_BOXES, type YahtzeeBox } from '../rules/yahtzeeScore'

/** Returns a function that says which dice a box requires, and what it scores. */
export function useBoxHint(): (box: YahtzeeBox) => string {
  const t = useT()
  const num = useNum()
  return (box) => {
    const face = (UPPER_BOXES as readonly string[]).indexOf(box) + 1
    return face ? t('yz.hint.upper', { face: num(face) }) : t(`yz.hint.${box as (typeof LOWER_BOXES)[number]}`)
  }
}
