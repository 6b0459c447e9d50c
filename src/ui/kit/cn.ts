/** Joins class names, without false, null and empty values. */
export const cn = (...classes: (string | false | 0 | 0n | null | undefined)[]): string => classes.filter(Boolean).join(' ')
