import { isNative } from './nativeShell'

/** A URL through which the page can read one of the phone's files. */
export function phoneFileUrl(path: string): string {
  const { Capacitor } = window as { Capacitor?: { convertFileSrc?: (path: string) => string } }
  return (isNative && Capacitor?.convertFileSrc?.(path)) || path
}
