/** Interests that fit the subject of a picture, if the subject isn't an interest itself. */
const SUITS: Record<string, string[]> = {
  autumn: ['walking', 'photo', 'nature'],
  city: ['walking', 'photo', 'cafe', 'cycling'],
  craft: ['diy', 'design', 'art'],
  friends: ['standup', 'picnic', 'cafe'],
  food: ['food', 'cooking', 'coffee'],
  home: ['plants', 'family', 'books'],
  music: ['music', 'music_play', 'concert'],
  nature: ['nature', 'plants', 'picnic'],
  sea: ['beach', 'swimming'],
  sport: ['gym', 'running', 'volleyball', 'cycling'],
  stars: ['astro'],
  summer: ['beach', 'picnic', 'food'],
  winter: ['hiking', 'coffee', 'books'],
  work: ['tech', 'startup', 'design'],
}

/** Whether a person with these interests might post a picture of this subject. */
export const suitsTopic = (topic: string, interests: readonly string[]): boolean =>
  interests.some((interest) => interest === topic || SUITS[topic]?.includes(interest))

const TAGS: Record<string, { fa: string; en: string }> = {
  art: { fa: 'هنر', en: 'art' },
  books: { fa: 'کتاب', en: 'books' },
  cafe: { fa: 'کافه_گردی', en: 'cafe' },
  city: { fa: 'شهر', en: 'city' },
  food: { fa: 'آشپزی', en: 'cooking' },
  hiking: { fa: 'کوهنوردی', en: 'hiking' },
  music: { fa: 'موسیقی', en: 'music' },
  nature: { fa: 'طبیعت', en: 'nature' },
  photo: { fa: 'عکاسی', en: 'photography' },
  travel: { fa: 'سفر', en: 'travel' },
  winter: { fa: 'شب_یلدا', en: 'winter' },
}

/** The hashtag of a subject, which follows the caption; empty if it has none. */
export const tagFor = (topic: string, lang: 'fa' | 'en'): string => (TAGS[topic] ? ` #${TAGS[topic][lang]}` : '')
