import { isCurrentTerms, type Profile } from '../profileStore'

/** Whether the user has accepted only an earlier version. */
export const hasOldTerms = ({ consent }: Profile): boolean => consent !== null && !isCurrentTerms(consent.version)
