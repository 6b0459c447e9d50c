/** Repeatable fractions in [0, 1) for tests and benchmarks. Games have generators of their own. */
export function seededFractions(seed: number): () => number {
  let word = seed
  return () => {
    word = (word * 48271) % 2147483647
    return word / 2147483647
  }
}

export const seededDie = (seed: number): (() => number) => {
  const next = seededFractions(seed)
  return () => 1 + Math.floor(next() * 6)
}
