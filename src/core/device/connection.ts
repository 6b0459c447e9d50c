interface Connection {
  type?: string
  effectiveType?: string
  saveData?: boolean
}

/** The connection type, if the browser reports it. */
const connection = (): Connection => (navigator as { connection?: Connection }).connection ?? {}

/** True only if Wi-Fi is certain and data saving is off. */
export const isOnWifi = (): boolean => connection().type === 'wifi' && !connection().saveData

/** Whether data is slow or expensive, so that downloads that the user hasn't requested should wait. */
export function isMeteredConnection(): boolean {
  const { type, effectiveType = '4g', saveData } = connection()
  return !!saveData || (type ? type !== 'wifi' && type !== 'ethernet' : effectiveType !== '4g')
}
