/** A point as fractions of the board's width and height. */
export type BoardPoint = readonly [u: number, v: number]

/** The look of a board and its surroundings. */
export interface LudoTheme {
  id: string
  /** In coins. Free boards belong to every user. */
  price: number
  /** The background image, and the colour below it. */
  plate: string
  veil: string
  /** The background image for the light theme. Without one, the surroundings stay dark in both themes. */
  dayPlate?: string
  /** The board's image. Without one, the board is drawn. */
  board: string | null
  /** Position of the 15 × 15 grid: left, top, width and height as fractions of the image. */
  field: readonly [number, number, number, number]
  /** Colours of the drawn board's base and rim. The rim has three: plain, light and dark. */
  slab: string
  rim: readonly [string, string, string]
  /** The pawn slots in each seat's yard. Calculated if null. */
  slots: readonly (readonly BoardPoint[])[] | null
}

/** The frame of every board image is one field wide. */
const BOARD_FIELD = [1 / 17, 1 / 17, 15 / 17, 15 / 17] as const

type Yard = readonly [x1: number, x2: number, y1: number, y2: number]

/** Calculates the slots of all yards by mirroring the top left one. */
function yardSlots([x1, x2, y1, y2]: Yard): BoardPoint[][] {
  const pointsByRow = (xs: number[], ys: number[]) => ys.flatMap((y) => xs.map((x): BoardPoint => [x, y]))
  const [left, right, top, bottom] = [[x1, x2], [1 - x2, 1 - x1], [y1, y2], [1 - y2, 1 - y1]] // biome-ignore format: one line
  return [pointsByRow(left!, top!), pointsByRow(right!, top!), pointsByRow(right!, bottom!), pointsByRow(left!, bottom!)]
}

type Row = [id: string, price: number, veil: string, slab: string, rim: LudoTheme['rim'], yard: Yard]

// biome-ignore format: a row a board, in the order of the shop
const ROWS: Row[] = [
  ['courtyard',    0, '#271c10', '#362616', ['#624528', '#bb844d', '#271c10'], [0.1254, 0.2726, 0.1234, 0.2734]],
  ['mosaic',       0, '#2f2921', '#40382c', ['#756651', '#dec49c', '#2f2921'], [0.1248, 0.2709, 0.127, 0.2753]],
  ['quarry',     600, '#171512', '#14161a', ['#2a2620', '#8f8574', '#0c0b09'], [0.1281, 0.2742, 0.1303, 0.2786]],
  ['heirloom',   800, '#1a1209', '#24180c', ['#412d17', '#7d552b', '#1a1209'], [0.1193, 0.2654, 0.1193, 0.2676]],
  ['grove',      900, '#2b2318', '#24201a', ['#423a2e', '#968469', '#1a1610'], [0.1293, 0.265, 0.1256, 0.2632]],
  ['ebony',     1000, '#0e0f0e', '#151616', ['#232524', '#4b504d', '#0e0f0e'], [0.1354, 0.2637, 0.1348, 0.2654]],
  ['ivy',       1200, '#161612', '#22221b', ['#38382d', '#787861', '#161612'], [0.1433, 0.2668, 0.1303, 0.2543]],
  ['basin',     1400, '#272e3f', '#3a445f', ['#61729e', '#839ad6', '#272e3f'], [0.1242, 0.2648, 0.1248, 0.2643]],
  ['cavern',    1600, '#21262e', '#323a44', ['#536072', '#9cb4d6', '#21262e'], [0.1351, 0.2706, 0.1306, 0.2684]],
]

const themeFolder = (id: string) => `/game/ludo/theme/${id}`

/** The boards for sale, in the shop's order. */
export const LUDO_BOARD_LIST: readonly LudoTheme[] = ROWS.map(([id, price, veil, slab, rim, yard]) => ({
  id,
  price,
  veil,
  slab,
  rim,
  plate: `${themeFolder(id)}/plate.webp`,
  ...(id === 'courtyard' && { dayPlate: `${themeFolder(id)}/plate-day.webp` }),
  board: `${themeFolder(id)}/board.webp`,
  field: BOARD_FIELD,
  slots: yardSlots(yard),
}))

export const DEFAULT_LUDO_THEME = LUDO_BOARD_LIST[0]!

/** A drawn board without an image, which isn't for sale. */
const CLASSIC_BOARD: LudoTheme = {
  id: 'classic',
  price: 0,
  veil: '#0a1118',
  slab: '#c9b795',
  rim: ['#4a3f2c', '#8b7a58', '#1e1810'],
  plate: DEFAULT_LUDO_THEME.plate,
  board: null,
  field: [0.034, 0.034, 0.932, 0.932],
  slots: null,
}

export const LUDO_THEMES: Readonly<Record<string, LudoTheme>> = Object.fromEntries(
  [CLASSIC_BOARD, ...LUDO_BOARD_LIST].map((theme) => [theme.id, theme]),
)

/** The board's small image for lists. */
export const boardThumb = ({ id }: LudoTheme): string => `${themeFolder(id)}/thumb.webp`
