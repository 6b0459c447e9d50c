/** Interests that go with what a picture shows, where its topic isn't one itself. */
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

/** Whether a picture of the topic may be out of the life of somebody with these interests. */
export const suits = (topic: string, interests: readonly string[]): boolean =>
  interests.some((interest) => interest === topic || SUITS[topic]?.includes(interest))
