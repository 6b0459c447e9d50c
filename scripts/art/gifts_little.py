"""Gifts of the first tier: small joys, out of clay and enamel."""

from gifts_kit import *


def stem(points, r=0.03, c='#3fae4c'):
    return tube(points, enamel(c, rough=0.4), r)


@portrait('tea', el=22, az=-18)
def tea():
    # The narrow-waisted glass, on its saucer with two lumps of sugar.
    white = plain('#fffaf2', rough=0.15, coat=1)
    lathe([(0, 0, 's'), (0.3, 0.0), (0.52, 0.06), (0.62, 0.1), (0.61, 0.125), (0.5, 0.09), (0.3, 0.04), (0, 0.035)], white)
    ring(0.6, gold(), 0.018, (0, 0, 0.115))
    ring(0.36, enamel('#e2365c'), 0.02, (0, 0, 0.062))
    lathe(
        [(0, 0.07, 's'), (0.2, 0.07), (0.235, 0.14), (0.2, 0.34), (0.19, 0.42), (0.235, 0.62), (0.255, 0.7, 's'), (0, 0.7)],
        fade('#5a0e00', '#b02c00', '#f06a0a', low=0.05, high=0.72, rough=0.3, emit=0.12),
    )
    lathe(
        [(0.21, 0.05), (0.262, 0.13), (0.222, 0.34), (0.212, 0.42), (0.262, 0.64), (0.29, 0.84), (0.275, 0.85), (0.245, 0.64)],
        glass('#ffe6c8', 0.03, 0.42),
    )
    ring(0.283, gold(), 0.014, (0, 0, 0.845))
    for x, y, a in ((0.43, -0.16, 20), (0.34, -0.35, -28)):
        box(0.15, 0.15, 0.13, plain('#ffe7c4', rough=0.7), 0.02, 3, loc=(x, y, 0.165), rot=(0, 0, a))


@portrait('rose', el=14, az=-12)
def rose():
    bloom((0, -0.05, 0.72), '#c90a32', '#ff4a6c', 0.5, (42, -12, 0))
    stem([(0.16, 0.12, -0.62), (0.12, 0.1, -0.2), (0.02, 0.04, 0.3), (0, 0.02, 0.66)], 0.042)
    green = enamel('#37a845', rough=0.35)
    petal(green, 0.56, 0.4, 0.1, 0.2, loc=(0.09, 0.06, -0.06), rot=(-50, -30, -8), point=0.9)
    petal(green, 0.52, 0.38, 0.1, 0.2, loc=(0.1, 0.06, -0.24), rot=(50, -26, 188), point=0.9)


def bloom(loc, deep, light, r=0.4, rot=(0, 0, 0), green=True):
    """A rose that opens upwards."""
    e = empty(loc, rot, r / 0.42)
    m = fade(deep, light, low=-0.05, high=0.5, rough=0.42, coat=0.25)
    ball(0.16, m, (0, 0, 0.2), scale=(1, 1, 1.35), parent=e)
    for n, length, width, tilt, start, z in ((3, 0.4, 0.46, 84, 0, 0.03), (4, 0.44, 0.52, 74, 40, 0.01), (5, 0.46, 0.56, 58, 10, 0), (6, 0.5, 0.56, 36, 33, 0)):
        for x, y, _, a in around(n, 0.05, 0, start):
            petal(m, length, width, 0.05, 0.42, 0.028, 0.36, loc=(x, y, z), rot=(0, -tilt, a), parent=e)
    if green:
        leafm = enamel('#37a845', rough=0.4)
        for x, y, _, a in around(5, 0.04):
            petal(leafm, 0.32, 0.14, -0.1, 0.2, loc=(x, y, -0.02), rot=(0, -12, a), parent=e, point=0.9)
    return e


@portrait('bear-mini', el=8, az=-14)
def bear_mini():
    teddy('#c98a52', '#f4d3a4')


def teddy(fur, muzzle, bow=None):
    """Sits, and has its arms free for whatever it is given."""
    m, light = plush(fur), plush(muzzle)
    arms = [(0.28, -0.04, 0.55), (0.43, -0.16, 0.42), (0.38, -0.3, 0.34)]
    legs = [(0.18, -0.1, 0.14), (0.27, -0.42, 0.13)]
    body = [((0, 0, 0.36), (0.34, 0.28, 0.36)), ((0, -0.02, 0.92), (0.37, 0.32, 0.33))]
    for s in (-1, 1):
        body += [((s * 0.29, 0.02, 1.19), (0.125, 0.07, 0.125))]
        body += spine([(s * x, y, z) for x, y, z in arms], 0.112) + spine([(s * x, y, z) for x, y, z in legs], 0.148)
    clay(body, m)
    ball(0.17, light, (0, -0.27, 0.84), scale=(1, 0.72, 0.78))
    ball(0.23, light, (0, -0.17, 0.38), scale=(0.95, 0.55, 1.05))
    for s in (-1, 1):
        ball(0.075, light, (s * 0.29, -0.035, 1.19), scale=(1, 0.6, 1))
        ball(0.09, light, (s * 0.275, -0.545, 0.14), scale=(1, 0.35, 1))
        eye((s * 0.145, -0.305, 0.97), 0.046)
        ball(0.055, plush('#ff9f9f'), (s * 0.25, -0.255, 0.86), scale=(1, 0.3, 0.75))
    ball(0.055, plain('#3a2330', rough=0.2, coat=1), (0, -0.4, 0.89), scale=(1.25, 0.7, 0.85))
    tube([(-0.06, -0.385, 0.8), (0, -0.4, 0.775), (0.06, -0.385, 0.8)], plain('#5a3636', rough=0.6), 0.012)
    if bow:
        b = enamel(bow, rough=0.35)
        for s in (-1, 1):
            ball(0.13, b, (s * 0.14, -0.3, 0.62), scale=(1.15, 0.6, 0.85))
        ball(0.06, b, (0, -0.35, 0.62))


@portrait('lolli', el=6, az=-24)
def lolli():
    cyl(0.46, 0.17, enamel('#fff4f6', rough=0.18), 0.08, (0, 0, 1.0), (90, 0, 0))
    for k, c in ((0, '#ff3f74'), (180, '#8a5cff')):
        for y in (-0.082, 0.082):
            swirl = [(0.006 * i * math.cos((k + i * 11) * D) * 1.02, y, 1 + 0.006 * i * math.sin((k + i * 11) * D)) for i in range(4, 72, 2)]
            tube(swirl, enamel(c, rough=0.18), 0.036)
    rod((0, 0, 0.56), (0, 0, -0.3), enamel('#fffdf6'), 0.04)
    bow((0, -0.04, 0.46), '#ffb62e', 0.9)


def bow(loc, c, size=1.0, rot=(0, 0, 0)):
    e = empty(loc, rot, size)
    m = enamel(c, rough=0.3)
    for s in (-1, 1):
        clay([((s * 0.17, 0, 0.03), (0.14, 0.06, 0.1), (0, s * 14, 0)), ((s * 0.06, 0, 0), (0.08, 0.05, 0.05))], m, 0.014, 4, parent=e)
        tube([(s * 0.02, 0, -0.02), (s * 0.09, -0.02, -0.12), (s * 0.16, 0, -0.24)], m, 0.032, parent=e)
    ball(0.06, m, parent=e, scale=(1, 0.9, 1))
    return e


@portrait('balloon', el=4, az=-14)
def balloon():
    balloon_of('#f5234c', '#ff5c7d', (0, 0, 1), 1, [(0, 0, -0.52), (0.07, 0, -0.75), (-0.05, 0, -0.95), (0.05, 0, -1.15)])


def balloon_of(deep, light, loc, size=1.0, string=None, rot=(0, 0, 0)):
    e = empty(loc, rot, size)
    m = fade(deep, light, low=-0.45, high=0.5, rough=0.12, coat=1)
    lathe([(0, 0.52), (0.2, 0.49), (0.4, 0.3), (0.43, 0.05), (0.32, -0.25), (0.12, -0.47), (0.03, -0.53), (0.07, -0.59, 's'), (0, -0.57)], m, parent=e)
    ball(0.07, glow('#ffffff', 0.9), (-0.2, -0.31, 0.25), scale=(0.8, 0.25, 1.25), parent=e)
    if string:
        tube(string, plain('#f6f2ff', rough=0.5), 0.014, parent=e)
    return e


@portrait('donut', el=50, az=-10)
def donut():
    def torus(r, t, mat, z, f=lambda a: 0, flat=1.0):
        v, n, k = [], 72, 24
        for i in range(n):
            a = 2 * math.pi * i / n
            for j in range(k):
                b = 2 * math.pi * j / k
                w = t * (1 + f(a) * max(0, math.cos(b)))
                v.append(((r + w * math.cos(b)) * math.cos(a), (r + w * math.cos(b)) * math.sin(a), z + w * math.sin(b) * flat))
        faces = [(i * k + j, (i + 1) % n * k + j, (i + 1) % n * k + (j + 1) % k, i * k + (j + 1) % k) for i in range(n) for j in range(k)]
        return mesh(v, faces, mat, smooth=True)

    torus(0.5, 0.26, cloudy('#d58a3f', '#eeb267', scale=5, rough=0.6, coat=0.1), 0)
    torus(0.5, 0.262, enamel('#ff78a8', rough=0.14), 0.045, lambda a: 0.045 * math.sin(7 * a) + 0.03 * math.sin(3 * a + 1), 0.95)
    colours = ['#ffffff', '#ffd23f', '#5ad1ff', '#8a5cff', '#4fe08f']

    def sprinkle(a, b, c):
        t, r = a * 2 * math.pi, 0.5 + (b - 0.5) * 0.3
        z = 0.055 + math.sqrt(max(0.0, 0.25**2 - (r - 0.5) ** 2))
        x, y, turn = r * math.cos(t), r * math.sin(t), c * math.pi
        d = 0.045
        rod((x - d * math.cos(turn), y - d * math.sin(turn), z), (x + d * math.cos(turn), y + d * math.sin(turn), z), enamel(colours[int(c * 5)]), 0.018)

    scatter(46, sprinkle, 4)


@portrait('icecream', el=8, az=-14)
def icecream():
    cone = cloudy('#d98f3e', '#f0b468', scale=2, rough=0.55, coat=0.2)
    lathe([(0, -0.82, 's'), (0.03, -0.82), (0.36, 0.02, 's'), (0.39, 0.03), (0.39, 0.1), (0.33, 0.12, 's'), (0, 0.1)], cone)
    dark = plain('#b36c25', rough=0.6)
    for s in (-1, 1):
        for i in range(8):
            line = []
            for j in range(9):
                h = j / 8
                a = (i * 45 + s * h * 70) * D
                line.append(((0.035 + 0.33 * h) * math.cos(a), (0.035 + 0.33 * h) * math.sin(a), -0.8 + 0.82 * h))
            tube(line, dark, 0.011)
    for c, x, y, z, r in (('#ff6f96', -0.17, -0.06, 0.27, 0.3), ('#8ddf8a', 0.19, 0.0, 0.29, 0.29), ('#ffd04a', 0.0, 0.02, 0.6, 0.31)):
        skirt = [((x + r * 0.82 * math.cos(i * 0.7), y + r * 0.82 * math.sin(i * 0.7), z - r * 0.5), r * 0.26) for i in range(9)]
        clay([((x, y, z), r), *skirt], cloudy(c, c, scale=7, rough=0.5, coat=0.3, bump=0.5), 0.024, 3)
    ball(0.085, enamel('#e0143c', rough=0.1), (0.02, -0.04, 0.96))
    tube([(0.02, -0.04, 1.02), (0.06, -0.03, 1.12), (0.15, -0.02, 1.19)], plain('#4a8a2a'), 0.014)


@portrait('sunflower', el=4, az=-16)
def sunflower():
    e = empty((0, 0, 0.9), (76, 0, 0))
    yellow = fade('#ff9a0a', '#ffd21f', '#ffe45c', axis='X', low=0, high=0.5, rough=0.45)
    for n, length, z, tilt in ((15, 0.52, 0.0, 6), (15, 0.46, 0.04, 18)):
        for x, y, _, a in around(n, 0.24, 0, tilt):
            petal(yellow, length, 0.2, 0.04, 0.25, loc=(x, y, z), rot=(0, -tilt, a), parent=e, point=0.75)
    lathe([(0, 0.13), (0.2, 0.12), (0.3, 0.05), (0.3, -0.03, 's'), (0, -0.05)], speckled('#5a2a10', '#9a5a24', 26, 0.3, 0.8, 0), parent=e)
    ring(0.27, speckled('#3d1a0a', '#7a3d14', 40, 0.3, 0.8, 0), 0.05, (0, 0, 0.06), parent=e)
    stem([(0.0, 0.1, 0.9), (0.02, 0.12, 0.3), (-0.03, 0.1, -0.25)], 0.045)
    green = enamel('#3aa548', rough=0.4)
    petal(green, 0.52, 0.42, 0.08, 0.2, loc=(0.02, 0.1, 0.04), rot=(-40, -28, -10), point=0.7)
    petal(green, 0.5, 0.4, 0.08, 0.2, loc=(0.0, 0.1, -0.08), rot=(40, -24, 190), point=0.7)


@portrait('letter', el=10, az=-22)
def letter():
    e = empty((0, 0, 0.5), (0, -7, 0))
    up([rounded(1.25, 0.86, 0.07)], enamel('#fff3e2', rough=0.5), 0.03, 0.02, corners=True, parent=e)
    fold = enamel('#ffdfc4', rough=0.5)
    up([(-0.6, 0.4, 1), (0.6, 0.4, 1), (0.08, -0.06), (0, -0.1), (-0.08, -0.06)], fold, 0.006, 0.018, (0, -0.062, 0), parent=e)
    for s in (-1, 1):
        tube([(s * 0.58, -0.056, -0.39), (s * 0.14, -0.056, -0.02)], plain('#f0c6a4', rough=0.6), 0.01, parent=e, smooth=False)
    heart('#f0234e', (0, -0.1, -0.04), (90, 0, 0), 0.46, e, 0.05, 0.07)


@portrait('chocolate', el=16, az=-26)
def chocolate():
    e = empty((0, 0, 0.5), (-8, 12, 0))
    brown = enamel('#6b3417', rough=0.22)
    box(0.78, 0.1, 1.2, brown, 0.03, 3, loc=(0, 0, 0.1), parent=e)
    for i in range(3):
        for j in range(4):
            box(0.23, 0.1, 0.26, brown, 0.035, 4, loc=((i - 1) * 0.25, -0.05, 0.56 - j * 0.29), parent=e)
    foil = plain('#ffd05a', rough=0.28, metal=1)
    cloth(lambda u, v: (0.46 * math.cos(u * 2 * math.pi), 0.15 * math.sin(u * 2 * math.pi), -0.08 + 0.16 * v + 0.035 * math.sin(u * 44) * v), foil, 60, 4, 0.012, parent=e)
    box(0.87, 0.28, 0.62, enamel('#7a3df0', rough=0.3), 0.05, 4, loc=(0, 0, -0.34), parent=e)
    heart('#ffd05a', (0, -0.16, -0.33), (90, 0, 0), 0.3, e, 0.02, 0.03)


@portrait('coffee', el=38, az=-18)
def coffee():
    white = plain('#fffaf4', rough=0.14, coat=1)
    lathe([(0, 0, 's'), (0.34, 0.0), (0.6, 0.07), (0.74, 0.13), (0.73, 0.155), (0.58, 0.11), (0.34, 0.05), (0, 0.045)], white)
    lathe([(0, 0.05, 's'), (0.22, 0.05), (0.26, 0.08), (0.42, 0.3), (0.47, 0.58), (0.455, 0.6), (0.43, 0.58), (0.38, 0.3), (0, 0.2)], enamel('#ff5f6d', rough=0.16))
    cyl(0.432, 0.05, plain('#9a5a2c', rough=0.25, coat=0.6), 0.005, (0, 0, 0.51))
    heart('#fff1da', (0, -0.02, 0.532), (0, 0, -18), 0.62, None, 0.002, 0.016)
    tube([(0.44, 0, 0.5), (0.66, 0, 0.5), (0.68, 0, 0.3), (0.4, 0, 0.22)], enamel('#ff5f6d', rough=0.16), 0.045)


@portrait('tulip', el=8, az=-12)
def tulip():
    pink = fade('#ff9a5a', '#ff4f86', '#ff7fae', low=0.55, high=1.4, rough=0.3, coat=0.5)

    def leaf(turn, out, tall):
        def f(u, v):
            a = (turn + (u - 0.5) * 150 * math.sin(math.pi * min(0.25 + v * 0.75, 1)) ** 0.7) * D
            r = out * (0.12 + 0.32 * math.sin(math.pi * (0.08 + v * 0.62)))
            return (r * math.cos(a), r * math.sin(a), 0.55 + tall * v - 0.06 * (2 * u - 1) ** 2 * v)

        cloth(f, pink, 14, 14, 0.03)

    for a in (30, 150, 270):
        leaf(a, 1.0, 0.78)
        leaf(a + 60, 1.12, 0.72)
    stem([(0, 0, 0.6), (0.03, 0, 0.1), (0, 0, -0.5)], 0.045)
    green = fade('#2f8f3c', '#63cc5c', axis='X', low=0, high=1, rough=0.4)
    petal(green, 1.0, 0.3, -0.2, 0.3, 0.03, 0.6, loc=(0.02, -0.03, -0.48), rot=(0, -68, -14))
    petal(green, 0.86, 0.3, -0.2, 0.3, 0.03, 0.6, loc=(-0.02, -0.03, -0.48), rot=(0, -66, 194))


@portrait('pashmak', el=10, az=-14)
def pashmak():
    lathe([(0, -0.75, 's'), (0.02, -0.75), (0.2, 0.05), (0, 0.05)], fade('#8a5cff', '#ff6f9c', low=-0.75, high=0.05, rough=0.4))
    floss = cloudy('#ffe1ec', '#fff7fb', '#ffc3da', scale=4, detail=8, rough=0.95, coat=0, bump=0.9, stretch=(1, 1, 4), twist=0.6)
    puffs = [((0, 0, 0.45), 0.44)]
    dice = random.Random(3)
    for i in range(26):
        a, h = i * 2.4, dice.uniform(-0.3, 0.42)
        r = 0.36 * math.sqrt(max(0.05, 1 - (h / 0.5) ** 2))
        puffs.append(((r * math.cos(a), r * math.sin(a), 0.45 + h), dice.uniform(0.13, 0.2)))
    clay(puffs, floss, 0.022, 3)
    silk = plain('#ffffff', rough=0.8)
    for k in range(9):
        z = 0.1 + k * 0.085
        r = 0.5 * math.sqrt(max(0.08, 1 - ((z - 0.45) / 0.5) ** 2))
        tube([(r * math.cos(a * 0.5 + k), r * math.sin(a * 0.5 + k), z + 0.03 * math.sin(a * 2 + k)) for a in range(9)], silk, 0.01)
    for x, y, z in ((-0.2, -0.42, 0.62), (0.2, -0.45, 0.5), (0.02, -0.36, 0.8), (0.1, -0.48, 0.28)):
        ball(0.045, enamel('#8ccf3c'), (x, y, z), scale=(1, 0.7, 1.4))


@portrait('pomegranate', el=14, az=-8)
def pomegranate():
    skin = cloudy('#c20f2e', '#e8273f', '#f0533a', scale=2, rough=0.28, coat=0.8)
    fruit(skin, (-0.2, 0.25, 0.5), 0.5, (8, -10, 0))
    e = empty((0.42, -0.35, 0.36), (78, 6, 18))
    lathe([(0, -0.34), (0.2, -0.3), (0.36, -0.12), (0.4, 0, 's'), (0.36, 0.015, 's'), (0, 0.0)], skin, parent=e)
    cyl(0.355, 0.03, plain('#ffe9c4', rough=0.6), 0.01, parent=e)
    seed = plain('#e0103c', rough=0.08, coat=1, emit='#d0082c', es=0.25)
    for n, r in ((1, 0), (6, 0.11), (12, 0.21), (16, 0.3)):
        for i, (x, y, _, a) in enumerate(around(n, r, 0, r * 90)):
            if n < 6 or (i * 5) % n % 6:
                ball(0.052, seed, (x, y, 0.02), scale=(1.15, 0.85, 0.8), parent=e, seg=16).rotation_euler.z = a * D


def fruit(skin, loc, r, rot):
    e = empty(loc, rot, r / 0.5)
    clay([((0, 0, 0), (0.5, 0.5, 0.46)), ((0, 0, 0.4), 0.14)], skin, 0.025, parent=e)
    for x, y, _, a in around(6, 0.1, 0.46):
        petal(skin, 0.24, 0.14, 0.08, 0.2, 0.03, 0.9, loc=(x, y, 0.46), rot=(0, -62, a), parent=e)


@portrait('watermelon', el=8, az=-20)
def watermelon():
    def wedge(r, mat, depth, bevel=0.03):
        p = [(r * math.cos(a * D), r * math.sin(a * D)) for a in range(180, 361, 9)]
        return up([p], mat, depth, bevel, (0, 0, 0.5), (0, 14, 0), corners=True)

    wedge(0.8, enamel('#1f8f3c', rough=0.2), 0.15)
    wedge(0.74, enamel('#e9ffd6', rough=0.4), 0.16)
    wedge(0.67, fade('#ff3550', '#ff5c66', low=-0.7, high=0, axis='Y', rough=0.35), 0.175)
    e = empty((0, 0, 0.5), (0, 14, 0))
    for x, z in ((-0.42, -0.14), (-0.2, -0.2), (0.03, -0.13), (0.24, -0.22), (0.44, -0.13), (-0.28, -0.42), (-0.04, -0.42), (0.2, -0.46), (0, -0.6)):
        ball(0.035, plain('#2a1420', rough=0.2, coat=1), (x, -0.205, z), scale=(0.75, 0.5, 1.25), parent=e, seg=16)


@portrait('duck', el=10, az=-32)
def duck():
    yellow = plain('#ffc91f', rough=0.22, coat=0.9)
    clay(
        [
            ((0, 0.08, 0.34), (0.42, 0.55, 0.34)),
            *spine([(0, 0.5, 0.42), (0, 0.72, 0.62)], [0.2, 0.07]),
            ((0, -0.3, 0.86), (0.33, 0.33, 0.32)),
            ((0, -0.2, 0.6), 0.24),
        ],
        yellow,
    )
    for s in (-1, 1):
        clay([((s * 0.41, 0.12, 0.42), (0.07, 0.28, 0.16), (-14, 0, 0)), ((s * 0.43, 0.36, 0.5), (0.05, 0.1, 0.07))], yellow, 0.02, 4)
        eye((s * 0.17, -0.56, 0.95), 0.055, look=(-0.35, -0.8, 0.4))
    beak = plain('#ff6a13', rough=0.2, coat=0.8)
    clay([((0, -0.66, 0.82), (0.15, 0.15, 0.05)), ((0, -0.63, 0.76), (0.12, 0.11, 0.04))], beak, 0.014, 3)


@portrait('clover', el=24, az=-10)
def clover():
    e = empty((0, 0, 0.75), (58, 0, 14))
    for x, y, _, a in around(4, 0.34, 0, 45):
        m = fade('#1f9a45', '#4fd465', low=-0.4, high=0.4, axis='Y', rough=0.25, coat=0.8)
        h = empty((x, y, 0), (0, 0, a - 90), 0.74)
        h.parent = e
        shape = [(0, -0.42, 1), (-0.4, -0.02), (-0.44, 0.26), (-0.22, 0.42), (0, 0.26, 1), (0.22, 0.42), (0.44, 0.26), (0.4, -0.02)]
        curve([shape], m, extrude=0.02, bevel=0.07, parent=h)
        tube([(0, -0.38, 0.085), (0, 0.18, 0.095)], plain('#c9ffc4', rough=0.5), 0.016, parent=h)
    tube([(0, 0, 0), (0.06, -0.3, -0.12), (0.1, -0.62, -0.1), (0.22, -0.86, -0.05)], enamel('#2fa84a'), 0.045, parent=e)


@portrait('paperplane', el=34, az=-24)
def paperplane():
    e = empty((0, 0, 0.5), (14, -24, 52))
    v = [(0, -0.9, 0), (-0.74, 0.5, 0.16), (-0.1, 0.5, 0.05), (0, 0.5, -0.4), (0.1, 0.5, 0.05), (0.74, 0.5, 0.16)]
    paper, shade = plain('#62b0ff', rough=0.4), plain('#2f6fe8', rough=0.4)
    for faces, m in (([(0, 2, 1), (0, 5, 4)], paper), ([(0, 3, 2), (0, 4, 3)], shade)):
        t = mesh(v, faces, m, parent=e).modifiers.new('t', 'SOLIDIFY')
        t.thickness = 0.03
    for i in range(3):
        ball(0.05 - i * 0.01, enamel('#7a5cff'), (0.03 * i * i, 0.66 + i * 0.17, -0.12 - 0.03 * i), parent=e)


@portrait('candle', el=16, az=-16)
def candle():
    lathe([(0, 0, 's'), (0.42, 0), (0.5, 0.05), (0.52, 0.12), (0.48, 0.1), (0.3, 0.05), (0, 0.05)], brass('#f0b24a', 0.25))
    ring(0.1, brass('#f0b24a', 0.25), 0.03, (0.58, 0, 0.14), (90, 0, 0))
    wax = fade('#ff9db8', '#ffd9e2', low=0, high=0.9, rough=0.35, emit=0.15)
    drips = [((0.2 * math.cos(a), 0.2 * math.sin(a), 0.84 - d / 2), (0.05, 0.05, d / 2 + 0.05)) for a, d in ((-1.2, 0.3), (-2, 0.16), (-0.3, 0.22), (2, 0.3), (-2.8, 0.36))]
    clay([*spine([(0, 0, 0.12), (0, 0, 0.82)], 0.2), *drips], wax, 0.02, 3)
    rod((0, 0, 0.95), (0, 0, 1.1), plain('#3a2020'), 0.016)
    flame((0, 0, 1.2), 0.13)


@portrait('cookie', el=58, az=-12)
def cookie():
    dough = cloudy('#c9823a', '#e8ab5c', scale=6, rough=0.7, coat=0, bump=0.6)
    edge = []
    for i in range(120):
        way = Vector((math.cos(i * 3 * D), math.sin(i * 3 * D)))
        far = 0.62 * (1 + 0.012 * math.sin(i * 1.7))
        for x, y, r in ((0.46, 0.4, 0.2), (0.22, 0.6, 0.16), (0.62, 0.14, 0.15)):
            # Where the way out meets a bite, the cookie ends.
            along = way.dot(Vector((x, y)))
            deep = along**2 - x * x - y * y + r * r
            if deep > 0 and along > 0:
                far = min(far, along - math.sqrt(deep))
        edge.append(tuple(way * far))
    curve([edge], dough, extrude=0.05, bevel=0.09, smoothpts=False)
    chip = enamel('#4a2210', rough=0.2)
    for x, y in ((-0.3, 0.25), (0.0, 0.34), (-0.02, 0), (-0.42, -0.1), (0.3, 0.06), (0.24, -0.34), (-0.16, -0.4), (0.5, -0.18)):
        clay([((x, y, 0.14), (0.09, 0.08, 0.06))], chip, 0.014, 2)
