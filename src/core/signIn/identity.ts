export interface SignInIdentity {
  channel: 'email' | 'phone'
  /** The address in lower case, or the number as international digits without "+". */
  value: string
}

/** All calling codes with one or two digits. No code begins another one, so all others have three. */
const SHORT_CALLING_CODE = /^(?:1|7|2[07]|3[0-469]|4[013-9]|5[1-8]|6[0-6]|8[1246]|9[0-58])/

/** Hides most of an address or number, but keeps it recognisable. */
export function maskIdentity({ channel, value }: SignInIdentity): string {
  if (channel === 'email') {
    const at = value.lastIndexOf('@')
    return `${value.slice(0, Math.min(2, at))}•••${value.slice(at)}`
  }
  const code = SHORT_CALLING_CODE.exec(value)?.[0] ?? value.slice(0, 3)
  const rest = value.slice(code.length)
  return `+${code} ${rest.slice(0, rest.length > 7 ? 3 : 2)}•••${rest.slice(-4)}`
}
