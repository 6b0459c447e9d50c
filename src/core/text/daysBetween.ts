import { DAY } from '#/lib/time'

const startOfDay = (time: number) => new Date(time).setHours(0, 0, 0, 0)

/** The days from one moment to another on the phone's calendar. Rounded, because the clocks change on some days. */
export const daysBetween = (from: number, to: number): number => Math.round((startOfDay(to) - startOfDay(from)) / DAY)
