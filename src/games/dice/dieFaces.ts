/** Possible pip positions, in percent of a face. */
const [A, B, C] = [20.5, 50, 79.5]

type Pip = readonly [x: number, y: number]
const TWO: Pip[] = [[A, A], [C, C]] // biome-ignore format: one line
const CORNERS: Pip[] = [...TWO, [A, C], [C, A]]

/** The pips of each face, by value. */
const PIPS: Record<number, readonly Pip[]> = {
  1: [[B, B]],
  2: TWO,
  3: [...TWO, [B, B]],
  4: CORNERS,
  5: [...CORNERS, [B, B]],
  6: [...CORNERS, [A, B], [C, B]],
}

/** CSS background layers of a face: pips with a highlight at their lower edge, on the die's material. */
function dieFaceLayers(value: number): string {
  const pips = PIPS[value]!.flatMap(([x, y]) => [
    `var(--kv-pip) ${x}% ${y}% / var(--kv-pip-d) var(--kv-pip-d) no-repeat`,
    `var(--kv-pip-lip) ${x}% calc(${y}% + 1px) / var(--kv-pip-d) var(--kv-pip-d) no-repeat`,
  ])
  return [...pips, 'var(--kv-die-material)'].join()
}

/** The sides of the cube in the order of their values, each with its CSS background. */
export const DIE_FACES = ['front', 'top', 'left', 'right', 'bottom', 'back'].map((side, k) => ({ side, background: dieFaceLayers(k + 1) }))

const DIE_POSES: Record<number, string> = {
  1: 'rotateX(20deg) rotateY(20deg)',
  2: 'rotateX(-70deg) rotateZ(20deg)',
  3: 'rotateY(70deg) rotateZ(25deg)',
  4: 'rotateY(-107deg) rotateZ(20deg)',
  5: 'rotateX(110deg) rotateZ(-20deg)',
  6: 'rotateY(158deg) rotateX(-20deg)',
}

/** Every throw adds full rotations, so that the cube spins even if the value stays the same. */
export const diePose = (value: number, turn: number, ready: boolean): string =>
  `rotateX(${turn * 720}deg) rotateY(${turn * 720}deg) rotateZ(${turn * 360}deg) ${ready ? 'rotateX(-9deg) rotateY(-9deg)' : DIE_POSES[value]}`
