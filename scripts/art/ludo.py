"""Ludo's boards seen from above, each with what it lies on. A field is one unit wide, and so is the frame."""

import random

from boards import top, toplight
from lib import *
from toys import C

SEATS = ['red', 'green', 'yellow', 'blue']
# Enamel of the fields and felt of the yards.
BRIGHT = {'red': ('#f0453a', '#c9251f'), 'green': ('#35b455', '#1d8a3d'), 'yellow': ('#ffc42e', '#eaa010'), 'blue': ('#3a7df2', '#1f57cc')}
DEEP = {'red': ('#d23a34', '#8f1d1c'), 'green': ('#2b9a4b', '#14632c'), 'yellow': ('#eeb32a', '#b87a0c'), 'blue': ('#326cd4', '#173f96')}

QUARTER = [(1, 6), (2, 6), (3, 6), (4, 6), (5, 6), (6, 5), (6, 4), (6, 3), (6, 2), (6, 1), (6, 0), (7, 0), (8, 0)]


def all_sides(cells):
    """What the first seat has, and the same for each next one, a quarter turn further."""
    sides = [cells]
    for _ in range(3):
        sides.append([(14 - r, c) for c, r in sides[-1]])
    return sides


RING = sum(all_sides(QUARTER), [])
LANES = all_sides([(k, 7) for k in range(1, 6)])
SAFE = {0, 8, 13, 21, 26, 34, 39, 47}
START = {0: 0, 13: 1, 26: 2, 39: 3}
YARDS = [(0, 0), (9, 0), (9, 9), (0, 9)]


def stone(light, dark, scale=3.0, rough=0.8, bump=0.5):
    m = felt(light, dark, scale=scale, bump=bump, sheen=0)
    p = m.node_tree.nodes['Principled BSDF']
    p.inputs['Roughness'].default_value = rough
    p.inputs['Specular'].default_value = 0.4
    return m


def along_frame(count):
    """Places in the middle of the frame, all the way round, with the side's direction."""
    for side in range(4):
        for k in range(count):
            t = -7.5 + 15 * (k + 0.5) / count
            x, y = [(t, 8.06), (8.06, -t), (-t, -8.06), (-8.06, t)][side]
            yield x, y, side


def brass_studs(m):
    for s in (-1, 1):
        for t in (-1, 1):
            lathe([(0, 0.13, 's'), (0.1, 0.12), (0.17, 0.06), (0.19, 0, 's')], m, loc=(s * 8.06, t * 8.06, 0.2))


def inlay_tiles(_):
    glazes = [enamel(c, rough=0.2) for c in ('#1d7f8a', '#e2a33c', '#f4e4c2', '#235a9c')]
    for i, (x, y, _side) in enumerate(along_frame(20)):
        box(0.6, 0.6, 0.1, glazes[(i + i // 20) % 4], 0.05, 3, loc=(x, y, 0.19), rot=(0, 0, 45 if i % 2 else 0), parent=None)


def inlay_joints(_):
    joint = plain('#0c0b09', rough=0.9)
    for x, y, side in along_frame(7):
        box(*((0.06, 0.9) if side % 2 == 0 else (0.9, 0.06)), 0.05, joint, 0, loc=(x + (1.07 if side % 2 == 0 else 0), y + (1.07 if side % 2 else 0), 0.19))


def inlay_diamonds(m):
    for x, y, _side in along_frame(15):
        box(0.3, 0.3, 0.05, m, 0.02, 2, loc=(x, y, 0.2), rot=(0, 0, 45))


def inlay_pebbles(_):
    random.seed(5)
    pebbles = [stone(a, b, 2.5, 0.55) for a, b in (('#cbbba0', '#9c8b70'), ('#a89a86', '#766a58'), ('#e0d4bc', '#b8a98c'))]
    moss = stone('#6f8a45', '#47602a', 14, 0.95, 1.0)
    for i, (x, y, _side) in enumerate(along_frame(22)):
        m = moss if i % 5 == 2 else random.choice(pebbles)
        r = random.uniform(0.2, 0.3)
        ball(r, m, (x + random.uniform(-0.12, 0.12), y + random.uniform(-0.12, 0.12), 0.16), scale=(1.15, 0.9, 0.55))


def inlay_leaves(_):
    random.seed(9)
    greens = [enamel(c, rough=0.5) for c in ('#4f8a3a', '#3a6e2c', '#6fa550')]
    leaf = [(0, -0.34, 1), (0.2, -0.08), (0.14, 0.16), (0, 0.4, 1), (-0.14, 0.16), (-0.2, -0.08)]
    for x, y, _side in along_frame(30):
        place = (x + random.uniform(-0.24, 0.24), y + random.uniform(-0.24, 0.24), 0.26 + random.uniform(0, 0.1))
        tilt = (random.uniform(-24, 24), random.uniform(-24, 24), random.uniform(0, 360))
        curve([leaf], random.choice(greens), extrude=0.008, bevel=0.012, loc=place, rot=tilt, scale=random.uniform(0.8, 1.25))


def inlay_drops(_):
    random.seed(3)
    water = plain('#bfe4ff', rough=0.04, coat=1)
    for x, y, _side in along_frame(12):
        ball(random.uniform(0.12, 0.3), water, (x + random.uniform(-0.3, 0.3), y + random.uniform(-0.15, 0.15), 0.2), scale=(1, 1, 0.4))


def inlay_crystals(_):
    random.seed(7)
    ice = [plain(c, rough=0.08, coat=1) for c in ('#e4f6ff', '#a9d6f2', '#7fb4dd')]
    for x, y, _side in along_frame(22):
        r = random.uniform(0.14, 0.28)
        place = (x + random.uniform(-0.18, 0.18), y + random.uniform(-0.18, 0.18), 0.16)
        lathe([(r, 0, 's'), (r * 0.8, 0.22, 's'), (0, 0.42, 's')], random.choice(ice), segs=6, n=1, loc=place, rot=(0, 0, random.uniform(0, 60)))


def carved(light, dark, mid, **k):
    return lambda: wood(light, dark, mid, scale=0.22, axis='X', rough=k.get('rough', 0.36), coat=k.get('coat', 0.7), seed=2)


# By board: frame, bed, fields, metal, colours of the seats, what the frame is set with, and where the cups of a yard stand.
LOOKS = {
    'courtyard': (carved('#8a5230', '#5a3019', '#70401f'), '#653a20', '#fff3dc', '#e9b758', BRIGHT, brass_studs, (0.1254, 0.2726, 0.1234, 0.2734)),
    'mosaic': (lambda: stone('#cdb48c', '#a08660', 4), '#756651', '#fbf1dc', '#d8a648', BRIGHT, inlay_tiles, (0.1248, 0.2709, 0.127, 0.2753)),
    'quarry': (lambda: stone('#6e6a62', '#45413b', 2.2), '#2a2620', '#dcd6ca', '#b9b2a4', DEEP, inlay_joints, (0.1281, 0.2742, 0.1303, 0.2786)),
    'heirloom': (carved('#6b3a1c', '#3a1c0d', '#51290f', coat=1), '#2c170b', '#f2dfb8', '#e6b04c', DEEP, inlay_diamonds, (0.1193, 0.2654, 0.1193, 0.2676)),
    'grove': (lambda: stone('#b6a586', '#85765a', 3), '#423a2e', '#efe6d0', '#cda95c', BRIGHT, inlay_pebbles, (0.1293, 0.265, 0.1256, 0.2632)),
    'ebony': (lambda: plain('#1b1d1d', rough=0.18, coat=1), '#0e0f0e', '#e6e8e8', '#c9ced2', DEEP, inlay_diamonds, (0.1354, 0.2637, 0.1348, 0.2654)),
    'ivy': (lambda: stone('#6c6a5c', '#43423a', 3), '#22221b', '#ece8d8', '#b8b07c', BRIGHT, inlay_leaves, (0.1433, 0.2668, 0.1303, 0.2543)),
    'basin': (lambda: enamel('#4f78c4', rough=0.16), '#3a445f', '#eef5ff', '#cfe0ff', BRIGHT, inlay_drops, (0.1242, 0.2648, 0.1248, 0.2643)),
    'cavern': (lambda: plain('#86b4d4', rough=0.14, coat=1), '#323a44', '#f0f8ff', '#d5ecfb', BRIGHT, inlay_crystals, (0.1351, 0.2706, 0.1306, 0.2684)),
}


def star(x, y, m, r=0.3, z=0.035):
    points = []
    for i in range(10):
        a = (90 + i * 36) * D
        k = r if i % 2 == 0 else r * 0.5
        points.append((k * math.cos(a), k * math.sin(a)))
    curve([points], m, extrude=0.02, bevel=0.022, loc=(x, y, z), smoothpts=False, res=3)


def cups(seat, yard):
    """Where the four cups of a yard stand, from the middle of the board: the first yard's places, and their mirror images."""
    x1, x2, y1, y2 = yard
    for u in (x1, x2):
        for v in (y1, y2):
            u_, v_ = (1 - u if seat in (1, 2) else u), (1 - v if seat in (2, 3) else v)
            yield u_ * 15 - 7.5, 7.5 - v_ * 15


@picture(*[f'ludo-{look}' for look in LOOKS])
def draw_ludo(name):
    frame_of, bed_colour, field, metal, colours, ornament, yard = LOOKS[name[5:]]
    W = 17
    reset(1156, 1156)
    world('#ffeedd', '#7a6670', 0.55)
    cream = enamel(field, rough=0.28)
    en = {k: enamel(v[0], rough=0.25) for k, v in colours.items()}
    fe = {k: felt(v[1], scale=9, bump=0.25, sheen=0.3) for k, v in colours.items()}
    br = brass(metal, 0.25)
    box(15.6, 15.6, 0.4, plain(bed_colour, rough=0.6), 0, loc=(0, 0, -0.42))
    frame = box(W - 0.06, W - 0.06, 1.1, frame_of(), 0.34, 8, loc=(0, 0, -0.35))
    cut(frame, box(15.25, 15.25, 3, br, 0.12, 4, loc=(0, 0, 1.02)))
    for s in (-1, 1):
        box(15.32, 0.07, 0.12, br, 0.03, 3, loc=(0, s * 7.63, 0.2))
        box(0.07, 15.32, 0.12, br, 0.03, 3, loc=(s * 7.63, 0, 0.2))
    ornament(br)

    def tile(c, r, m):
        box(0.93, 0.93, 0.16, m, 0.09, 5, loc=(c - 7, 7 - r, -0.06))

    for i, (c, r) in enumerate(RING):
        tile(c, r, en[SEATS[START[i]]] if i in START else cream)
        if i in SAFE:
            star(c - 7, 7 - r, cream if i in START else br)
    for seat, lane in zip(SEATS, LANES):
        for c, r in lane:
            tile(c, r, en[seat])
    # yards: an enamel tray, a felt bed and four turned cups
    for s, k in enumerate(SEATS):
        cx, cy = YARDS[s][0] - 4.5, 4.5 - YARDS[s][1]
        tray = box(5.82, 5.82, 0.34, en[k], 0.42, 9, loc=(cx, cy, 0.02))
        cut(tray, box(4.72, 4.72, 0.8, en[k], 0.36, 8, loc=(cx, cy, 0.47)))
        box(4.7, 4.7, 0.06, fe[k], 0, loc=(cx, cy, 0.065))
        for x, y in cups(s, yard):
            lathe([(0.62, 0.09, 's'), (0.66, 0.16), (0.6, 0.2), (0.52, 0.17), (0.47, 0.1), (0.3, 0.075), (0, 0.07)], cream, loc=(x, y, 0))
            tube(circle(0.63, 0.11, 12), br, 0.035, loc=(x, y, 0), cyclic=True)
    # the home: four enamel petals under a rose
    for k, a in (('red', 180), ('green', 90), ('yellow', 0), ('blue', 270)):
        corners = [(0.06, 0), (1.44, -1.36), (1.44, 1.36)]
        turned = [(x * math.cos(a * D) - y * math.sin(a * D), x * math.sin(a * D) + y * math.cos(a * D)) for x, y in corners]
        curve([turned], en[k], extrude=0.06, bevel=0.045, loc=(0, 0, -0.02), smoothpts=False)
    lathe([(0, 0.24, 's'), (0.3, 0.23), (0.46, 0.17), (0.52, 0.08, 's'), (0.52, 0, 's')], br)
    star(0, 0, cream, r=0.3, z=0.25)
    toplight(17)
    top(W, W)


def slabs(m, w, h, gap=0.06, shift=0.5):
    """The ground of such pieces, laid like bricks."""
    for j in range(-int(10 / h) - 1, int(10 / h) + 2):
        for i in range(-int(5 / w) - 2, int(5 / w) + 2):
            box(w - gap, h - gap, 0.3, m[(i * 7 + j * 3) % len(m)], 0.05, 3, loc=(i * w + (shift * w if j % 2 else 0), j * h, -0.15))


# By board: the pieces of the ground under it.
GROUNDS = {
    'mosaic': lambda: slabs([enamel(c, rough=0.3) for c in ('#b98f58', '#8c6a40', '#cfae78', '#6f8f8c')], 1.5, 1.5, shift=0),
    'quarry': lambda: slabs([stone('#5a5750', '#35322d', s) for s in (1.6, 2.1, 2.7)], 3, 1.8),
    'heirloom': lambda: slabs([wood('#5a3018', '#2e160a', '#44230f', scale=0.2, axis='Y', seed=s, coat=0.8) for s in range(4)], 1.6, 6.5),
    'grove': lambda: slabs([stone(a, b, 2.4) for a, b in (('#a4977c', '#776b53'), ('#8f9a6a', '#5f6c40'), ('#b3a68a', '#857a60'))], 2.2, 2.2),
    'ebony': lambda: slabs([plain('#161818', rough=0.2, coat=1), plain('#1d2020', rough=0.24, coat=1)], 2.25, 2.25, gap=0.03, shift=0),
    'ivy': lambda: slabs([stone(a, b, 2.6) for a, b in (('#5d5c4e', '#383830'), ('#4d5c3a', '#2c3a20'), ('#66655a', '#42423a'))], 2.6, 1.5),
    'basin': lambda: slabs([enamel(c, rough=0.1) for c in ('#3f66ae', '#35589c', '#4d76c2', '#2f4f8e')], 1.1, 1.1, shift=0),
    'cavern': lambda: slabs([plain(c, rough=0.12, coat=1) for c in ('#5f87a6', '#4c7190', '#7aa3c0')], 2.8, 2.0),
}


@picture(*[f'ground-{look}' for look in GROUNDS])
def draw_ground(name):
    reset(585, 1266, transparent=False)
    world('#54548c', '#2a1f34', 0.3)
    box(12, 24, 0.2, plain('#0d0b0c', rough=0.9), 0, loc=(0, 0, -0.35))
    GROUNDS[name[7:]]()
    area((-4, 8, 9), (0, 0, 0), 5, 900, '#ffd2a0')
    area((0, 1, 7), (0, 0, 0), 2.5, 420, '#ffe0bc')
    camera((0, 0, 60), (0, 0, 0), ortho=19.5)


# Sets of pawns: how far down in the picture each one's foot stands, and what makes it.
FEET = {'crystal': 0.8667, 'king': 0.8969, 'astronaut': 0.8559, 'ninja': 0.8799, 'golden': 0.832}


def turned_pawn(m, trim, head=True):
    """The body that the sets share: a bell on a foot, with a collar."""
    lathe([(0, 0, 's'), (0.33, 0, 's'), (0.365, 0.03), (0.37, 0.08), (0.345, 0.13), (0.3, 0.155, 's')], m)
    lathe([(0.3, 0.15, 's'), (0.27, 0.2), (0.2, 0.33), (0.145, 0.5), (0.125, 0.64), (0.13, 0.68, 's')], m)
    tube(circle(0.305, 0.157), trim, 0.02, cyclic=True)
    lathe([(0, 0.66, 's'), (0.17, 0.665), (0.2, 0.69), (0.17, 0.715), (0, 0.72, 's')], trim)
    if head:
        ball(0.235, m, (0, 0, 0.91))


def crystal(c):
    m = plain(c, rough=0.05, coat=1, spec=0.9)
    facets = dict(segs=8, n=1)
    lathe([(0, 0, 's'), (0.37, 0, 's'), (0.37, 0.1, 's'), (0.25, 0.22, 's'), (0.13, 0.66, 's'), (0, 0.68, 's')], m, **facets)
    lathe([(0, 0.62, 's'), (0.15, 0.7, 's'), (0.28, 0.9, 's'), (0.17, 1.1, 's'), (0, 1.17, 's')], m, **facets)
    tube(circle(0.16, 0.67), brass('#dfe8f2', 0.15), 0.026, cyclic=True)


def king(c):
    m, gold = enamel(c, rough=0.22), brass(GOLD, 0.2)
    turned_pawn(m, gold)
    lathe([(0.17, 1.05, 's'), (0.2, 1.07), (0.215, 1.13, 's'), (0.19, 1.13, 's'), (0.17, 1.07, 's')], gold)
    for k in range(5):
        a = (k * 72 - 90) * D
        x, y = 0.2 * math.cos(a), 0.2 * math.sin(a)
        lathe([(0.055, 1.1, 's'), (0, 1.25, 's')], gold, segs=16, n=1, loc=(x, y, 0))
        ball(0.033, gold, (x, y, 1.26))


def astronaut(c):
    suit, band = enamel('#f3f5fb', rough=0.3), enamel(c, rough=0.22)
    lathe([(0, 0, 's'), (0.33, 0, 's'), (0.37, 0.05), (0.35, 0.2), (0.27, 0.42), (0.2, 0.62), (0.14, 0.68, 's')], suit)
    lathe([(0.354, 0.14, 's'), (0.368, 0.17), (0.355, 0.24), (0.33, 0.27, 's')], band)
    tube(circle(0.19, 0.66), band, 0.045, cyclic=True)
    ball(0.29, suit, (0, 0, 0.92))
    ball(0.235, plain('#1a2547', rough=0.05, coat=1), (0, -0.1, 0.93), scale=(1, 0.9, 0.82))
    tube([(-0.2, -0.2, 1.03), (0, -0.29, 1.12), (0.2, -0.2, 1.03)], band, 0.024)


def ninja(c):
    cloth, band = felt('#2a2c3a', '#191a25', 12, 0.2, 0.2), enamel(c, rough=0.3)
    lathe([(0, 0, 's'), (0.33, 0, 's'), (0.37, 0.05), (0.34, 0.2), (0.25, 0.42), (0.17, 0.64, 's')], cloth)
    lathe([(0.315, 0.26, 's'), (0.325, 0.3), (0.29, 0.36, 's')], band)
    ball(0.27, cloth, (0, 0, 0.88))
    ball(0.2, enamel('#f5c9a0', rough=0.5), (0, -0.105, 0.89), scale=(1, 0.85, 0.34))
    for x in (-0.075, 0.075):
        ball(0.03, plain('#15131c', rough=0.2), (x, -0.272, 0.89))
    tube(circle(0.262, 0.99), band, 0.04, cyclic=True)
    tube([(0.22, 0.12, 0.99), (0.34, 0.16, 0.95), (0.4, 0.1, 0.82)], band, 0.035)


def golden(c):
    gold, m = brass('#f2b63f', 0.16), enamel(c, rough=0.15)
    turned_pawn(gold, m, head=False)
    ball(0.235, gold, (0, 0, 0.91))
    tube(circle(0.237, 0.91), m, 0.035, cyclic=True)
    lathe([(0.262, 0.21, 's'), (0.272, 0.24), (0.225, 0.3, 's')], m)


SETS = {'crystal': crystal, 'king': king, 'astronaut': astronaut, 'ninja': ninja, 'golden': golden}


@picture(*[f'pawn-{kind}-{colour}' for kind in SETS for colour in SEATS])
def draw_set_pawn(name):
    _, kind, colour = name.split('-')
    sprite(231, 384)
    SETS[kind](C[colour])
    toy_lights()
    el = 30 * D
    camera((0, -9 * math.cos(el), 9 * math.sin(el)), (0, 0, 0), ortho=1.62, shift=(0, FEET[kind] - 0.5))
