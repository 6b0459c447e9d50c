/** Pauses in ms before a change is repeated after a lost response. */
export const REPEAT_PAUSES = [300, 1500]
