import type { LegalDoc } from './legalDocs'

const bodies = import.meta.glob<LegalDoc>('./bodies/*.ts', { import: 'default' })

/** Loads a document's text from its own chunk. Undefined for an unknown id. */
export const loadLegalDoc = async (id: string): Promise<LegalDoc | undefined> => bodies[`./bodies/${id}.ts`]?.()
