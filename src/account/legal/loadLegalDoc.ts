import type { LegalDoc } from './legalDocs'

const bodies = import.meta.glob<LegalDoc>('./bodies/*.ts', { import: 'default' })

/** The document's text, which is a part of the app of its own. Nothing for an id without one, or when that part can't be read. */
export const loadLegalDoc = async (id: string): Promise<LegalDoc | undefined> => bodies[`./bodies/${id}.ts`]?.().catch(() => undefined)
