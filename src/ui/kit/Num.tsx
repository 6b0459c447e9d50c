import { formatNum } from '#/ui/i18n/format'

/** A number with Persian digits and grouping, whatever the language. `latin`, or a text, stays as it is. */
export const Num = ({ value, latin = false }: { value: number | string; latin?: boolean }) => (
  <span className="tabular-nums">{typeof value === 'string' || latin ? value : formatNum(value, 'fa')}</span>
)
