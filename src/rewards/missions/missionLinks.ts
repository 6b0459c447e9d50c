import type { TextKey } from '#/core/i18n/translate'
import type { Mission } from './missions'

/** The user's code is part of the link and isn't shown. */
export const isLinkedMission = ({ verification, action }: Mission): boolean => verification === 'issued' && !!action?.url.includes('{code}')

/** How far a submitted mission is. A code counts as submitted as soon as the user has seen it. */
export const pendingText = (mission: Mission): TextKey =>
  mission.verification !== 'issued' ? 'missions.pending' : isLinkedMission(mission) ? 'missions.linked.waiting' : 'missions.issued.waiting'

/** Inserts the user's code into the address. Without a code, removes the placeholder. */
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
