/** What a drawing says to those who don't see it; without a name it is decoration. */
export const pictureName = (label: string | undefined) =>
  label ? ({ role: 'img', 'aria-label': label } as const) : ({ 'aria-hidden': true } as const)
