import { nativePlugin } from './nativeShell'

interface SettingsPlugin {
  open: (page: { optionAndroid: string; optionIOS: string }) => Promise<unknown>
}

/** Opens this app's page in the system settings. Returns false if there is none. */
export async function openAppSettings(): Promise<boolean> {
  try {
    const plugin = nativePlugin<SettingsPlugin>('NativeSettings')
    await plugin?.open({ optionAndroid: 'application_details', optionIOS: 'app' })
    return plugin !== null
  } catch {
    return false
  }
}
