/** Common mail domains. Of two equally close ones, the first is suggested. */
export const KNOWN_MAIL_DOMAINS = [
  'gmail.com',
  'googlemail.com',
  'yahoo.com',
  'ymail.com',
  'hotmail.com',
  'outlook.com',
  'live.com',
  'msn.com',
  'icloud.com',
  'me.com',
  'aol.com',
  'proton.me',
  'protonmail.com',
  'pm.me',
  'gmx.com',
  'zoho.com',
  'mail.com',
  'yandex.com',
  'fastmail.com',
  'chmail.ir',
  'mailfa.com',
  'iran.ir',
  'ut.ac.ir',
  'sharif.edu',
]

/**
 * The edit distance: letters to insert, delete, replace or swap with their neighbour. Returns `bound + 1` as soon as the distance exceeds
 * the bound.
 */
export function editDistance(a: string, b: string, bound: number): number {
  if (a === b) return 0
  if (Math.abs(a.length - b.length) > bound) return bound + 1
  let beforeLast: number[] = []
  let last = Array.from({ length: b.length + 1 }, (_, column) => column)
  for (let row = 1; row <= a.length; row++) {
    const current = [row]
    for (let column = 1; column <= b.length; column++) {
      const changed = a[row - 1] === b[column - 1] ? 0 : 1
      let cost = Math.min(current[column - 1]! + 1, last[column]! + 1, last[column - 1]! + changed)
      const swapped = row > 1 && column > 1 && a[row - 1] === b[column - 2] && a[row - 2] === b[column - 1]
      if (swapped) cost = Math.min(cost, beforeLast[column - 2]! + 1)
      current.push(cost)
    }
    if (Math.min(...current) > bound) return bound + 1
    beforeLast = last
    last = current
  }
  return last[b.length]!
}

/** The address with a corrected domain, if it looks mistyped. */
export function suggestMailDomain(text: string): string | null {
  const address = text.trim().toLowerCase()
  const at = address.lastIndexOf('@')
  const domain = address.slice(at + 1)
  if (at < 1 || !domain.includes('.') || domain.endsWith('.') || KNOWN_MAIL_DOMAINS.includes(domain)) return null
  let best: string | null = null
  let nearest = 3
  for (const known of KNOWN_MAIL_DOMAINS) {
    if (known[0] !== domain[0]) continue
    const bound = known.length <= 8 ? 1 : 2
    const distance = editDistance(domain, known, bound)
    if (distance > bound || distance >= nearest) continue
    best = known
    nearest = distance
  }
  return best && `${address.slice(0, at)}@${best}`
}
