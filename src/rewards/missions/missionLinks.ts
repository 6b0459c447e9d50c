import type { Mission } from './missions'

/** The person's code travels in the link, and isn't shown. */
export const isLinkedMission = ({ verification, action }: Mission): boolean => verification === 'issued' && !!action?.url.includes('{code}')

/** The address with the person's code; without one, with nothing in its place. */
export function fillMissionCode(url: string, code?: string | null): string {
  if (!url.includes('{code}')) return url
  if (code) return url.replaceAll('{code}', encodeURIComponent(code))
  try {
    const address = new URL(url)
    for (const [name, value] of [...address.searchParams]) if (value.includes('{code}')) address.searchParams.delete(name)
    return address.href
  } catch {
    return url.replaceAll('{code}', '')
  }
}
