/** The sections of the football shop, in order. The server uses the same names. */
export const FOOTBALL_KINDS = ['club', 'stadium', 'ball', 'disc', 'crowd'] as const
export type FootballKind = (typeof FOOTBALL_KINDS)[number]

/** The equipped item of each kind. */
export type FootballKit = Record<FootballKind, string>

export interface KitPrice {
  coins: number
  gems: number
  free: boolean
}

const free: KitPrice = { coins: 0, gems: 0, free: true }
const coinPrice = (amount: number): KitPrice => ({ coins: amount, gems: 0, free: false })
const gemPrice = (amount: number): KitPrice => ({ coins: 0, gems: amount, free: false })

/** The fill pattern of each club's crest. */
export const CLUB_PATTERNS = {
  kivora: 'mark',
  catalonia: 'stripes',
  madrid: 'sash',
  manchester: 'solid',
  merseyside: 'solid',
  london: 'solid',
  'milano-red': 'stripes',
  'milano-blue': 'stripes',
  torino: 'stripes',
  bavaria: 'band',
  paris: 'centre',
  'london-red': 'solid',
  'manchester-blue': 'solid',
  'london-white': 'solid',
  dortmund: 'solid',
  'madrid-red': 'stripes',
  amsterdam: 'centre',
  porto: 'stripes',
  'istanbul-red': 'halves',
  'glasgow-green': 'hoops',
  monaco: 'diag',
} as const

const BALLS: Record<string, KitPrice>[] = [
  {
    classic: free,
    retro: coinPrice(900),
    ice: coinPrice(1200),
    gold: gemPrice(110),
    rainbow: gemPrice(140),
  },
  {
    'laced-1930': coinPrice(900),
    'winter-orange': coinPrice(600),
    'amber-18': coinPrice(900),
    chalkboard: coinPrice(600),
    inverse: coinPrice(600),
    'street-rubber': coinPrice(600),
    'classic-red': coinPrice(600),
    'classic-blue': coinPrice(600),
    'navy-rings': coinPrice(600),
    'brick-cream': coinPrice(600),
    checker: coinPrice(600),
    'polka-red': coinPrice(600),
    'polka-navy': coinPrice(600),
    quartered: coinPrice(600),
    'futsal-felt': coinPrice(600),
    beach: coinPrice(600),
    'training-lime': coinPrice(600),
    slate: coinPrice(600),
    'cream-classic': coinPrice(600),
    scuffed: coinPrice(600),
  },
  {
    'marble-white': coinPrice(1200),
    'marble-black': gemPrice(90),
    jade: coinPrice(1200),
    lapis: gemPrice(90),
    turquoise: coinPrice(1200),
    obsidian: gemPrice(90),
    copper: coinPrice(1200),
    bronze: coinPrice(1200),
    chrome: gemPrice(90),
    'rose-gold': gemPrice(110),
    carbon: coinPrice(1500),
    denim: coinPrice(1200),
    knit: coinPrice(1200),
    oak: coinPrice(1200),
    'tooled-leather': coinPrice(1500),
    porcelain: coinPrice(1200),
    'stained-glass': gemPrice(110),
    mosaic: coinPrice(1200),
    crackle: coinPrice(1200),
    'rubber-red-seam': coinPrice(1200),
  },
  {
    earth: gemPrice(90),
    moon: gemPrice(90),
    sun: gemPrice(90),
    lava: gemPrice(90),
    'ice-cube': coinPrice(1000),
    water: coinPrice(1000),
    snowball: coinPrice(1000),
    watermelon: coinPrice(1000),
    'orange-peel': coinPrice(1000),
    leaf: coinPrice(1000),
    pinecone: coinPrice(1000),
    honeycomb: coinPrice(1000),
    tortoise: coinPrice(1000),
    zebra: coinPrice(1000),
    leopard: coinPrice(1000),
    coral: coinPrice(1000),
    autumn: coinPrice(1000),
    sakura: coinPrice(1000),
    cactus: coinPrice(1000),
    geode: gemPrice(90),
  },
  {
    'persian-tile': gemPrice(110),
    isfahan: gemPrice(110),
    termeh: gemPrice(110),
    zellige: coinPrice(1200),
    iznik: coinPrice(1200),
    seigaiha: coinPrice(1200),
    lattice: coinPrice(1200),
    'block-print': coinPrice(1200),
    kente: coinPrice(1200),
    talavera: coinPrice(1200),
    delft: coinPrice(1200),
    tartan: coinPrice(1200),
    'nordic-knit': coinPrice(1200),
    aguayo: coinPrice(1200),
    'greek-key': coinPrice(1200),
    'aztec-step': coinPrice(1200),
    celtic: coinPrice(1200),
    gabbeh: coinPrice(1200),
    suzani: coinPrice(1200),
    batik: coinPrice(1200),
  },
  {
    galaxy: gemPrice(180),
    nebula: gemPrice(120),
    mars: gemPrice(120),
    'gas-giant': gemPrice(120),
    'black-hole': gemPrice(180),
    crystal: gemPrice(120),
    diamond: gemPrice(180),
    dragon: gemPrice(120),
    phoenix: gemPrice(120),
    circuit: gemPrice(120),
    pixel: coinPrice(1500),
    candy: coinPrice(1500),
    bubblegum: coinPrice(1500),
    jelly: coinPrice(1500),
    chocolate: coinPrice(1500),
    pumpkin: coinPrice(1500),
    'royal-gems': gemPrice(150),
    'mirror-disco': gemPrice(150),
  },
]

/** The balls by shop heading. */
export const BALL_SHEETS = BALLS.map((sheet) => Object.keys(sheet))
export const BALL_SHEET_KEYS = BALLS.map((_, sheet) => `football.kit.ball.sheet.${sheet + 1}`)

/** Prices for items that are missing in the server's list. Ids are only unique within a kind. */
export const FOOTBALL_PRICES: Record<FootballKind, Record<string, KitPrice>> = {
  club: Object.fromEntries(Object.keys(CLUB_PATTERNS).map((club) => [club, club === 'kivora' ? free : gemPrice(180)])),
  stadium: {
    home: free,
    night: gemPrice(270),
    sunset: gemPrice(230),
    arena: gemPrice(270),
    midnight: gemPrice(270),
    'brick-ground': coinPrice(3000),
    'brick-rain': coinPrice(3000),
    'brick-mud': coinPrice(3000),
    'brick-snow': gemPrice(230),
    'nordic-pine': gemPrice(240),
    docklands: gemPrice(300),
    jungle: gemPrice(300),
    island: gemPrice(330),
    timber: coinPrice(3000),
    plaza: coinPrice(3500),
    'misty-hills': coinPrice(3500),
    frost: gemPrice(240),
    'golden-hour': coinPrice(3500),
    desert: gemPrice(270),
    storm: gemPrice(270),
    autumn: coinPrice(3500),
    blossom: gemPrice(300),
    'snow-city': gemPrice(240),
    candlelight: gemPrice(330),
    neon: gemPrice(380),
    'star-bowl': gemPrice(380),
    torches: gemPrice(300),
    checkerboard: gemPrice(300),
    'string-lights': gemPrice(330),
    'moon-cliff': gemPrice(380),
  },
  ball: Object.assign({}, ...BALLS),
  disc: {
    classic: free,
    wood: coinPrice(800),
    chrome: coinPrice(1200),
    gold: gemPrice(110),
    neon: gemPrice(90),
  },
  crowd: {
    home: free,
    big: coinPrice(900),
    clap: coinPrice(700),
    horns: gemPrice(170),
  },
}

const mapKinds = <T>(of: (kind: FootballKind) => T) =>
  Object.fromEntries(FOOTBALL_KINDS.map((kind) => [kind, of(kind)])) as Record<FootballKind, T>

/** All items in the shop's order. */
export const FOOTBALL_CATALOGUE = mapKinds((kind) => Object.keys(FOOTBALL_PRICES[kind]))
/** The first item of each kind, which every user owns. */
export const FOOTBALL_DEFAULTS: FootballKit = mapKinds((kind) => FOOTBALL_CATALOGUE[kind][0]!)
