import text from './residents.txt?raw'

interface Resident {
  gender: 'w' | 'm'
  age: number
  /** A city's id in the gazetteer. */
  city: string
  name: string
  username: string
  interests: string[]
  ways: string[]
  bio: string
  lang: 'fa' | 'en'
}

/** One resident per line: gender, age and city | name | username | interests | habits | bio. The bio's language is the resident's. */
export const RESIDENTS: readonly Resident[] = text
  .trim()
  .split('\n')
  .map((line) => {
    const [who = '', name = '', username = '', interests = '', ways = '', bio = ''] = line.split('|').map((cell) => cell.trim())
    const [gender, age, city = ''] = who.split(' ')
    return {
      gender: gender === 'w' ? 'w' : 'm',
      age: Number(age),
      city,
      name,
      username,
      interests: interests.split(' '),
      ways: ways.split(' '),
      bio,
      lang: /^[آ-ی]/.test(bio) ? 'fa' : 'en',
    }
  })
