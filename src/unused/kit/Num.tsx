import { formatNum } from '#/core/i18n/format'

/** Formats a number with Persian digits and separators in every language. Texts, and numbers with `latin`, stay unchanged. */
export const Num = ({ value, latin = false }: { value: number | string; latin?: boolean }) => (
  <span className="tabular-nums">{typeof value === 'string' || latin ? value : formatNum(value, 'fa')}</span>
)
