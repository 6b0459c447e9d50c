/** Every set of up to five dice, regardless of their order. Sets are identified by their index in `dice`. */
interface DiceSets {
  /** Each in ascending order. */
  dice: number[][]
  /** For each set: the hands of five that throwing the missing dice can produce. */
  hands: number[][]
  /** The probability of each of these hands. */
  chances: number[][]
  placeOf: (dice: readonly number[]) => number
}

/** All sets with at most this many dice of each face. Those with the fewest ones come first, then those with the fewest twos, and so on. */
export function setsWithin(limits: readonly number[]): number[][] {
  let sets: number[][] = [[]]
  for (let face = 1; face <= 6; face++) {
    const longer: number[][] = []
    for (const set of sets) {
      longer.push(set)
      let more = set
      for (let count = 1; count <= limits[face]! && more.length < 5; count++) {
        more = [...more, face]
        longer.push(more)
      }
    }
    sets = longer
  }
  return sets
}

/** A base-6 number with one digit per face, so the keys of two sets add up to the key of both together. */
const DIGITS = [0, 1, 6, 36, 216, 1296, 7776]
function keyOf(dice: readonly number[]): number {
  let key = 0
  for (const face of dice) key += DIGITS[face]!
  return key
}

const FACTORIALS = [1, 1, 2, 6, 24, 120]

/** The probability of throwing exactly these dice. */
function chanceOf(dice: readonly number[]): number {
  let orders = 1
  let same = 0
  for (let k = 0; k < dice.length; k++) {
    same = dice[k] === dice[k - 1] ? same + 1 : 1
    orders *= same
  }
  return FACTORIALS[dice.length]! / orders / 6 ** dice.length
}

function buildDiceSets(): DiceSets {
  const dice = setsWithin([0, 5, 5, 5, 5, 5, 5])
  const places = new Uint16Array(6 ** 6)
  dice.forEach((set, place) => {
    places[keyOf(set)] = place
  })
  const throws = [0, 1, 2, 3, 4, 5].map((size) => {
    const thrown = dice.filter((set) => set.length === size)
    return { keys: thrown.map(keyOf), chances: thrown.map(chanceOf) }
  })
  const missing = dice.map((set) => throws[5 - set.length]!)
  return {
    dice,
    hands: dice.map((set, place) => {
      const kept = keyOf(set)
      return missing[place]!.keys.map((thrown) => places[kept + thrown]!)
    }),
    chances: missing.map(({ chances }) => chances),
    placeOf: (set) => places[keyOf(set)]!,
  }
}

let sets: DiceSets | undefined

/** Built on first use. */
export function diceSets(): DiceSets {
  sets ??= buildDiceSets()
  return sets
}
