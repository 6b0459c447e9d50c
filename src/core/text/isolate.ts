/** Keeps the order of a number, time or address within Persian text, without affecting the text around it. */
export const isolate = (text: string): string => `\u2066${text}\u2069`

/** A gain, such as "+5". */
export const isolatePlus = (text: string): string => isolate(`+${text}`)

/** Gives a name its own text direction, whatever the language around it. */
export const isolateName = (name: string): string => `\u2068${name}\u2069`
