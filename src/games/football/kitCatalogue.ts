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
const coins = (amount: number): KitPrice => ({ coins: amount, gems: 0, free: false })
const gems = (amount: number): KitPrice => ({ coins: 0, gems: amount, free: false })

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
    retro: coins(900),
    ice: coins(1200),
    gold: gems(110),
    rainbow: gems(140),
  },
  {
    'laced-1930': coins(900),
    'winter-orange': coins(600),
    'amber-18': coins(900),
    chalkboard: coins(600),
    inverse: coins(600),
    'street-rubber': coins(600),
    'classic-red': coins(600),
    'classic-blue': coins(600),
    'navy-rings': coins(600),
    'brick-cream': coins(600),
    checker: coins(600),
    'polka-red': coins(600),
    'polka-navy': coins(600),
    quartered: coins(600),
    'futsal-felt': coins(600),
    beach: coins(600),
    'training-lime': coins(600),
    slate: coins(600),
    'cream-classic': coins(600),
    scuffed: coins(600),
  },
  {
    'marble-white': coins(1200),
    'marble-black': gems(90),
    jade: coins(1200),
    lapis: gems(90),
    turquoise: coins(1200),
    obsidian: gems(90),
    copper: coins(1200),
    bronze: coins(1200),
    chrome: gems(90),
    'rose-gold': gems(110),
    carbon: coins(1500),
    denim: coins(1200),
    knit: coins(1200),
    oak: coins(1200),
    'tooled-leather': coins(1500),
    porcelain: coins(1200),
    'stained-glass': gems(110),
    mosaic: coins(1200),
    crackle: coins(1200),
    'rubber-red-seam': coins(1200),
  },
  {
    earth: gems(90),
    moon: gems(90),
    sun: gems(90),
    lava: gems(90),
    'ice-cube': coins(1000),
    water: coins(1000),
    snowball: coins(1000),
    watermelon: coins(1000),
    'orange-peel': coins(1000),
    leaf: coins(1000),
    pinecone: coins(1000),
    honeycomb: coins(1000),
    tortoise: coins(1000),
    zebra: coins(1000),
    leopard: coins(1000),
    coral: coins(1000),
    autumn: coins(1000),
    sakura: coins(1000),
    cactus: coins(1000),
    geode: gems(90),
  },
  {
    'persian-tile': gems(110),
    isfahan: gems(110),
    termeh: gems(110),
    zellige: coins(1200),
    iznik: coins(1200),
    seigaiha: coins(1200),
    lattice: coins(1200),
    'block-print': coins(1200),
    kente: coins(1200),
    talavera: coins(1200),
    delft: coins(1200),
    tartan: coins(1200),
    'nordic-knit': coins(1200),
    aguayo: coins(1200),
    'greek-key': coins(1200),
    'aztec-step': coins(1200),
    celtic: coins(1200),
    gabbeh: coins(1200),
    suzani: coins(1200),
    batik: coins(1200),
  },
  {
    galaxy: gems(180),
    nebula: gems(120),
    mars: gems(120),
    'gas-giant': gems(120),
    'black-hole': gems(180),
    crystal: gems(120),
    diamond: gems(180),
    dragon: gems(120),
    phoenix: gems(120),
    circuit: gems(120),
    pixel: coins(1500),
    candy: coins(1500),
    bubblegum: coins(1500),
    jelly: coins(1500),
    chocolate: coins(1500),
    pumpkin: coins(1500),
    'royal-gems': gems(150),
    'mirror-disco': gems(150),
  },
]

/** The balls by shop heading. */
export const BALL_SHEETS = BALLS.map((sheet) => Object.keys(sheet))
export const BALL_SHEET_KEYS = BALLS.map((_, sheet) => `football.kit.ball.sheet.${sheet + 1}`)

/** Prices for items that are missing in the server's list. Ids are only unique within a kind. */
export const FOOTBALL_PRICES: Record<FootballKind, Record<string, KitPrice>> = {
  club: Object.fromEntries(Object.keys(CLUB_PATTERNS).map((club) => [club, club === 'kivora' ? free : gems(180)])),
  stadium: {
    home: free,
    night: gems(270),
    sunset: gems(230),
    arena: gems(270),
    midnight: gems(270),
    'brick-ground': coins(3000),
    'brick-rain': coins(3000),
    'brick-mud': coins(3000),
    'brick-snow': gems(230),
    'nordic-pine': gems(240),
    docklands: gems(300),
    jungle: gems(300),
    island: gems(330),
    timber: coins(3000),
    plaza: coins(3500),
    'misty-hills': coins(3500),
    frost: gems(240),
    'golden-hour': coins(3500),
    desert: gems(270),
    storm: gems(270),
    autumn: coins(3500),
    blossom: gems(300),
    'snow-city': gems(240),
    candlelight: gems(330),
    neon: gems(380),
    'star-bowl': gems(380),
    torches: gems(300),
    checkerboard: gems(300),
    'string-lights': gems(330),
    'moon-cliff': gems(380),
  },
  ball: Object.assign({}, ...BALLS),
  disc: {
    classic: free,
    wood: coins(800),
    chrome: coins(1200),
    gold: gems(110),
    neon: gems(90),
  },
  crowd: {
    home: free,
    big: coins(900),
    clap: coins(700),
    horns: gems(170),
  },
}

const perKind = <T>(of: (kind: FootballKind) => T) =>
  Object.fromEntries(FOOTBALL_KINDS.map((kind) => [kind, of(kind)])) as Record<FootballKind, T>

/** All items in the shop's order. */
export const FOOTBALL_CATALOGUE = perKind((kind) => Object.keys(FOOTBALL_PRICES[kind]))
/** The first item of each kind, which every user owns. */
export const FOOTBALL_DEFAULTS: FootballKit = perKind((kind) => FOOTBALL_CATALOGUE[kind][0]!)
