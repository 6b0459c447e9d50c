import { flushBlocks } from './blocks/blockUser'
import { flushReports } from './reports/reportQueue'

function tell(): void {
  void flushBlocks()
  void flushReports()
}

let listening = false

/** Blocks and reports that found no network go out now, and whenever it returns. */
export function keepTelling(): void {
  if (!listening) addEventListener('online', tell)
  listening = true
  tell()
}
