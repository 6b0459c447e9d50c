"""Gifts of the second tier: things one is happy to own."""

from gifts_kit import *
from gifts_little import bloom, bow, teddy
from toys import football


@portrait('bouquet', el=14, az=-14)
def bouquet():
    def wrap(r, tall, turn, mat, wave):
        def f(u, v):
            a = (turn + u * 300) * D
            k = 0.1 + r * v + wave * v * v * math.sin(u * 34)
            return (k * math.cos(a), k * math.sin(a), -0.75 + tall * v + 0.06 * v * math.sin(u * 34))

        cloth(f, mat, 60, 8, 0.015)

    wrap(0.55, 0.98, 120, enamel('#fff3ec', rough=0.5), 0.03)
    wrap(0.49, 0.86, 290, enamel('#ff9fbd', rough=0.5), 0.03)
    for c, light, x, y, z, r in (
        ('#e8123f', '#ff5575', 0.02, -0.26, 0.4, 0.27),
        ('#ff7a1a', '#ffc04a', -0.32, -0.06, 0.42, 0.24),
        ('#8a3df0', '#c08aff', 0.34, -0.02, 0.44, 0.24),
        ('#ff5f9c', '#ffc0da', -0.1, 0.12, 0.56, 0.26),
        ('#ffc21f', '#fff09a', 0.2, 0.26, 0.6, 0.22),
    ):
        bloom((x, y, z - 0.1), c, light, r, (28 - y * 40, x * 60, 0), green=False)
    green = enamel('#39a84a', rough=0.4)
    for a, t in ((200, 50), (340, 48), (265, 36), (150, 62), (30, 62), (90, 70)):
        petal(green, 0.46, 0.26, -0.08, 0.2, loc=(0.28 * math.cos(a * D), 0.28 * math.sin(a * D), 0.24), rot=(0, -t, a), point=0.8)
    for x, y, _, a in around(5, 0.06):
        rod((x, y, -0.62), (x * 2.2, y * 2.2, -0.98), enamel('#2f9a40'), 0.026)
    bow((0, -0.22, -0.5), '#e0234c', 1.1)


@portrait('cake', el=18, az=-16)
def cake():
    cyl(0.78, 0.05, gold(0.25), 0.02, (0, 0, 0.02))
    cyl(0.66, 0.46, cloudy('#ffb3cc', '#ffc4d8', rough=0.5), 0.07, (0, 0, 0.28))
    icing(0.665, 0.5, '#fff6ec', 13)
    cyl(0.42, 0.38, cloudy('#fff1dd', '#fff8ee', rough=0.5), 0.06, (0, 0, 0.7))
    icing(0.425, 0.89, '#ff5f8e', 9)
    for x, y, z, a in around(11, 0.55, 0.56, 5):
        clay([((x, y, z), 0.07), ((x, y, z + 0.06), 0.035)], enamel('#ff5f8e', rough=0.25), 0.014, 2)
    for x, y, z, a in around(5, 0.27, 0.97, 20):
        berry((x, y, z), 0.085)
    for x, c in ((-0.1, '#5ac8ff'), (0.1, '#ffc21f')):
        rod((x, 0, 0.92), (x, 0, 1.24), enamel(c), 0.032)
        flame((x, 0, 1.33), 0.065)


def icing(r, z, c, n):
    """A thick glaze that has run down."""
    m = enamel(c, rough=0.2)
    parts = [((0, 0, z), (r * 1.02, r * 1.02, 0.06))]
    for i, (x, y, _, a) in enumerate(around(n, r * 0.99, 0, 8)):
        d = (0.1, 0.2, 0.14, 0.24)[i % 4] * (r / 0.6) ** 0.5
        parts += spine([(x, y, z + 0.01), (x, y, z - d)], [0.055, 0.05], 0.7)
    return clay(parts, m, 0.02, 4)


def berry(loc, r=0.1, rot=(0, 0, 0)):
    e = empty(loc, rot, r / 0.1)
    lathe([(0, 0.1), (0.07, 0.07), (0.09, 0.0), (0.05, -0.09), (0, -0.12)], speckled('#e8102f', '#ffd76a', 34, 0.12, 0.15, 1), segs=24, parent=e, rot=(180, 0, 0))
    return e


@portrait('perfume', el=10, az=-24)
def perfume():
    e = empty((0, 0, 0), (0, 0, 0))
    box(0.92, 0.5, 0.86, glass('#ff9cc4', 0.06, 0.6), 0.12, 6, loc=(0, 0, 0.46), parent=e)
    box(0.78, 0.36, 0.56, fade('#f0205f', '#ff7a2a', low=-0.3, high=0.3, rough=0.3, emit=0.2), 0.09, 5, loc=(0, 0, 0.37), parent=e)
    cyl(0.14, 0.14, gold(), 0.02, (0, 0, 0.95))
    ring(0.15, gold(), 0.025, (0, 0, 0.91))
    stone(('#c22a6a', '#ff7aa8', '#ffe6f0'), (0, 0, 1.2), 0.25, flat=0.75)
    up([star(0.17, 0.075, 5)], gold(), 0.01, 0.016, (0, -0.27, 0.42), corners=True)


@portrait('bear', el=8, az=-12)
def bear():
    teddy('#a8632f', '#f0cfa0', '#7a4df0')
    heart('#f5234c', (0, -0.46, 0.33), (82, 0, 0), 0.58, None, 0.05, 0.1)
    for s in (-1, 1):
        ball(0.1, plush('#a8632f'), (s * 0.25, -0.5, 0.36), scale=(1, 0.9, 1))


@portrait('mug', el=22, az=-22)
def mug():
    m = enamel('#3f7bff', rough=0.14)
    lathe([(0, 0, 's'), (0.38, 0), (0.42, 0.05), (0.43, 0.8), (0.42, 0.84), (0.38, 0.82), (0.37, 0.2), (0, 0.15)], m)
    tube([(0.4, 0, 0.66), (0.66, 0, 0.66), (0.72, 0, 0.42), (0.6, 0, 0.2), (0.4, 0, 0.18)], m, 0.062)
    cyl(0.375, 0.04, plain('#7a4422', rough=0.3), 0.004, (0, 0, 0.72))
    for x, y, c, a in ((-0.16, -0.1, '#fff6f0', 20), (0.1, -0.16, '#ffc8da', -20), (0.0, 0.12, '#fff6f0', 50), (0.2, 0.08, '#d9f0ff', 10)):
        box(0.17, 0.17, 0.14, plain(c, rough=0.6), 0.05, 4, loc=(x, y, 0.78), rot=(12, 8, a))
    up([star(0.2, 0.09)], enamel('#ffd23f', rough=0.2), 0.01, 0.025, (-0.09, -0.415, 0.42), (0, 0, -12), corners=True)


@portrait('sneaker', el=20, az=-30, tilt=-8)
def sneaker():
    outline = [(-0.78, 0), (-0.72, 0.2), (-0.4, 0.23), (0, 0.2), (0.4, 0.28), (0.76, 0.2), (0.88, 0), (0.76, -0.2), (0.4, -0.27), (0, -0.2), (-0.4, -0.23), (-0.72, -0.2)]
    curve([outline], enamel('#fffdf8', rough=0.3), extrude=0.07, bevel=0.05, loc=(0, 0, 0.04))
    curve([outline], enamel('#ffc21f', rough=0.3), extrude=0.012, bevel=0.02, loc=(0, 0, 0.06), scale=(1.035, 1.1, 1))
    red = enamel('#ff3f56', rough=0.35)
    clay(
        [
            ((-0.5, 0, 0.36), (0.27, 0.235, 0.34)),
            ((-0.5, 0, 0.62), (0.25, 0.2, 0.16), (0, -12, 0)),
            ((-0.12, 0, 0.32), (0.34, 0.23, 0.28), (0, 24, 0)),
            ((0.3, 0, 0.22), (0.4, 0.25, 0.19), (0, 14, 0)),
        ],
        red,
        0.022,
        6,
    )
    clay([((0.6, 0, 0.17), (0.255, 0.235, 0.155))], enamel('#fffdf8', rough=0.3), 0.02, 3)
    clay([((-0.46, 0, 0.76), (0.2, 0.145, 0.05), (0, 8, 0))], plain('#5a1230', rough=0.9), 0.016, 2)
    clay([((-0.2, 0, 0.74), (0.06, 0.13, 0.16), (0, -34, 0))], enamel('#fffdf8', rough=0.4), 0.016, 3)
    lace = enamel('#ffffff', rough=0.4)
    for i in range(4):
        x, z = -0.06 + i * 0.115, 0.585 - i * 0.058
        tube([(x - 0.03, -0.185, z - 0.1), (x + 0.01, -0.09, z + 0.01), (x + 0.02, 0.09, z + 0.01), (x - 0.02, 0.185, z - 0.1)], lace, 0.028)
    for x in (0, 0.19):
        tube([(x - 0.52, -0.24, 0.2), (x - 0.36, -0.262, 0.3), (x - 0.24, -0.235, 0.42)], enamel('#ffc21f'), 0.04)


@portrait('headphones', el=8, az=-32)
def headphones():
    band = enamel('#7a4df0', rough=0.25)
    arch = [(0.56 * math.cos(a * D), 0, 0.6 + 0.56 * math.sin(a * D) * 1.1) for a in range(-8, 189, 14)]
    tube(arch, band, 0.06)
    tube([(x * 0.88, y, (z - 0.6) * 0.9 + 0.6) for x, y, z in arch[4:-4]], plush('#2f2458'), 0.075)
    for s in (-1, 1):
        e = empty((s * 0.56, 0, 0.44), (0, s * 90, 0))
        cyl(0.3, 0.16, band, 0.06, (0, 0, 0.07), parent=e)
        cyl(0.2, 0.03, gold(), 0.012, (0, 0, 0.16), parent=e)
        cyl(0.11, 0.05, enamel('#ff5f9c'), 0.02, (0, 0, 0.17), parent=e)
        lathe([(0.1, 0, 's'), (0.3, 0.01), (0.32, -0.07), (0.26, -0.14), (0.14, -0.12, 's')], plush('#2f2458'), parent=e)
        box(0.1, 0.07, 0.3, gold(0.25), 0.03, 3, loc=(s * 0.56, 0, 0.68))


@portrait('pizza', el=38, az=-16)
def pizza():
    e = empty((0, 0, 0), (0, 0, 0))
    slice_ = [(0, -0.85), (0.54, 0.42), (0.28, 0.53), (0, 0.56), (-0.28, 0.53), (-0.54, 0.42)]
    curve([slice_], enamel('#d98a3a', rough=0.6), extrude=0.03, bevel=0.05, smoothpts=False, parent=e)
    clay(spine([(-0.58, 0.42, 0.06), (-0.3, 0.56, 0.08), (0, 0.6, 0.08), (0.3, 0.56, 0.08), (0.58, 0.42, 0.06)], 0.13), cloudy('#c9752a', '#efae5a', scale=4, rough=0.6, coat=0.1, bump=0.4), 0.024, 4)
    drips = [((x, y, 0.05), (0.07, 0.1, 0.06)) for x, y in ((-0.2, -0.48), (0.14, -0.62), (0.33, -0.15), (-0.4, -0.02))]
    cheese = [((x * 0.96, y * 0.9, 0.06), (0.16, 0.16, 0.045)) for x, y in ((0, -0.7), (0, -0.5), (-0.08, -0.3), (0.1, -0.3), (-0.2, -0.05), (0, -0.1), (0.2, -0.05), (-0.32, 0.2), (-0.1, 0.2), (0.1, 0.2), (0.32, 0.2), (-0.38, 0.38), (0, 0.38), (0.38, 0.38))]
    clay(cheese + drips, enamel('#ffc63a', rough=0.22), 0.022, 5)
    for x, y, r in ((-0.22, 0.22, 0.15), (0.2, 0.1, 0.15), (-0.04, -0.24, 0.14), (0.04, -0.62, 0.09), (0.06, 0.4, 0.1)):
        cyl(r, 0.05, enamel('#e0331f', rough=0.3), 0.02, (x, y, 0.12))
    for x, y, a in ((-0.02, 0.1, 20), (0.3, 0.34, 80), (-0.2, -0.06, 130), (0.1, -0.42, 50)):
        petal(enamel('#3aa83a'), 0.16, 0.09, 0.02, 0.2, loc=(x, y, 0.13), rot=(0, -8, a), point=0.8)


@portrait('polaroid', el=8, az=-16)
def polaroid():
    for turn, x, y, sky, sun in ((9, 0.12, 0.12, ('#2a6fe0', '#8adcff'), '#ffffff'), (-8, -0.06, 0, ('#ff8a3a', '#ff5f8e', '#6a3df0'), '#fff0a0')):
        e = empty((x, y, 0.6), (0, turn, 0))
        up([rounded(0.92, 1.12, 0.04)], enamel('#fffdf8', rough=0.4), 0.012, 0.012, corners=True, parent=e)
        up([rounded(0.76, 0.76, 0.02)], fade(*sky, axis='Y', low=-0.3, high=0.4, rough=0.2, emit=0.3), 0.004, 0.004, (0, -0.024, 0.1), corners=True, parent=e)
        cyl(0.13, 0.012, glow(sun, 0.9), 0.004, (0.08, -0.036, 0.14), (90, 0, 0), parent=e)
        up([(-0.375, -0.27, 1), (-0.375, 0.02, 1), (-0.16, 0.14), (0.02, -0.02), (0.2, 0.06), (0.375, -0.04, 1), (0.375, -0.27, 1)], enamel('#3a1f78', rough=0.4), 0.004, 0.003, (0, -0.045, 0), parent=e)
    heart('#f0234e', (-0.1, -0.06, 0.17), (90, 0, -8), 0.17, None, 0.02, 0.03)


@portrait('plant', el=14, az=-14)
def plant():
    pot = enamel('#ff8a5c', rough=0.35)
    lathe([(0, 0, 's'), (0.3, 0), (0.34, 0.04), (0.42, 0.5, 's'), (0.47, 0.52), (0.48, 0.64), (0.42, 0.66, 's'), (0.38, 0.56, 's'), (0, 0.56)], pot)
    for s in (-1, 1):
        ball(0.035, plain('#3a1a20', rough=0.2, coat=1), (s * 0.12, -0.375, 0.3), seg=16)
        ball(0.05, plain('#ff5f5f', rough=0.6), (s * 0.21, -0.345, 0.23), scale=(1, 0.3, 0.7))
    tube([(-0.05, -0.375, 0.23), (0, -0.38, 0.205), (0.05, -0.375, 0.23)], plain('#3a1a20'), 0.013)
    green = fade('#1f8f45', '#6ee06a', axis='X', low=0, high=0.8, rough=0.3)
    for a, t, size in ((200, 40, 0.7), (340, 40, 0.72), (270, 52, 0.62), (160, 62, 0.8), (20, 64, 0.82), (90, 80, 0.9), (240, 78, 0.84), (310, 74, 0.8)):
        petal(green, size, 0.36, -0.22, 0.24, 0.03, 0.6, loc=(0.05 * math.cos(a * D), 0.05 * math.sin(a * D), 0.56), rot=(0, -t, a))


@portrait('goldfish', el=10, az=-12)
def goldfish():
    e = empty((-0.06, -0.05, 0.56), (0, 8, 10), 1.15)
    orange = fade('#c82000', '#f04400', '#ff8a10', low=-0.22, high=0.24, rough=0.4, emit=0.15)
    clay([((-0.08, 0, 0), (0.28, 0.17, 0.21)), ((0.12, 0, 0.0), (0.18, 0.1, 0.12))], orange, 0.018, parent=e)
    fin = fade('#e83800', '#ff9a20', axis='X', low=0, high=0.4, rough=0.4, emit=0.15)
    for t, size in ((-38, 0.42), (34, 0.42), (-2, 0.32)):
        petal(fin, size, 0.24, 0.02, 0.1, 0.018, 0.5, loc=(0.22, 0, 0), rot=(90, t, 0), parent=e)
    petal(fin, 0.26, 0.2, 0.0, 0.1, 0.018, 0.5, loc=(-0.08, 0, 0.16), rot=(90, -52, 0), parent=e)
    petal(fin, 0.2, 0.12, 0.0, 0.1, 0.018, 0.5, loc=(-0.06, -0.15, -0.06), rot=(60, 30, 0), parent=e)
    for s in (-1, 1):
        eye((-0.25, s * 0.12, 0.04), 0.042, e, (-0.5, -0.8, 0.4))
    water = glass('#4ac4ff', 0.1, 0.5)
    lathe([(0, 0.08), (0.4, 0.1), (0.62, 0.38), (0.66, 0.6), (0.6, 0.84, 's'), (0, 0.84)], water)
    lathe([(0, 0.02, 's'), (0.36, 0.02), (0.66, 0.32), (0.71, 0.62), (0.6, 0.92), (0.46, 1.06), (0.5, 1.12)], glass('#e6f6ff', 0.02, 0.5))
    ring(0.5, enamel('#eaf8ff', rough=0.1), 0.028, (0, 0, 1.12))
    for x, y, r, c in ((-0.2, -0.1, 0.08, '#ffffff'), (0, -0.24, 0.07, '#c9e6ff'), (0.2, -0.1, 0.08, '#ffd9ec'), (0.08, 0.1, 0.07, '#ffffff'), (-0.12, 0.12, 0.07, '#c9e6ff')):
        ball(r, enamel(c), (x, y, 0.14), scale=(1, 1, 0.7))
    for z, r in ((0.78, 0.035), (0.7, 0.025)):
        ball(r, glow('#ffffff', 0.8), (-0.36, -0.2, z))


@portrait('gamepad', el=44, az=-14)
def gamepad():
    e = empty((0, 0, 0), (0, 0, 0))
    m = enamel('#6a4df5', rough=0.25)
    body = [((0, 0.02, 0), (0.46, 0.3, 0.14))]
    for s in (-1, 1):
        body += [((s * 0.42, 0.06, 0), (0.3, 0.3, 0.15))] + spine([(s * 0.5, 0, 0), (s * 0.62, -0.28, -0.02), (s * 0.6, -0.46, -0.03)], [0.2, 0.15, 0.13])
    clay(body, m, 0.024, 8, parent=e)
    dark = enamel('#221a44', rough=0.3)
    for s, y in ((-1, -0.13), (1, -0.13)):
        cyl(0.125, 0.05, gold(0.3), 0.02, (s * 0.2, y, 0.14), parent=e)
        cyl(0.1, 0.14, dark, 0.035, (s * 0.2, y, 0.18), parent=e)
    for size in ((0.26, 0.09), (0.09, 0.26)):
        box(*size, 0.09, dark, 0.02, 3, loc=(-0.43, 0.1, 0.14), parent=e)
    for x, y, c in ((0, 0.105, '#ffd23f'), (0, -0.105, '#4fe08f'), (0.105, 0, '#ff4f6d'), (-0.105, 0, '#5ad1ff')):
        cyl(0.058, 0.1, enamel(c, rough=0.12), 0.025, (0.43 + x, 0.1 + y, 0.125), parent=e)
    heart('#ffffff', (0, 0.12, 0.135), (0, 0, 0), 0.11, e, 0.02, 0.05)


@portrait('skateboard', el=24, az=-30)
def skateboard():
    e = empty((0, 0, 0.6), (-82, -24, 0))

    def deck(k, z):
        def f(u, v):
            x = (v - 0.5) * 1.9
            over = max(0.0, abs(x) - 0.62)
            half = 0.27 * k * (1 - max(0.0, (abs(x) - 0.64) / 0.33) ** 2.4) ** 0.5
            return (x * (1 if k == 1 else 0.985), (2 * u - 1) * half, z + over * 0.5)

        return f

    cloth(deck(1, 0), enamel('#ff8a1f', rough=0.3), 10, 60, 0.06, parent=e)
    cloth(deck(0.95, -0.036), enamel('#6a3df0', rough=0.35), 10, 60, 0.012, parent=e)
    for x in (-0.5, 0.5):
        box(0.12, 0.3, 0.09, silver(), 0.02, 3, loc=(x, 0, -0.08), parent=e)
        rod((x, -0.26, -0.13), (x, 0.26, -0.13), silver(), 0.03, parent=e)
        for y in (-0.25, 0.25):
            cyl(0.115, 0.13, enamel('#2fd0c8', rough=0.2), 0.04, (x, y, -0.14), (90, 0, 0), parent=e)
    curve([star(0.2, 0.09)], enamel('#ffd23f', rough=0.2), extrude=0.006, bevel=0.014, loc=(0, 0, -0.05), smoothpts=False, parent=e)
    for s in (-1, 1):
        curve([[(s * 0.3, 0.12), (s * 0.5, 0), (s * 0.3, -0.12), (s * 0.36, 0)]], enamel('#ff5f9c'), extrude=0.006, bevel=0.014, loc=(0, 0, -0.05), smoothpts=False, parent=e)


@portrait('sunglasses', el=14, az=-26, tilt=-20)
def sunglasses():
    m = enamel('#ff3f74', rough=0.14)
    lens = [(-0.34, 0.16), (-0.3, -0.14), (-0.05, -0.26), (0.22, -0.2), (0.33, 0.02), (0.3, 0.2), (0, 0.24)]
    for s in (-1, 1):
        pts = [(s * (x + 0.42), y) for x, y in lens] if s > 0 else [(s * (x + 0.42), y) for x, y in lens][::-1]
        up([pts, [((x - s * 0.42) * 0.8 + s * 0.42, y * 0.8) for x, y in pts][::-1]], m, 0.03, 0.035, (0, 0, 0.3))
        up([[((x - s * 0.42) * 0.86 + s * 0.42, y * 0.86) for x, y in pts]], fade('#ffb04a', '#c23a9c', '#3a1a8f', axis='Y', low=-0.22, high=0.2, rough=0.05, coat=1), 0.008, 0.006, (0, 0.0, 0.3))
        tube([(s * 0.76, 0, 0.44), (s * 0.82, 0.15, 0.45), (s * 0.8, 0.8, 0.42), (s * 0.78, 1.0, 0.28)], m, 0.035)
        tube([(s * 0.42 - 0.16, -0.03, 0.4), (s * 0.42 - 0.03, -0.03, 0.44)], glow('#ffffff', 1), 0.018)
    tube([(-0.12, 0, 0.36), (0, -0.01, 0.42), (0.12, 0, 0.36)], m, 0.04)


@portrait('puppy', el=8, az=-20)
def puppy():
    coat, white = plush('#d99a55'), plush('#fff3e0')
    body = [((0, 0.1, 0.36), (0.3, 0.32, 0.36)), ((0, -0.04, 0.98), (0.35, 0.32, 0.31)), ((0, -0.04, 0.6), 0.2)]
    for s in (-1, 1):
        body += [((s * 0.24, 0.1, 0.16), (0.17, 0.26, 0.17))]
        body += spine([(s * 0.14, -0.14, 0.5), (s * 0.15, -0.26, 0.1)], [0.12, 0.1])
    body += spine([(0.2, 0.36, 0.2), (0.42, 0.44, 0.3), (0.5, 0.42, 0.5)], [0.08, 0.07, 0.05])
    clay(body, coat)
    for s in (-1, 1):
        clay(spine([(s * 0.26, 0.0, 1.22), (s * 0.42, -0.06, 1.08), (s * 0.44, -0.1, 0.82)], [0.07, 0.115, 0.12]), plush('#8f5426'), 0.02)
        ball(0.11, white, (s * 0.15, -0.31, 0.07), scale=(1, 1.2, 0.7))
        eye((s * 0.14, -0.335, 1.02), 0.052)
    clay([((-0.07, -0.32, 0.86), 0.115), ((0.07, -0.32, 0.86), 0.115), ((0, -0.28, 0.8), 0.1)], white, 0.018)
    clay([((0, -0.18, 0.46), (0.18, 0.1, 0.2))], white, 0.02)
    ball(0.065, plain('#2a1a24', rough=0.15, coat=1), (0, -0.435, 0.92), scale=(1.25, 0.7, 0.85))
    clay([((0, -0.395, 0.74), (0.05, 0.025, 0.075), (14, 0, 0))], enamel('#ff6f8e'), 0.012, 3)
    ring(0.235, enamel('#e0234c', rough=0.3), 0.045, (0, -0.05, 0.66), (8, 0, 0))
    cyl(0.07, 0.03, gold(), 0.01, (0, -0.31, 0.6), (80, 0, 0))


@portrait('lipstick', el=14, az=-24)
def lipstick():
    e = empty((0, 0, 0.6), (0, 16, 0))
    cyl(0.27, 0.56, enamel('#2a1a4a', rough=0.12), 0.03, (0, 0, -0.4), parent=e)
    cyl(0.275, 0.07, gold(), 0.02, (0, 0, -0.12), parent=e)
    cyl(0.225, 0.32, gold(), 0.02, (0, 0, 0.06), parent=e)
    red = enamel('#e8103c', rough=0.2)
    o = cyl(0.175, 0.72, red, 0.05, (0, 0, 0.44), parent=e)
    cut(o, box(1, 1, 0.6, red, 0, loc=(0.1, 0, 1.0), rot=(0, 40, 0), parent=e))
    curve([[(0.175 * math.cos(a * D), 0.23 * math.sin(a * D) * 0.76) for a in range(0, 360, 15)]], enamel('#ff3a5f', rough=0.16), extrude=0.003, bevel=0.012, loc=(-0.02, 0, 0.72), rot=(0, 40, 0), parent=e, scale=(1.2, 1, 1))


@portrait('microphone', el=12, az=-20)
def microphone():
    e = empty((0, 0, 0.6), (0, 34, 0))
    lathe([(0, -0.95, 's'), (0.09, -0.95), (0.11, -0.9), (0.17, 0.12, 's'), (0, 0.12)], enamel('#3a2a78', rough=0.25), parent=e)
    lathe([(0.1, 0.08), (0.2, 0.1), (0.24, 0.16), (0.2, 0.22), (0.1, 0.23)], gold(), parent=e)
    ball(0.33, speckled('#f7d9ff', '#6a4aa8', 13, 0.16, 0.3, 0.8, 0.1), (0, 0, 0.46), parent=e)
    ring(0.335, gold(), 0.035, (0, 0, 0.46), parent=e)
    box(0.07, 0.05, 0.17, enamel('#ff4f74'), 0.02, 3, loc=(-0.02, -0.15, -0.14), parent=e)


@portrait('football', el=12, az=-14)
def ball_():
    football(0.5, (0, 0, 0.5), (20, 25, 10))


@portrait('snowglobe', el=10, az=-16)
def snowglobe():
    lathe([(0, 0, 's'), (0.52, 0), (0.56, 0.04), (0.5, 0.2), (0.42, 0.3, 's'), (0, 0.3)], enamel('#e0234c', rough=0.2))
    for r, z in ((0.56, 0.05), (0.44, 0.29)):
        ring(r, gold(), 0.035, (0, 0, z))
    snow = plain('#ffffff', rough=0.7)
    lathe([(0, 0.42), (0.3, 0.38), (0.44, 0.3, 's'), (0, 0.28)], snow)
    box(0.3, 0.26, 0.22, enamel('#ffb04a', rough=0.4), 0.01, 2, loc=(-0.13, 0, 0.5))
    for s in (-1, 1):
        box(0.25, 0.34, 0.045, snow, 0.02, 3, loc=(-0.13 + s * 0.085, 0, 0.68), rot=(0, s * 42, 0))
    box(0.09, 0.02, 0.13, glow('#fff0a0', 1.4), 0.005, 1, loc=(-0.13, -0.135, 0.47))
    for z, r in ((0.44, 0.17), (0.57, 0.14), (0.7, 0.1)):
        lathe([(r, z), (r * 0.6, z + 0.08), (0.0, z + 0.2)], enamel('#1f9a55', rough=0.4), segs=24, loc=(0.2, -0.04, 0))
    ball(0.035, glow('#ffd84a', 2), (0.2, -0.04, 0.92))

    def flake(a, b, c):
        t, r = a * 2 * math.pi, 0.5 * b**0.4
        h = 0.45 + c * 0.75
        if r * r + (h - 0.74) ** 2 < 0.24:
            ball(0.02, glow('#ffffff', 1), (r * math.cos(t), r * math.sin(t) - 0.05, h), seg=10)

    scatter(60, flake)
    ball(0.56, glass('#dff0ff', 0.05, 0.62), (0, 0, 0.74), seg=64)
    clay(spine([(-0.33, -0.36, 0.9), (-0.24, -0.36, 1.04), (-0.1, -0.36, 1.1)], 0.022), glow('#ffffff', 0.9), 0.01, 1)
