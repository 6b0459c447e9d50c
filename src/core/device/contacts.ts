/*
 * Picks a contact through the native plugin in the app, or through the browser's contact picker
 * elsewhere, and turns both results into one `ContactOutcome`. `canPickContact` decides whether
 * there is anything to ask, and `pickContact` calls it first. Failures come back as a status, so
 * callers needn't catch.
 */
import { isNative, nativePlugin } from './nativeShell'

interface ContactPlugin {
  pick: () => Promise<{ cancelled?: boolean; name?: string; phone?: string }>
}

interface ContactsManager {
  select: (fields: ['name', 'tel'], options: { multiple: false }) => Promise<{ name?: string[]; tel?: string[] }[]>
}

type ContactOutcome =
  { status: 'picked'; name: string | null; phone: string } | { status: 'cancelled' | 'noNumber' | 'failed' | 'unsupported' }

const contactPlugin = () => nativePlugin<ContactPlugin>('ContactPick')

/**
 * `globalThis` keeps this from throwing where there is no `navigator` at all.
 */
const browserContacts = () => (globalThis.navigator as (Navigator & { contacts?: ContactsManager }) | undefined)?.contacts ?? null

export function canPickContact(): boolean {
  return isNative ? contactPlugin() !== null : typeof browserContacts()?.select === 'function'
}

/**
 * An empty phone number counts as none, and an empty name becomes null.
 */
const picked = (name: string | undefined, phone: string | undefined): ContactOutcome =>
  phone ? { status: 'picked', name: name || null, phone } : { status: 'noNumber' }

/** Lets the user pick one contact from the phone's address book. */
export async function pickContact(): Promise<ContactOutcome> {
  // The `!` on the plugin and on the browser's contacts below rely on this check.
  if (!canPickContact()) return { status: 'unsupported' }
  try {
    if (isNative) {
      const { cancelled, name, phone } = await contactPlugin()!.pick()
      return cancelled ? { status: 'cancelled' } : picked(name, phone)
    }
    // The browser gives an array even for a single choice. It is empty if the user closes the
    // picker.
    const [contact] = await browserContacts()!.select(['name', 'tel'], { multiple: false })
    return contact ? picked(contact.name?.find(Boolean), contact.tel?.find(Boolean)) : { status: 'cancelled' }
  } catch {
    return { status: 'failed' }
  }
}
