/** The name of a drawing for screen readers. Without a label, it is decoration. */
export const pictureName = (label: string | undefined) =>
  label ? ({ role: 'img', 'aria-label': label } as const) : ({ 'aria-hidden': true } as const)
