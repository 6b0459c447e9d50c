/** The local day as year-month-day, without leading zeros. */
export function dayKey(time = Date.now()): string {
  const day = new Date(time)
  return `${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`
}
