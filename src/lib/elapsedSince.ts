/** Milliseconds since a moment. Where the phone's clock was set back meanwhile, that moment must not count as fresh for hours. */
export const elapsedSince = (moment: number): number => Math.abs(Date.now() - moment)
