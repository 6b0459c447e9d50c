/*
 * Lists the legal documents with what is needed to show them in an index: title, one-line summary,
 * version and first day. The long texts have the type `LegalDoc` and are loaded separately by id,
 * so the list can be shown without them. `legalDocMeta` looks an id up and falls back to the first
 * entry, which is why the terms must stay first and why the list's type demands at least one
 * entry.
 */
import type { Bilingual } from '#/core/i18n/locale'
import type { DocBlock } from '#/core/text/docBlocks'
import { TERMS_VERSION } from '../profileStore'

/**
 * Each id is also the name of a file in `bodies`, because `loadLegalDoc` builds the path from it.
 * A new document needs the id here, an entry in `LEGAL_DOCS` and a file of that name; the compiler
 * notices neither a missing entry nor a missing file.
 */
export type LegalDocId = 'terms' | 'privacy' | 'community' | 'location' | 'verification' | 'safety' | 'report' | 'child' | 'data'

export interface LegalDocMeta {
  id: LegalDocId
  title: Bilingual
  /** A summary in one line. */
  blurb: Bilingual
  /**
   * For documents with `consented`, this has to equal `TERMS_VERSION`, the version that is
   * recorded when a user accepts.
   */
  version: string
  /** First day of this version, as YYYY-MM-DD. */
  effective: string
  /** Every signed-in user has accepted it. */
  consented?: true
}

/**
 * The shape that each text's default export is checked against with `satisfies`.
 */
export interface LegalDoc {
  /**
   * Shown as it is, without bold marks.
   */
  summary: Bilingual
  /**
   * Begins with a heading, in reading order.
   */
  blocks: DocBlock[]
}

/**
 * Spread into every entry, so the documents share one version and one first day. When
 * `TERMS_VERSION` changes, the date here has to be changed by hand. A document with a version of
 * its own would set both fields after the spread, as later properties win.
 */
const CURRENT = { version: TERMS_VERSION, effective: '2026-08-25' }

/** In display order. `loadLegalDoc` loads the texts. */
export const LEGAL_DOCS: readonly [LegalDocMeta, ...LegalDocMeta[]] = [
  {
    id: 'terms',
    title: { fa: 'شرایط استفاده', en: 'Terms of Use' },
    blurb: { fa: 'چه کاری آزاد است و چه قولی می‌دهیم یا نمی‌دهیم', en: 'What you may do, what we promise and don’t' },
    ...CURRENT,
    consented: true,
  },
  {
    id: 'privacy',
    title: { fa: 'حریم خصوصی', en: 'Privacy Policy' },
    blurb: { fa: 'چه داده‌ای، چرا، تا کی، و راه پاک کردنش', en: 'What we collect, why, how long, how to erase it' },
    ...CURRENT,
    consented: true,
  },
  {
    id: 'community',
    title: { fa: 'قواعد رفتار', en: 'Community Guidelines' },
    blurb: { fa: 'چه چیزی اینجا جا دارد و چه چیزی حساب را می‌بندد', en: 'What belongs here, and what closes an account' },
    ...CURRENT,
    consented: true,
  },
  {
    id: 'location',
    title: { fa: 'موقعیت مکانی', en: 'Location Policy' },
    blurb: { fa: 'چرا جای دقیق هیچ‌کس دیده نمی‌شود', en: 'Why nobody’s exact position ever shows' },
    ...CURRENT,
  },
  {
    id: 'verification',
    title: { fa: 'تأیید عکس', en: 'Photo Verification' },
    blurb: { fa: 'سلفی را چه کسی می‌بیند و کی پاک می‌شود', en: 'Who sees your selfie, and when it is deleted' },
    ...CURRENT,
  },
  {
    id: 'safety',
    title: { fa: 'ایمنی', en: 'Safety' },
    blurb: { fa: 'قرار حضوری، کلاهبرداری و کارهای پیش از آن', en: 'Meeting in person, scams, and what to do first' },
    ...CURRENT,
  },
  {
    id: 'report',
    title: { fa: 'گزارش و اعتراض', en: 'Reporting & Appeals' },
    blurb: { fa: 'گزارش شما به کجا می‌رسد و چطور اعتراض کنید', en: 'What a report leads to, and how to appeal' },
    ...CURRENT,
  },
  {
    id: 'child',
    title: { fa: 'ایمنی کودکان', en: 'Child Safety' },
    blurb: { fa: 'کیورا فقط برای بزرگ‌سالان است', en: 'Adults only, and how we make sure of it' },
    ...CURRENT,
  },
  {
    id: 'data',
    title: { fa: 'نگهداری و حذف داده‌ها', en: 'Data Retention & Deletion' },
    blurb: { fa: 'هر داده چقدر می‌ماند و حذف حساب چه می‌کند', en: 'How long data lives, and what deletion does' },
    ...CURRENT,
  },
]

/** The terms are the default for an unknown id. */
export const legalDocMeta = (id: string): LegalDocMeta => LEGAL_DOCS.find((doc) => doc.id === id) ?? LEGAL_DOCS[0]
