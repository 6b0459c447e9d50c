/** Joins style classes; what is false, null or empty is left out. */
export const cn = (...classes: (string | false | null | undefined)[]): string => classes.filter(Boolean).join(' ')
