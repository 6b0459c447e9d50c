/**
 * The entries of the words filter. This is a moderation list, so it contains the words that it keeps out.
 *
 * Entries are compared in the filter's normal form, in which ح is ه, غ is ق, and half-spaces are removed. Before an entry gets the mode
 * `any`, consider which harmless texts contain it: «دقیقه‌به‌دقیقه», «بهرام‌زاده», «عکس کشیدم», «شکیرا».
 */
export interface WordEntry {
  /** A word, or a phrase of two words. */
  w: string
  /** `review` is allowed in some fields. `block` is allowed only in private messages. */
  sev: 'block' | 'review'
  /** `any`: also found inside longer words. `whole`: found only as a whole word. */
  mode: 'any' | 'whole'
  /** Persian, Persian in Latin letters, or English. Every text is checked for all entries. */
  lang: 'fa' | 'fi' | 'en'
}

const parseEntries = (lang: WordEntry['lang'], sev: WordEntry['sev'], mode: WordEntry['mode'], words: string): WordEntry[] =>
  words.split(/\s*,\s*/).map((w) => ({ w, sev, mode, lang }))

export const WORD_LIST: readonly WordEntry[] = [
  ...parseEntries(
    'fa',
    'block',
    'any',
    `جنده, مادرقحبه, کسکش, کوسکش, کسخل, کوسخل, کسمغز, کسننت, کسننه, کسمادر, کسمشنگ, خوارکسده, خارکسده, خارکسه, گایید, میگامت, مادرفاکر,
    حرومزاده, زنازاده, تخمحروم, قرمساق, پفیوز, بیناموس, کونکش, کونگشاد, کونپاره, کیرخور, کلهکیری, خایهمال, سیکتیر, خوار کسده,
    خار کسده, خار کسه, مادر کسده, مادر فاکر, کس ننت, کس مشنگ, بچه کونی, تخم حروم, حروم زاده, زنا زاده, کله کیری, خایه مال, خایه لیس`,
  ),
  ...parseEntries('fa', 'block', 'whole', 'کیر, کیری, کیرم, کیرت, کونی, کیرتون, قحبه, دیوث, جاکش, جاکشها, حرامزاده, کس کش, بی ناموس'),
  ...parseEntries(
    'fa',
    'review',
    'whole',
    `کون, خایه, ممه, سکس, سکسی, پورن, جق, جقی, گه, گوه, عن, شاش, گوز, لاشی, کرهخر, کونده, کثافت, احمق, بیشعور, نفهم, بیشرف,
    پدرسگ, پدرسوخته, فاحشه, روسپی, هرزه, کسشعر, کسشر, صیغه, کس خل, کس شعر, بی شعور, بی شرف, پدر سگ, پدر سوخته, حرام زاده,
    حروم لقمه, فیلم سوپر, رابطه جنسی`,
  ),
  ...parseEntries(
    'fi',
    'block',
    'any',
    `jende, ghahbe, koskesh, kooskesh, kuskesh, kosskesh, koskhol, kosmaghz, kosmashang, kosnanat, kosmadar, kharkosde, kharkose,
    gaeidam, gayidam, haroomzade, haromzade, haramzade, ghoromsagh, pofyooz, binamoos, binamus, koonkesh, koongoshad, koonpare,
    kirkhor, khayemal, khar kosde, kos nanat, haroom zade`,
  ),
  ...parseEntries('fi', 'block', 'whole', 'kir, kooni, jakesh, kos kesh'),
  ...parseEntries(
    'fi',
    'review',
    'whole',
    `kos, koon, kiram, khaye, jagh, jaghi, gohkhor, gooh, gooz, lashi, olagh, ashghal, kesafat, ahmagh, bishoor, nafahm, bisharaf,
    pedarsag, fahesheh, harzeh, siktir, kos sher, pedar sag`,
  ),
  ...parseEntries('en', 'block', 'any', 'fuck, cocksuck, blowjob, handjob, whore, asshole, bitch'),
  ...parseEntries('en', 'block', 'whole', 'cunt, nigger, niggers, nigga, faggot, slut, sluts, blow job'),
  ...parseEntries(
    'en',
    'review',
    'whole',
    `shit, bullshit, ass, dick, cock, pussy, porn, porno, sex, nudes, boobs, tits, horny, idiot, moron, retard, bastard, hooker,
    escort, milf, call girl`,
  ),
]

/**
 * Harmless phrases that contain a listed word by accident: about drawing and polishing («عکس‌کشیدن», «واکس‌کشیدن»), sealing windows, living
 * in Birjand, skin and hair care, cheese, poems and politics. A listed word inside one of these doesn't count.
 */
export const HARMLESS: readonly WordEntry[] = [
  ...parseEntries(
    'fa',
    'block',
    'any',
    'عکسکش, اکسکش, عکسخل, عکسمادر, عکسننه, عکس ننت, یکونکش, سنجنده, گنجنده, رنجنده, بیرجنده, محروم زاده, بیناموسوی, سکسکش',
  ),
  ...parseEntries(
    'fa',
    'block',
    'whole',
    `اسکین کیر, هیر کیر, فیس کیر, بادی کیر, بیوتی کیر, سلف کیر, هلث کیر, هوم کیر, دی کیر, پت کیر, پنیر کیری, هارا کیری, کیر استارمر,
    کییر استارمر, نار کونی, ینار کونی, می کونی, نمی کونی, کون و مکان, هر کس کش, هیچ کس کش, هر کس شعر, هیچ کس شعر, هیچ کس خل, هومو دئوس, دئوس اکس,
    نیل کیر, لیپ کیر, بیبی کیر, افتر کیر, اپل کیر`,
  ),
  ...parseEntries(
    'fi',
    'block',
    'any',
    'sanjende, ranjende, birjende, mahroom zade, moharamzade, muharamzade, mobinamoos, mobinamus, binamoosavi, binamusavi',
  ),
  ...parseEntries('fi', 'block', 'whole', 'mi kooni, nemi kooni'),
  ...parseEntries('en', 'block', 'whole', 'kir royal, kir royale, salva kiir'),
]
