import { type Profile, TERMS_VERSION } from '../profileStore'

/** Whether the user has accepted only an earlier version. */
export const hasOldTerms = ({ consent }: Profile): boolean => consent !== null && consent.version !== TERMS_VERSION
