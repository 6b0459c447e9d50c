/** Joins style classes; what is false, null or empty is left out. */
export const cn = (...classes: (string | false | 0 | 0n | null | undefined)[]): string => classes.filter(Boolean).join(' ')
