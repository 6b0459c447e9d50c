interface Connection {
  type?: string
  effectiveType?: string
  saveData?: boolean
}

/** Where the browser tells it, what the device is connected by. */
const connection = (): Connection => (navigator as { connection?: Connection }).connection ?? {}

/** Wi-Fi for certain, and nobody who saves data. */
export const isOnWifi = (): boolean => connection().type === 'wifi' && !connection().saveData

/** Each byte costs time or money: what nobody has asked for can wait. */
export function paysForBytes(): boolean {
  const { type, effectiveType = '4g', saveData } = connection()
  return !!saveData || (type ? type !== 'wifi' && type !== 'ethernet' : effectiveType !== '4g')
}
