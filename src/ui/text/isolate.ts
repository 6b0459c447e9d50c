/** Keeps a number, a time or an address in its own order within Persian text, and the text around it undisturbed. */
export const isolate = (text: string): string => `\u2066${text}\u2069`

/** A gain: "+5". */
export const isolatePlus = (text: string): string => isolate(`+${text}`)

/** A name runs its own way, whatever the language around it. */
export const isolateName = (name: string): string => `\u2068${name}\u2069`
