"""Football from above: the stadiums around the pitch, the rims of the discs, the clubs' crests, and the stage of the shop.

A stadium is a table-top toy. Ten units are one unit of the game's pitch, which lies across the picture; the app draws boards, lines
and goals on it. It is also shown upright, turned either way, so the light comes from straight above.
"""

import random

from lib import *
from ludo import stone

W, H = 31, 17.5
GRASS = ('#4dbb5f', '#3aa54d')


def free(x, y, room=0.5):
    """Whether a place lies outside the frame."""
    return abs(x) > 9.8 + room or abs(y) > 6.1 + room


def scatter(count, seed, room=0.6):
    """Places around the frame, denser near it."""
    r = random.Random(seed)
    while count:
        x, y = r.uniform(-W / 2, W / 2), r.uniform(-H / 2, H / 2)
        if free(x, y, room):
            count -= 1
            yield x, y, r


def copies(o, places):
    """The same solid in many places, which share its mesh."""
    for x, y, z, scale, turn in places:
        c = bpy.data.objects.new('c', o.data)
        bpy.context.collection.objects.link(c)
        c.location, c.scale, c.rotation_euler = (x, y, z), (scale,) * 3, (0, 0, turn * D)
    o.location = (0, 0, -50)


def ground(m):
    box(W + 4, H + 4, 0.4, m, 0, loc=(0, 0, -0.2))


def planks(c1, c2, c3, wide=1.55, coat=0.4):
    box(W + 4, H + 4, 0.1, plain('#140b07', rough=0.9), 0, loc=(0, 0, -0.4))
    for i in range(-7, 8):
        box(W + 4, wide - 0.03, 0.4, wood(c1, c2, c3, scale=0.14, axis='X', coat=coat, seed=i * 3 + 1), 0.05, 3, loc=(0, i * wide, -0.2))


def slabs(m, w, h, gap=0.06, shift=0.5):
    box(W + 4, H + 4, 0.1, plain('#2a2724', rough=0.9), 0, loc=(0, 0, -0.4))
    for j in range(-int(9 / h) - 1, int(9 / h) + 2):
        for i in range(-int(16 / w) - 1, int(16 / w) + 2):
            if free(i * w, j * h, -1.5):
                box(w - gap, h - gap, 0.3, m[(i * 7 + j * 3) % len(m)], 0.05, 2, loc=(i * w + (shift * w if j % 2 else 0), j * h, -0.15))


def bricks(colours, w=1.5, h=0.8, shift=0.5):
    slabs([stone(a, b, s) for s, (a, b) in enumerate(colours, 2)], w, h, shift=shift)


def crowd(colours, step, seats):
    """Rows of people on stairs that rise from the pitch."""
    ground(plain(step, rough=0.7))
    r = random.Random(5)
    spots = {c: [] for c in colours}
    for row in range(16):
        x, y, z = 10.3 + row * 0.52, 6.6 + row * 0.52, 0.1 + row * 0.14
        m = plain(seats, rough=0.6)
        for s in (-1, 1):
            box(2 * x, 0.46, 0.3, m, 0.04, 2, loc=(0, s * y, z - 0.24))
            box(0.46, 2 * y, 0.3, m, 0.04, 2, loc=(s * x, 0, z - 0.24))
        for n in range(int(-x / 0.44), int(x / 0.44) + 1):
            for s in (-1, 1):
                if r.random() < 0.86 and abs(n) % 12:
                    spots[r.choice(colours)].append((n * 0.44 + r.uniform(-0.05, 0.05), s * y, z + 0.12, r.uniform(0.85, 1.15), 0))
        for n in range(int(-y / 0.44), int(y / 0.44) + 1):
            for s in (-1, 1):
                if r.random() < 0.86 and abs(n) % 9:
                    spots[r.choice(colours)].append((s * x, n * 0.44 + r.uniform(-0.05, 0.05), z + 0.12, r.uniform(0.85, 1.15), 0))
    for c, places in spots.items():
        copies(ball(0.19, plain(c, rough=0.5), seg=14), places)


def pines(count, seed, colour, snow=None):
    def tree():
        return lathe([(0.95, 0, 's'), (0.5, 0.55, 's'), (0.72, 0.5, 's'), (0.3, 1.1, 's'), (0.46, 1.05, 's'), (0, 1.8, 's')], plain(colour, rough=0.9), segs=9, n=1)

    places = [(x, y, 0, r.uniform(0.7, 1.35), r.uniform(0, 90)) for x, y, r in scatter(count, seed, 1.1)]
    copies(tree(), places)
    if snow:
        cap = lathe([(0.4, 1.12, 's'), (0.18, 1.5, 's'), (0, 1.86, 's')], plain(snow, rough=0.8), segs=9, n=1)
        copies(cap, places)


def bushes(count, seed, colours, size=1.0):
    for k, c in enumerate(colours):
        places = []
        for x, y, q in scatter(count // len(colours), seed + k, 0.9 * size):
            for _ in range(6):
                places.append((x + q.gauss(0, 0.32 * size), y + q.gauss(0, 0.32 * size), q.uniform(0.1, 0.5), size * q.uniform(0.5, 1.1), 0))
        copies(ball(0.42, felt(c, None, scale=3, bump=0.8, sheen=0.3), seg=20), places)


def litter(count, seed, colours, size=0.16):
    """Leaves or petals, on the frame too."""
    for k, c in enumerate(colours):
        shape = [(0, -1, 1), (0.5, -0.1), (0, 1, 1), (-0.5, -0.1)]
        leaf = curve([[(p[0] * size, p[1] * size, *p[2:]) for p in shape]], plain(c, rough=0.6), extrude=0.004, bevel=0.006)
        for x, y, r in scatter(count // len(colours), seed + k, 0.1):
            c_ = bpy.data.objects.new('l', leaf.data)
            bpy.context.collection.objects.link(c_)
            c_.location, c_.rotation_euler = (x, y, 0.1), (r.uniform(-0.4, 0.4), r.uniform(-0.4, 0.4), r.uniform(0, 6.3))
        leaf.location = (0, 0, -50)


def rocks(count, seed, m, size=1.0, flat=0.6):
    for x, y, r in scatter(count, seed, 0.9 * size):
        s = size * r.uniform(0.3, 0.8)
        ball(s, m, (x, y, 0), scale=(1, r.uniform(0.6, 1), flat), seg=r.choice((8, 10, 12)))


def bulb(r, colour, loc, es=7):
    """Shines, but lights nothing: a lamp does that with far less noise."""
    o = ball(r, plain(colour, rough=0.3, emit=colour, es=es), loc, seg=24)
    o.visible_diffuse = o.visible_glossy = False
    o.data.materials[0].cycles.sample_as_light = False


def lamps(colour, places, power=60, r=0.2):
    foot = brass('#c9a05a', 0.3)
    for x, y in places:
        bulb(r, colour, (x, y, 0.55))
        cyl(r * 1.3, 0.12, foot, 0.03, (x, y, 0.3))
    for x in (-8, 8):
        for y in (-6.8, 6.8):
            l = bpy.data.lights.new('p', 'POINT')
            l.energy, l.color, l.shadow_soft_size = power * 9, hexc(colour)[:3], 1.5
            o = bpy.data.objects.new('p', l)
            bpy.context.collection.objects.link(o)
            o.location = (x, y, 4)


ROUND = [(s * x, t * y) for s in (-1, 1) for t in (-1, 1) for x, y in ((10.5, 6.8), (3.6, 6.8))] + [(s * 10.5, 0) for s in (-1, 1)]


def string_lights(colours):
    for s in (-1, 1):
        for side in (6.7, 8.0):
            points = [(x, s * (side + 0.25 * math.sin(x * 1.3)), 1.2 + 0.3 * math.cos(x * 1.9)) for x in range(-16, 17)]
            tube(points, plain('#2a1d18'), 0.03)
            for n, (x, y, z) in enumerate(points[::2]):
                c = colours[(n + (side > 7)) % len(colours)]
                bulb(0.16, c, (x, y, z - 0.1))
    lamps(colours[0], ROUND, 45, 0.12)


WALNUT = lambda: wood('#8a5230', '#54301a', '#6b3d20', scale=0.22, axis='X', rough=0.36, coat=0.7, seed=2)  # noqa: E731
OAK = lambda: wood('#c08a52', '#8d5a2e', '#a87242', scale=0.22, axis='X', rough=0.4, coat=0.5, seed=4)  # noqa: E731
PALE = lambda: wood('#dcc09a', '#b3946a', '#c9aa80', scale=0.22, axis='X', rough=0.45, coat=0.3, seed=6)  # noqa: E731
DAY, WARM, DUSK, NIGHT = ('#ffffff', 1.0), ('#ffd9a4', 0.95), ('#ffb07a', 0.7), ('#b9c4ff', 0.42)


def paint(c, rough=0.25):
    return lambda: enamel(c, rough=rough)


def rough_stone(a, b):
    return lambda: stone(a, b, 3)


BRICK = [('#b5694c', '#8a4a34'), ('#a85a40', '#7c3f2c'), ('#c07a58', '#96543c')]
WET = [('#6e4740', '#4a2e2a'), ('#5f3d3a', '#3c2624'), ('#7a5048', '#553630')]

# By stadium: its frame, what lies around it, the colour and strength of its light, and its grass.
STADIUMS = {
    'home': (WALNUT, lambda: planks('#7a4a30', '#4a2818', '#5f3722'), WARM, GRASS),
    'night': (paint('#22306e'), lambda: (crowd(['#dfe4ff', '#5a6ee0', '#2f3d92', '#f0c45c'], '#11163a', '#1c2454'), lamps('#fff0cc', ROUND, 70)), NIGHT, GRASS),
    'sunset': (paint('#b4553a'), lambda: crowd(['#ffe0b8', '#e8824e', '#8d3a52', '#ffc24e'], '#4a1f3c', '#7a3350'), DUSK, GRASS),
    'arena': (paint('#4c2bb4'), lambda: crowd(['#efe9ff', '#7a55f2', '#f4b93e', '#3a2290'], '#1a1140', '#33208a'), DAY, GRASS),
    'midnight': (paint('#161a33'), lambda: (bricks([('#2c3350', '#1a1f36'), ('#242a46', '#151930')], 2.2, 2.2, 0), lamps('#bcd0ff', ROUND, 70)), NIGHT, GRASS),
    'brick-ground': (rough_stone('#9a9184', '#6e665a'), lambda: bricks(BRICK), DAY, GRASS),
    'brick-rain': (rough_stone('#6d7078', '#484b54'), lambda: (bricks(WET), rocks(26, 4, plain('#5d7486', rough=0.04, coat=1), 1.5, 0.05)), ('#cdd9ee', 0.7), ('#3c9a54', '#2f8646')),
    'brick-mud': (OAK, lambda: (bricks([('#8a6a4a', '#5e442c'), ('#7a5a3c', '#4e3823')]), rocks(30, 9, plain('#5b4029', rough=0.35, coat=0.4), 1.5, 0.08)), WARM, ('#6aa04c', '#5a8a40')),
    'brick-snow': (rough_stone('#a0a6b4', '#747a8a'), lambda: (bricks(BRICK), rocks(70, 7, stone('#f7faff', '#dfe8f6', 2), 1.9, 0.22)), DAY, GRASS),
    'nordic-pine': (PALE, lambda: (ground(stone('#7f9a72', '#56704e', 2)), pines(90, 2, '#1f5a44')), DAY, GRASS),
    'docklands': (paint('#2d5f86'), lambda: (ground(plain('#1d6f94', rough=0.45)), docks()), DAY, GRASS),
    'jungle': (OAK, lambda: (ground(stone('#2f6b34', '#184220', 2)), bushes(130, 4, ['#2f8f3c', '#1f6f34', '#57a83a'], 1.2)), DAY, GRASS),
    'island': (PALE, lambda: (ground(plain('#25b4c8', rough=0.45)), beach(), palms()), DAY, GRASS),
    'timber': (OAK, lambda: planks('#d3a06a', '#a06c3c', '#bb8752'), DAY, GRASS),
    'plaza': (rough_stone('#e4d6bc', '#bba98a'), lambda: bricks([('#dccbae', '#b8a482'), ('#c9b692', '#a4906e')], 1.6, 1.6, 0), WARM, GRASS),
    'misty-hills': (rough_stone('#93a39a', '#66766e'), lambda: (ground(stone('#a9bfae', '#86a08f', 0.5)), bushes(60, 8, ['#8fae98', '#a8c2ae'], 1.6)), ('#e6f2f4', 0.95), ('#62b274', '#539f65')),
    'frost': (paint('#a9d4f0', 0.12), lambda: (ground(plain('#bfe2f6', rough=0.4)), rocks(70, 3, plain('#f4fbff', rough=0.15, coat=1), 1.0, 0.7)), ('#eaf4ff', 0.95), ('#58b28c', '#47a07b')),
    'golden-hour': (WALNUT, lambda: (ground(stone('#c9a44c', '#98742c', 2)), bushes(70, 5, ['#e0b14a', '#b98a30', '#8f9a3c'], 1.2)), ('#ffc678', 1.0), ('#74b24e', '#629e42')),
    'desert': (rough_stone('#d9a566', '#b07c42'), lambda: (ground(stone('#eec588', '#d8a564', 0.7)), rocks(30, 6, stone('#cf9455', '#a06a38', 2), 1.2), cacti()), WARM, GRASS),
    'storm': (rough_stone('#4e5668', '#323848'), lambda: (ground(stone('#3e4b60', '#262f42', 0.8)), rocks(50, 6, stone('#59647a', '#394254', 2), 1.2)), ('#a9bcec', 0.55), ('#3f9458', '#32804a')),
    'autumn': (WALNUT, lambda: (ground(stone('#8a5a34', '#5e3a20', 2)), litter(1500, 5, ['#e8702a', '#f2b03a', '#c2402c', '#d98e34'], 0.3)), WARM, GRASS),
    'blossom': (PALE, lambda: (ground(stone('#8fb884', '#6a9a68', 2)), bushes(60, 9, ['#ffc2d8', '#ff9fc2', '#ffe0ea'], 1.2), litter(700, 3, ['#ffd3e2', '#ffb3cf'], 0.18)), DAY, GRASS),
    'snow-city': (rough_stone('#8b93a8', '#626a80'), lambda: (ground(stone('#f2f6fd', '#d8e2f0', 1)), roofs(), lamps('#ffd08a', ROUND, 40)), ('#dfe8ff', 0.75), GRASS),
    'candlelight': (WALNUT, lambda: (planks('#5a3320', '#32190e', '#462616'), lamps('#ffb048', ROUND + [(s * 13, t * 4) for s in (-1, 1) for t in (-1, 1)], 75, 0.26)), ('#ffb878', 0.28), GRASS),
    'neon': (paint('#17122e', 0.12), lambda: (ground(plain('#120e2c', rough=0.4)), tubes()), ('#9a8cff', 0.4), ('#2fa07a', '#248a68')),
    'star-bowl': (paint('#6a2bc8'), lambda: (crowd(['#ffffff', '#ff7ac0', '#5fd0ff', '#ffd25a'], '#170b3a', '#2c1566'), lamps('#d8c2ff', ROUND, 70)), NIGHT, GRASS),
    'torches': (rough_stone('#7a6a58', '#4c4034'), lambda: (bricks([('#5c5144', '#3a322a'), ('#665a4c', '#443a30')], 2.4, 1.4), lamps('#ff8a2a', ROUND, 110, 0.28)), ('#ffb078', 0.3), GRASS),
    'checkerboard': (paint('#15161c', 0.14), lambda: slabs([plain('#f2f0f6', rough=0.35), plain('#1b1b24', rough=0.35)], 1.7, 1.7, gap=0.03, shift=0), DAY, GRASS),
    'string-lights': (OAK, lambda: (planks('#6d4a38', '#432a20', '#57392c'), string_lights(['#ffd27a', '#ff8f6a', '#8fd8ff', '#ffe9b0'])), ('#ffc79a', 0.4), GRASS),
    'moon-cliff': (rough_stone('#8e93b4', '#5c6084'), lambda: (ground(stone('#6c7198', '#43476c', 0.8)), craters(), lamps('#cfdcff', ROUND, 60)), NIGHT, ('#4fa98c', '#3f957a')),
}


def docks():
    for s in (-1, 1):
        for i in range(9):
            box(2.9, 1.5, 0.5, wood('#a98058', '#7a5636', '#93704a', scale=0.2, axis='Y', seed=i), 0.06, 3, loc=((i - 4) * 3.0, s * 7.0, 0))
        for i, c in enumerate(('#e2553d', '#f2b63c', '#2f8fc4', '#3fa56a')):
            box(2.3, 1.0, 0.9, enamel(c), 0.08, 3, loc=(-12 + i * 2.6 if s > 0 else 4 + i * 2.6, s * 7.1, 0.6))


def beach():
    sand = stone('#f6dfae', '#e4c488', 1.2)
    lathe([(0, 0.04, 's'), (12.6, 0.035), (13.4, 0.02), (14, -0.1, 's')], sand, scale=(1, 0.62, 1))
    lathe([(13.9, 0.02, 's'), (14.1, 0.05), (14.4, 0.02, 's')], plain('#ffffff', rough=0.5), scale=(1, 0.62, 1))


def palms():
    leaf = plain('#2f9a4a', rough=0.5)
    for x, y in ((-11, 4.2), (-11.4, -3.8), (11.2, 4.4), (11.3, -4.3), (-5, 7.2), (4, -7.3), (6, 7.2), (-7, -7.1)):
        for k in range(7):
            curve([[(0, 0, 1), (0.7, 0.2), (1.5, 0, 1), (0.7, -0.2)]], leaf, extrude=0.01, bevel=0.02, loc=(x, y, 1), rot=(0, 12, k * 51))


def cacti():
    m = enamel('#3f9a5c', rough=0.6)
    for x, y, r in scatter(26, 12, 0.9):
        lathe([(0.36, 0, 's'), (0.42, 0.5), (0.3, 1, ), (0, 1.15, 's')], m, segs=10, loc=(x, y, 0), scale=r.uniform(0.6, 1.2))


def roofs():
    r = random.Random(8)
    for i in range(-8, 9):
        for s in (-1, 1):
            c = r.choice(('#c9553f', '#4e6fae', '#d99a4a', '#6d7f92'))
            box(1.5, r.uniform(1.2, 2), 1.4, enamel(c, rough=0.6), 0.1, 3, loc=(i * 1.9, s * r.uniform(7.8, 8.3), 0.4))
            box(1.2, 0.9, 0.2, stone('#ffffff', '#e6eefa', 2), 0.1, 3, loc=(i * 1.9 + 0.1, s * 8, 1.2))


def tubes():
    for k, c in enumerate(('#ff3fa4', '#3de0ff', '#a45bff')):
        m = plain(c, emit=c, es=5)
        x, y = 10.3 + k * 0.9, 6.6 + k * 0.9
        m.cycles.sample_as_light = False
        tube([(-x, -y, 0.1), (x, -y, 0.1), (x, y, 0.1), (-x, y, 0.1)], m, 0.07, cyclic=True, smooth=False)
        for s in (-1, 1):
            area((0, s * (y + 0.5), 3), (0, 0, 0), 8, 120, c)


def craters():
    m = stone('#787da4', '#50547c', 1.5)
    for x, y, r in scatter(40, 6, 1.0):
        s = r.uniform(0.3, 1.0)
        lathe([(s * 0.5, 0.02, 's'), (s * 0.8, 0.16), (s * 1.05, 0.02, 's')], m, segs=32, loc=(x, y, 0))


def darker(colour, by=0.84):
    return '#' + ''.join(f'{round(int(colour[i : i + 2], 16) * by):02x}' for i in (1, 3, 5))


def lawn(light, dark):
    """The game's field, mown in twelve stripes."""
    stripes = [felt(a, b, scale=10, bump=0.4, sheen=0.2) for a, b in ((light, dark), (dark, darker(dark)))]
    for i in range(12):
        box(15.2 / 12, 9.2, 0.1, stripes[i % 2], 0, loc=(-7.6 + (i + 0.5) * 15.2 / 12, 0, 0.06))


@picture('turf')
def draw_turf(_):
    reset(760, 460, transparent=False)
    world('#ffffff', '#ffffff', 0.5)
    lawn(*GRASS)
    area((10, 9, 17), (0, 0, 0), 8, 9000, '#fff0d8')
    camera((0, 0, 60), (0, 0, 0), ortho=15.2)


@picture(*[f'stadium-{name}' for name in STADIUMS])
def draw_stadium(name):
    frame, around, (colour, light), (grass, grass2) = STADIUMS[name[8:]]
    reset(2170, 1225, transparent=False)
    world('#ffffff', colour, 0.42 * light)
    around()
    rail = box(19.6, 12.2, 1.0, frame(), 0.32, 8, loc=(0, 0, 0.25))
    cut(rail, box(16.4, 10.4, 4, None, 0.25, 5, loc=(0, 0, 1)))
    for s in (-1, 1):
        cut(rail, box(2.2, 3.7, 4, None, 0.18, 4, loc=(s * 8.0, 0, 1)))
    box(18.2, 10.6, 0.1, felt('#1d4a2c', '#14361f', scale=10), 0, loc=(0, 0, 0.02))
    lawn(grass, grass2)
    studs = brass('#e9b758', 0.25)
    for x in (-1, 1):
        for y in (-1, 1):
            lathe([(0, 0.2, 's'), (0.12, 0.18), (0.2, 0.1), (0.22, 0, 's')], studs, loc=(x * 9.0, y * 5.62, 0.73))
    # from the upper left once the pitch stands upright before side a
    area((10, 9, 17), (0, 0, 0), 8, 9500 * light, colour)
    area((-9, -6, 15), (0, 0, 0), 12, 1800 * light, '#c9d0ff')
    camera((0, 0, 60), (0, 0, 0), ortho=W)


# The skins of side a's discs: their rims. The app lays a plate with the crest in the middle, and makes side b's red of the blue.
RIMS = {
    'classic': lambda: enamel('#2c72f6', rough=0.2),
    'wood': lambda: wood('#d09558', '#8a5228', '#b0743c', scale=1.6, axis='X', rough=0.3, coat=0.8, seed=3),
    'chrome': lambda: plain('#e9eef6', rough=0.14, metal=1),
    'gold': lambda: brass('#ffc04a', 0.16),
    'neon': lambda: plain('#15122c', rough=0.12, coat=1),
}


@picture(*[f'rim-{skin}' for skin in RIMS])
def draw_rim(name):
    skin = name[4:]
    sprite(384)
    blue = enamel('#2c72f6', rough=0.15)
    lathe([(0, 0, 's'), (0.46, 0, 's'), (0.5, 0.04), (0.5, 0.11), (0.46, 0.17), (0.42, 0.175, 's'), (0, 0.175, 's')], RIMS[skin](), segs=128)
    lathe([(0.3, 0.17, 's'), (0.35, 0.205), (0.4, 0.205), (0.425, 0.17, 's')], blue, segs=128)
    if skin == 'classic':
        for k in range(12):
            a = k * 30 * D
            box(0.07, 0.052, 0.05, enamel('#ffffff', rough=0.2), 0.02, 4, loc=(0.455 * math.cos(a), 0.455 * math.sin(a), 0.152), rot=(0, 25, k * 30))
    if skin == 'neon':
        tube(circle(0.452, 0.17, 32), plain('#4d8dff', emit='#2c72f6', es=5), 0.018, cyclic=True)
    area((-1.8, 1.9, 2.6), (0, 0, 0), 1.3, 80, '#fff1dc')
    area((2.4, -1.2, 1.6), (0, 0, 0), 1.2, 18, '#c9d0ff')
    camera((0, 0, 9), (0, 0, 0), ortho=1 / 0.86)


@picture('kit-stage-light', 'kit-stage-dark')
def draw_kit_stage(name):
    """Where an item of the shop stands: a round plinth in front of a curtain of light."""
    dark = name.endswith('dark')
    wall, edge = ('#1b1740', '#7a55f2') if dark else ('#d9d2ff', '#8a6cf6')
    reset(900, 600, transparent=False)
    world('#8a7cff' if dark else '#ffffff', wall, 0.35 if dark else 0.8)
    mesh([(-20, -12, 0), (20, -12, 0), (20, 6, 0), (-20, 6, 0)], [(0, 1, 2, 3)], plain(wall, rough=0.35, coat=0.4))
    mesh([(-20, 5, -1), (20, 5, -1), (20, 5, 16), (-20, 5, 16)], [(0, 1, 2, 3)], plain(wall, rough=0.9))
    for r, z, h in ((2.6, 0.12, 0.24), (2.0, 0.36, 0.26)):
        cyl(r, h, enamel('#2c2268' if dark else '#f4f0ff', rough=0.2), 0.07, (0, 0, z))
        tube(circle(r - 0.02, z + h / 2 - 0.05, 24), plain(edge, emit=edge, es=4 if dark else 1.5), 0.035, cyclic=True)
    area((0, 1, 9), (0, 0, 0), 2, 900 if dark else 700, '#e6dcff' if dark else '#fff6e6')
    area((-6, -5, 6), (0, 0, 0), 4, 300 if dark else 500, '#b9a6ff' if dark else '#ffffff')
    area((6, -4, 5), (0, 0, 0), 4, 220 if dark else 300, '#6aa8ff' if dark else '#dfe6ff')
    camera((0, -14, 5.2), (0, 0, 1.35), lens=62)
