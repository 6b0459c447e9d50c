/** Whether a path is `place` or below it. */
export const isPathWithin = (path: string, place: string): boolean => path === place || path.startsWith(`${place}/`)
