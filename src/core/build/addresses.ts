import { buildSettings } from './buildSettings'

/** The documents are also published here. */
export const WEBSITE = buildSettings.publicWebHost
export const SUPPORT_MAIL = `support@${WEBSITE}`
export const PRIVACY_MAIL = `privacy@${WEBSITE}`
/** Handled separately from the support queue. */
export const CHILD_SAFETY_MAIL = `child-safety@${WEBSITE}`
