"""Gifts of the third tier: treasures of a room, a garden, a journey."""

from gifts_kit import *
from gifts_little import bloom

GREEN = ('#1f8f45', '#6ee06a')


@portrait('guitar', el=10, az=-16, tilt=34)
def guitar():
    body = [(0, 0.5), (0.24, 0.46), (0.34, 0.28), (0.25, 0.06), (0.36, -0.14), (0.45, -0.4), (0.32, -0.66), (0, -0.74)]
    body += [(-x, y) for x, y in body[-2:0:-1]]
    up(body, wood('#a8531f', '#6a2c0e', scale=1.1, axis='Z'), 0.09, 0.04)
    up([[(x * 0.93, y * 0.94 - 0.01) for x, y in body]], wood('#ffbf5c', '#e8933a', scale=1.2, axis='Y', grain=0.2), 0.01, 0.008, (0, -0.135, 0))
    cyl(0.135, 0.02, plain('#2a120c', rough=0.8), 0.004, (0, -0.15, -0.04), (90, 0, 0))
    ring(0.145, gold(), 0.016, (0, -0.155, -0.04), (90, 0, 0))
    dark = wood('#5a2f1c', '#34180f', scale=1, axis='Z')
    box(0.13, 0.07, 1.0, dark, 0.02, 3, loc=(0, -0.14, 0.72))
    up([(-0.09, 1.2, 1), (0.09, 1.2, 1), (0.13, 1.56), (0, 1.6), (-0.13, 1.56)], dark, 0.02, 0.02, (0, -0.12, 0))
    box(0.32, 0.05, 0.07, dark, 0.02, 3, loc=(0, -0.16, -0.4))
    for i in range(4):
        box(0.135, 0.012, 0.014, gold(), 0.004, 1, loc=(0, -0.18, 0.4 + i * 0.2))
        for s in (-1, 1):
            ball(0.035, gold(), (s * 0.15, -0.12, 1.28 + (i % 3) * 0.11), seg=12)
    for i in range(4):
        rod(((i - 1.5) * 0.03, -0.2, -0.38), ((i - 1.5) * 0.026, -0.2, 1.22), silver(), 0.006)


def cat(fur, light, stripes=None, eyes='#2fae6a'):
    """A kitten that sits and looks at who comes."""
    coat, white = plush(fur), plush(light)
    body = [((0, 0.08, 0.36), (0.3, 0.3, 0.36)), ((0, -0.04, 0.96), (0.37, 0.31, 0.3)), ((0, -0.02, 0.62), 0.2)]
    for s in (-1, 1):
        body += spine([(s * 0.2, 0, 1.14), (s * 0.27, 0.0, 1.34)], [0.13, 0.035], 0.4)
        body += spine([(s * 0.13, -0.14, 0.5), (s * 0.14, -0.26, 0.08)], [0.11, 0.09])
        body += [((s * 0.23, 0.04, 0.15), (0.16, 0.24, 0.16))]
    body += spine([(0.2, 0.3, 0.12), (0.48, 0.2, 0.12), (0.6, 0.0, 0.26), (0.52, -0.06, 0.46)], [0.08, 0.08, 0.075, 0.065])
    clay(body, coat, 0.02, 6)
    for s in (-1, 1):
        clay([((s * 0.235, -0.06, 1.21), (0.05, 0.03, 0.09), (0, s * 16, 0))], plush('#ff9fb0'), 0.012, 2)
        ball(0.1, white, (s * 0.14, -0.3, 0.06), scale=(1, 1.15, 0.7))
        ball(0.095, plain('#ffffff', rough=0.2), (s * 0.155, -0.275, 0.99), scale=(0.9, 0.5, 1.05))
        ball(0.085, plain(eyes, rough=0.1, coat=1), (s * 0.152, -0.295, 0.99), scale=(0.9, 0.5, 1.05))
        eye((s * 0.148, -0.315, 0.99), 0.055)
        for z in (0.82, 0.87):
            rod((s * 0.16, -0.31, z), (s * 0.44, -0.3, z + (z - 0.84) * 2), plain('#fff6ee'), 0.008)
    clay([((s * 0.055, -0.325, 0.84), (0.085, 0.06, 0.065)) for s in (-1, 1)] + [((0, -0.12, 0.45), (0.16, 0.14, 0.2))], white, 0.016, 3)
    ball(0.035, plain('#ff6f8e', rough=0.3), (0, -0.4, 0.885), scale=(1.2, 0.7, 0.8))
    for x, z, a in ((0, 1.235, 0), (-0.09, 1.22, 14), (0.09, 1.22, -14)) if stripes else ():
        clay([((x, -0.14, z - 0.01), (0.022, 0.1, 0.03), (-30, 0, a))], plush(stripes), 0.01, 1)


@portrait('kitten', el=8, az=-18)
def kitten():
    cat('#f59a3f', '#fff4e4', '#c9651a')
    ring(0.225, enamel('#3f7bff', rough=0.3), 0.035, (0, -0.03, 0.665), (8, 0, 0))
    ball(0.055, gold(), (0, -0.27, 0.6))


@portrait('vespa', el=12, az=-30)
def vespa():
    mint = enamel('#2fcfb4', rough=0.16)
    cream = enamel('#fff6e6', rough=0.25)
    for x in (-0.62, 0.66):
        wheel(0.27, (x, 0, 0.27), rim=silver(), w=0.15)
    clay([((0.56, 0, 0.46), (0.36, 0.2, 0.22)), ((0.3, 0, 0.44), (0.2, 0.17, 0.16)), ((0.84, 0, 0.4), (0.12, 0.14, 0.12))], mint, 0.024)
    up([(-0.42, 0.2), (0.3, 0.2), (0.3, 0.28), (-0.34, 0.28)], mint, 0.13, 0.03, corners=True)
    clay(spine([(-0.36, 0, 0.24), (-0.42, 0, 0.55), (-0.52, 0, 0.9)], [0.09, 0.09, 0.07]) + [((-0.43, 0, 0.58), (0.05, 0.22, 0.3), (0, -14, 0))], mint, 0.022)
    clay([((-0.62, 0, 0.49), (0.21, 0.11, 0.1), (0, 6, 0))], mint, 0.02)
    clay([((-0.58, 0, 1.02), (0.11, 0.13, 0.1))], mint, 0.02)
    rod((-0.52, -0.3, 1.04), (-0.52, 0.3, 1.04), silver(), 0.026)
    for s in (-1, 1):
        clay(spine([(-0.52, s * 0.24, 1.04), (-0.5, s * 0.36, 1.04)], 0.045), plain('#3a2a3a', rough=0.5), 0.016)
        rod((-0.52, s * 0.18, 1.04), (-0.48, s * 0.28, 1.3), silver(), 0.014)
        cyl(0.08, 0.03, silver(), 0.012, (-0.48, s * 0.28, 1.34), (0, 90, 0))
    ball(0.085, glow('#fff3c0', 1.3), (-0.685, 0, 1.02), scale=(0.5, 1, 1))
    clay([((0.42, 0, 0.68), (0.34, 0.15, 0.07)), ((0.7, 0, 0.7), (0.12, 0.15, 0.08))], enamel('#b5532a', rough=0.4), 0.022)
    for x in (0.36, 0.48, 0.6):
        clay([((x, -0.205, 0.5), (0.035, 0.016, 0.09), (0, 14, 0))], cream, 0.01, 2)


@portrait('sharbat', el=14, az=-16)
def sharbat():
    lathe([(0, 0.06, 's'), (0.27, 0.06), (0.31, 0.2), (0.365, 1.0, 's'), (0, 1.0)], fade('#ff2a4f', '#ff7a1a', '#ffc42a', low=0.05, high=1, rough=0.25, emit=0.2))
    lathe([(0, 0, 's'), (0.28, 0), (0.31, 0.06), (0.39, 1.16), (0.37, 1.17)], glass('#fff1e0', 0.03, 0.6))
    ring(0.385, gold(), 0.018, (0, 0, 1.165))
    for x, y, a, t in ((-0.15, -0.08, 20, 18), (0.12, -0.16, 50, -14), (0.06, 0.14, 10, 8)):
        box(0.21, 0.21, 0.21, glass('#e4f6ff', 0.4, 0.95), 0.04, 4, loc=(x, y, 1.0), rot=(t, t, a))
    rod((-0.1, 0.05, 0.3), (-0.3, 0.12, 1.62), enamel('#fff'), 0.035)
    for i in range(5):
        z = 1.14 + i * 0.11
        cyl(0.037, 0.05, enamel('#ff3f74'), 0.004, (-0.1 - (z - 0.3) * 0.1515, 0.05 + (z - 0.3) * 0.053, z), (3, -8.6, 0))
    e = empty((0.37, -0.08, 1.16), (86, 0, -8))
    cyl(0.23, 0.05, enamel('#ffd21f', rough=0.3), 0.015, parent=e)
    cyl(0.19, 0.056, enamel('#fff7c8', rough=0.3), 0.01, parent=e)
    for i in range(8):
        a = (i * 45 + 22) * D
        clay([((0.105 * math.cos(a), 0.105 * math.sin(a), 0), (0.07, 0.035, 0.034), (0, 0, i * 45 + 22))], enamel('#ffc81a', rough=0.25), 0.012, 1, parent=e)
    for a, t in ((60, 50), (110, 40), (20, 30), (150, 62)):
        petal(fade(*GREEN, axis='X', low=0, high=0.3), 0.32, 0.2, -0.06, 0.2, loc=(0.08, 0.02, 1.08), rot=(0, -t, a + 180), point=0.7)


@portrait('hafez', el=20, az=-28)
def hafez():
    e = empty((0, 0, 0.62), (-10, 0, 0))
    cover = enamel('#0f7f96', rough=0.3)
    box(0.9, 0.24, 1.18, plain('#fff1d6', rough=0.7), 0.02, 2, loc=(0.02, 0, 0), parent=e)
    for y in (-0.14, 0.14):
        box(0.98, 0.05, 1.28, cover, 0.025, 3, loc=(0.02, y, 0), parent=e)
    clay(spine([(-0.47, 0, -0.6), (-0.47, 0, 0.6)], 0.155), cover, 0.024, parent=e)
    g = gold(0.25)
    for k, t in ((0.86, 0.016), (0.74, 0.01)):
        tube([(s * k / 2 + 0.05, -0.17, u * (k + 0.28) / 2) for s, u in ((-1, -1), (1, -1), (1, 1), (-1, 1))], g, t, cyclic=True, smooth=False, parent=e)
    up([star(0.24, 0.19, 8)], g, 0.006, 0.014, (0.05, -0.17, 0), corners=True, parent=e)
    up([star(0.17, 0.13, 8)], enamel('#e0234c'), 0.006, 0.012, (0.05, -0.19, 0), corners=True, parent=e)
    up([star(0.085, 0.05, 8)], g, 0.006, 0.014, (0.05, -0.205, 0), corners=True, parent=e)
    for u in (-1, 1):
        up([[(0, u * 0.42), (-0.05, u * 0.33), (0, u * 0.27), (0.05, u * 0.33)]], g, 0.004, 0.01, (0.05, -0.17, 0), parent=e)
        for s in (-1, 1):
            up([[(s * 0.33, u * 0.47), (s * 0.33, u * 0.3), (s * 0.24, u * 0.38), (s * 0.16, u * 0.47)]], g, 0.003, 0.008, (0.05, -0.17, 0), parent=e)
    tube([(0.3, -0.05, -0.56), (0.3, -0.2, -0.76), (0.36, -0.26, -0.9)], enamel('#e0234c'), 0.03, parent=e)


@portrait('samovar', el=12, az=-20)
def samovar():
    g = brass('#ffb53a', 0.2)
    for x, y, _, a in around(4, 0.3, 0, 45):
        ball(0.075, g, (x, y, 0.06))
    lathe(
        [(0, 0.08, 's'), (0.36, 0.08), (0.38, 0.14), (0.24, 0.2), (0.15, 0.28), (0.2, 0.36), (0.36, 0.48), (0.45, 0.72), (0.46, 0.94), (0.42, 1.02), (0.47, 1.06), (0.44, 1.11), (0.26, 1.16), (0.16, 1.2), (0.15, 1.28), (0.24, 1.31), (0.24, 1.34), (0, 1.34)],
        g,
    )
    for z, r in ((0.58, 0.418), (0.96, 0.46)):
        ring(r, enamel('#1fa8b8'), 0.025, (0, 0, z))
    for s in (-1, 1):
        tube([(s * 0.45, 0, 0.92), (s * 0.66, 0, 0.96), (s * 0.7, 0, 0.78), (s * 0.5, 0, 0.7)], g, 0.035)
        clay(spine([(s * 0.69, -0.0, 0.82), (s * 0.68, 0, 0.94)], 0.055), enamel('#4a2030'), 0.016)
    rod((0, -0.36, 0.5), (0, -0.62, 0.47), g, 0.045)
    rod((0, -0.59, 0.49), (0, -0.6, 0.36), g, 0.035)
    up([(-0.09, 0.6), (0, 0.64), (0.09, 0.6), (0.02, 0.5), (-0.02, 0.5)], g, 0.01, 0.016, (0, -0.56, 0))
    # The small pot on top keeps the strong tea warm.
    pot = enamel('#fff6ee', rough=0.14)
    lathe([(0, 1.34, 's'), (0.16, 1.34), (0.27, 1.46), (0.26, 1.58), (0.15, 1.68), (0.06, 1.7), (0.05, 1.76), (0, 1.78)], pot)
    tube([(0.22, 0, 1.46), (0.36, 0, 1.5), (0.42, 0, 1.64)], pot, 0.035)
    tube([(-0.2, 0, 1.6), (-0.4, 0, 1.6), (-0.38, 0, 1.44), (-0.24, 0, 1.42)], pot, 0.03)
    for x, y, _, a in around(7, 0.265, 0, 8):
        ball(0.035, enamel('#e0234c'), (x, y, 1.52), seg=12)


def rug(f, parent=None, nu=30):
    """A Persian rug laid over a shape: `f` takes a place on it, each way from -1 to 1, and a height above it."""
    red, navy, cream, g, sky = (plain(c, rough=0.85) for c in ('#c4162f', '#1c2a78', '#ffe9c2', '#f2a93a', '#2fa8c4'))

    def patch(w, h, mat, z, shape=None, cx=0.0, cy=0.0):
        def place(u, v):
            a, b = 2 * u - 1, 2 * v - 1
            if shape == 'round':
                # A square grid bent to a disc.
                a, b = a * math.sqrt(1 - b * b / 2), b * math.sqrt(1 - a * a / 2)
            elif shape == 'diamond':
                a, b = (a + b) / 2, (b - a) / 2
            return f(cx + a * w, cy + b * h, z)

        cloth(place, mat, nu if w > 0.5 else 10, nu if w > 0.5 else 10, 0, parent=parent)

    patch(1, 1, navy, 0.0)
    patch(0.95, 0.965, g, 0.006)
    patch(0.91, 0.94, navy, 0.011)
    patch(0.72, 0.81, cream, 0.016)
    patch(0.68, 0.785, red, 0.021)
    patch(0.52, 0.5, navy, 0.026, 'diamond')
    patch(0.44, 0.42, g, 0.031, 'diamond')
    patch(0.36, 0.31, cream, 0.036, 'round')
    patch(0.28, 0.24, sky, 0.041, 'round')
    patch(0.17, 0.15, red, 0.046, 'diamond')
    for s in (-1, 1):
        for t in (-1, 1):
            patch(0.17, 0.13, g, 0.026, 'diamond', s * 0.5, t * 0.64)
            patch(0.09, 0.07, sky, 0.032, 'diamond', s * 0.5, t * 0.64)
        for i in range(9):
            patch(0.045, 0.035, (cream, red)[i % 2], 0.016, 'diamond', s * 0.815, (i - 4) * 0.2)
        for i in range(5):
            patch(0.05, 0.035, (cream, red)[i % 2], 0.016, 'diamond', (i - 2) * 0.3, s * 0.875)
        for i in range(23):
            x = (i - 11) / 11.5
            a, b = f(x, s * 0.99, 0.0), f(x, s * 1.09, 0.0)
            rod(a, b, cream, 0.014, parent=parent)


@portrait('carpet', el=44, az=-26)
def carpet():
    # One end is still rolled up.
    def laid(x, y, z):
        r, start = 0.13, 0.56
        if y < start:
            return (x * 0.62, y, 0.02 * math.sin(x * 5 + y * 4) + z)
        a = (y - start) / r
        k = r - z
        return (x * 0.62, start + k * math.sin(a), r - k * math.cos(a))

    rug(laid, nu=44)


@portrait('lantern', el=12, az=-18)
def lantern():
    m = enamel('#e0343f', rough=0.25)
    lathe([(0, 0, 's'), (0.36, 0), (0.42, 0.05), (0.42, 0.16), (0.3, 0.26), (0.22, 0.3), (0, 0.3)], m)
    lathe([(0.2, 0.3), (0.31, 0.46), (0.33, 0.62), (0.24, 0.82), (0.2, 0.9)], glass('#ffe9b0', 0.12, 0.7))
    flame((0, 0, 0.52), 0.13)
    ball(0.2, plain('#ffd76a', emit='#ffb02e', es=0.8), (0, 0, 0.36), scale=(1, 1, 0.3))
    lathe([(0.2, 0.9), (0.3, 0.92), (0.26, 1.0), (0.16, 1.06), (0.15, 1.14), (0.24, 1.17), (0.14, 1.25), (0, 1.27)], m)
    for a in (0, 180):
        x = 0.4 * math.cos(a * D)
        tube([(x, 0, 0.14), (x * 1.12, 0, 0.6), (x * 0.95, 0, 0.98), (x * 0.5, 0, 1.05)], m, 0.035)
    for z in (0.46, 0.62, 0.78):
        ring({0.46: 0.315, 0.62: 0.335, 0.78: 0.27}[z], gold(), 0.012, (0, 0, z))
    tube([(-0.42, 0, 0.98), (-0.44, 0, 1.3), (0, 0, 1.62), (0.44, 0, 1.3), (0.42, 0, 0.98)], silver(), 0.022)
    cyl(0.07, 0.05, gold(), 0.015, (0.3, -0.28, 0.12), (70, 0, 46))


@portrait('saffron', el=26, az=-12)
def saffron():
    violet = fade('#5a2ad8', '#9a6aff', '#d9c4ff', axis='X', low=0, high=0.7, rough=0.35)
    for n, tilt, start, size in ((3, 34, 30, 0.78), (3, 50, 90, 0.74)):
        for x, y, _, a in around(n, 0.06, 0, start):
            petal(violet, size, 0.46, 0.12, 0.24, 0.025, 0.55, loc=(x, y, 0.1), rot=(0, -tilt, a))
    thread = enamel('#f0230a', rough=0.3)
    for a, b in ((200, 0.32), (290, 0.36), (70, 0.3), (340, 0.4)):
        c, s = math.cos(a * D), math.sin(a * D)
        clay(spine([(0, 0, 0.16), (0.1 * c, 0.1 * s, 0.46), (b * c, b * s, 0.72)], [0.026, 0.032, 0.052]), thread, 0.013, 2)
    for a in (20, 140, 250):
        clay(spine([(0, 0, 0.16), (0.09 * math.cos(a * D), 0.09 * math.sin(a * D), 0.52)], [0.03, 0.04]), enamel('#ffc21f'), 0.014, 2)
    tube([(0, 0, 0.14), (0.02, 0.02, -0.3), (-0.02, 0, -0.6)], enamel('#e9dcff'), 0.055)
    for a, t in ((200, 62), (-20, 58), (250, 74)):
        petal(fade(*GREEN, axis='X', low=0, high=0.9), 0.85, 0.09, -0.24, 0.1, loc=(0, 0, -0.56), rot=(0, -t, a), point=0.4)


@portrait('drone', el=40, az=-30)
def drone():
    white, dark = enamel('#fffdfb', rough=0.2), enamel('#3a2f6a', rough=0.3)
    clay([((0, 0, 0.3), (0.3, 0.4, 0.13)), ((0, -0.2, 0.3), (0.2, 0.2, 0.1))], white, 0.022)
    clay([((0, 0.02, 0.41), (0.16, 0.24, 0.05))], enamel('#ff4f74', rough=0.2), 0.016)
    for sx in (-1, 1):
        for sy in (-1, 1):
            x, y = sx * 0.62, sy * 0.52
            clay(spine([(sx * 0.16, sy * 0.16, 0.31), (x, y, 0.35)], [0.075, 0.06]), white, 0.02)
            cyl(0.08, 0.13, dark, 0.02, (x, y, 0.4))
            ring(0.3, enamel('#7a4df0', rough=0.2), 0.032, (x, y, 0.46))
            for a in (20 + sx * sy * 30, 200 + sx * sy * 30):
                clay([((x + 0.14 * math.cos(a * D), y + 0.14 * math.sin(a * D), 0.485), (0.135, 0.035, 0.012), (0, 0, a))], plain('#ffd25a', rough=0.3), 0.01, 1)
            ball(0.03, glow('#4fe0a1' if sy < 0 else '#ff4f74', 2), (x, y - 0.08, 0.36), seg=12)
    ball(0.13, dark, (0, -0.4, 0.21))
    cyl(0.07, 0.05, gold(), 0.01, (0, -0.51, 0.21), (90, 0, 0))
    ball(0.05, plain('#12203a', rough=0.05, coat=1), (0, -0.53, 0.21), scale=(1, 0.5, 1))
    for s in (-1, 1):
        tube([(s * 0.2, -0.2, 0.22), (s * 0.28, -0.24, 0.02), (s * 0.28, 0.26, 0.02), (s * 0.2, 0.2, 0.22)], dark, 0.026)


@portrait('handbag', el=10, az=-24)
def handbag():
    leather = plain('#e0305f', rough=0.35, coat=0.5)
    up([(-0.52, 0.02), (0.52, 0.02), (0.6, 0.14), (0.5, 0.74), (0.4, 0.8), (-0.4, 0.8), (-0.5, 0.74), (-0.6, 0.14)], leather, 0.14, 0.07)
    flap = [(-0.5, 0.84), (0.5, 0.84), (0.53, 0.7), (0.42, 0.46), (0.14, 0.36), (-0.14, 0.36), (-0.42, 0.46), (-0.53, 0.7)]
    up(flap, plain('#f0447a', rough=0.32, coat=0.5), 0.17, 0.055, (0, -0.012, 0))
    up([[(x * 0.9, 0.6 + (y - 0.6) * 0.86) for x, y in flap]], plain('#ffc4d6', rough=0.5), 0.003, 0.004, (0, -0.236, 0), scale=(1, 1, 1))
    up([[(x * 0.87, 0.6 + (y - 0.6) * 0.82) for x, y in flap]], plain('#f0447a', rough=0.32, coat=0.5), 0.003, 0.005, (0, -0.243, 0))
    box(0.2, 0.05, 0.14, gold(), 0.03, 4, loc=(0, -0.26, 0.42))
    stone(RUBY, (0, -0.29, 0.42), 0.045, (90, 0, 0))
    for y in (-0.1, 0.1):
        tube([(-0.3, y, 0.82), (-0.28, y, 1.12), (0, y, 1.26), (0.28, y, 1.12), (0.3, y, 0.82)], leather, 0.04)
        for s in (-1, 1):
            ring(0.055, gold(), 0.02, (s * 0.3, y, 0.84), (90, 0, 0))


@portrait('bicycle', el=8, az=-20)
def bicycle():
    frame = enamel('#ff5f5f', rough=0.16)
    back, front, seat, head, crank = (0.62, 0, 0.38), (-0.66, 0, 0.38), (0.3, 0, 0.98), (-0.46, 0, 0.94), (0.12, 0, 0.36)
    for x, y, z in (back, front):
        ring(0.36, plain('#3a3050', rough=0.5), 0.045, (x, y, z), (90, 0, 0))
        ring(0.31, silver(), 0.018, (x, y, z), (90, 0, 0))
        for i in range(7):
            a = i * 180 / 7 * D
            rod((x - 0.3 * math.cos(a), 0, z - 0.3 * math.sin(a)), (x + 0.3 * math.cos(a), 0, z + 0.3 * math.sin(a)), silver(), 0.007)
        cyl(0.05, 0.14, gold(), 0.01, (x, y, z), (90, 0, 0))
    for a, b in ((back, crank), (back, seat), (seat, crank), (crank, head), ((0.26, 0, 0.86), (-0.44, 0, 0.86)), (head, front)):
        rod(a, b, frame, 0.04)
    rod((0.29, 0, 0.96), (0.33, 0, 1.1), silver(), 0.03)
    clay([((0.36, 0, 1.14), (0.17, 0.1, 0.05)), ((0.22, 0, 1.14), (0.09, 0.045, 0.035))], enamel('#7a4422', rough=0.4), 0.018)
    rod(head, (-0.44, 0, 1.14), silver(), 0.03)
    for s in (-1, 1):
        tube([(-0.44, 0, 1.14), (-0.46, s * 0.16, 1.18), (-0.3, s * 0.24, 1.18)], silver(), 0.026)
        clay(spine([(-0.32, s * 0.235, 1.18), (-0.18, s * 0.25, 1.17)], 0.042), enamel('#7a4422', rough=0.4), 0.014)
    cyl(0.12, 0.03, gold(), 0.008, (0.12, -0.06, 0.36), (90, 0, 0))
    basket = speckled('#e8b264', '#b37a34', 20, 0.3, 0.7, 0.1)
    lathe([(0, 0, 's'), (0.15, 0), (0.22, 0.24, 's'), (0.19, 0.24, 's'), (0.15, 0.05)], basket, loc=(-0.74, 0, 0.84))
    for x, y, c, light in ((-0.1, -0.08, '#ff5f9c', '#ffc0da'), (0.1, -0.06, '#ffc21f', '#fff09a'), (0.0, 0.1, '#8a5cff', '#d0b8ff'), (0.02, -0.12, '#fff', '#ffe0ec')):
        bloom((-0.74 + x, y, 1.04), c, light, 0.125, (20, x * 90, 0), green=False)


@portrait('gramophone', el=16, az=-26)
def gramophone():
    w = wood('#b3602c', '#6f3213', scale=1.2, axis='X', coat=0.8)
    box(1.0, 0.8, 0.26, w, 0.04, 4, loc=(0, 0, 0.17))
    box(1.1, 0.9, 0.07, w, 0.025, 3, loc=(0, 0, 0.04))
    cyl(0.35, 0.05, plain('#1f1830', rough=0.15, coat=1), 0.01, (-0.08, -0.02, 0.34))
    for r in (0.2, 0.26, 0.31):
        ring(r, plain('#4a4268', rough=0.2), 0.005, (-0.08, -0.02, 0.366))
    cyl(0.12, 0.056, enamel('#f0305a'), 0.004, (-0.08, -0.02, 0.34))
    g = gold()
    tube([(0.36, 0.26, 0.3), (0.38, 0.3, 0.66), (0.24, 0.3, 0.84)], g, 0.05)
    tube([(0.36, 0.26, 0.5), (0.3, 0.05, 0.46), (0.1, -0.05, 0.4)], g, 0.026)
    e = empty((0.3, 0.3, 0.78), (44, -34, 0))

    def horn(u, v):
        a = 2 * math.pi * u
        r = 0.05 + 0.12 * v + 0.5 * v**3.2 * (1 + 0.07 * abs(math.cos(4 * a)))
        return (r * math.cos(a), r * math.sin(a), 0.98 * v - 0.08 * v**8)

    o = cloth(horn, fade('#ff9a1a', '#ffc14a', '#ffe08a', low=0, high=1, rough=0.2, metal=0.75), 64, 22, 0.02, parent=e)
    o.data.use_auto_smooth = True
    rod((0.5, 0, 0.18), (0.66, 0, 0.18), g, 0.024)
    rod((0.65, 0, 0.18), (0.65, 0, 0.34), g, 0.024)
    ball(0.045, enamel('#3a1a20'), (0.65, 0, 0.36))


@portrait('tent', el=14, az=-28)
def tent():
    orange, deep = plain('#ff8a1f', rough=0.5), plain('#f0561a', rough=0.5)
    a, b, c, d = (-0.72, -0.55, 0), (0.72, -0.55, 0), (0.72, 0.75, 0), (-0.72, 0.75, 0)
    f, k = (0, -0.5, 0.95), (0, 0.7, 0.95)
    for face, m in (((a, d, k, f), deep), ((b, c, k, f), orange), ((d, c, k), deep)):
        t = mesh(list(face), [tuple(range(len(face)))], m).modifiers.new('t', 'SOLIDIFY')
        t.thickness = 0.035
    mesh([(-0.6, -0.3, 0.01), (0.6, -0.3, 0.01), (0, -0.3, 0.86)], [(0, 1, 2)], plain('#ffd76a', emit='#ffc23a', es=0.9))
    for s in (-1, 1):
        # The doors are tied back.
        up([(s * 0.72, 0, 1), (0, 0.95, 1), (s * 0.2, 0.5), (s * 0.4, 0.24), (s * 0.34, 0, 1)], orange if s > 0 else plain('#ff9c3a', rough=0.5), 0.008, 0.014, (0, -0.55, 0))
        rod((s * 0.66, -0.55, 0.1), (s * 0.98, -0.66, 0), plain('#fff6e0'), 0.012)
        cyl(0.035, 0.1, gold(), 0.01, (s * 0.98, -0.66, 0.02))
    rod((0, -0.62, 0.97), (0, 0.76, 0.97), plain('#7a4422'), 0.03)
    clay([((0, 0.1, -0.03), (1.1, 0.95, 0.05))], enamel('#3aa84f', rough=0.6), 0.03, 3)
    up([(0, 1.0, 1), (0, 1.26, 1), (0.3, 1.14, 1)], enamel('#7a4df0'), 0.004, 0.012, (0, -0.6, 0), corners=True)


@portrait('parrot', el=8, az=-32)
def parrot():
    red = plain('#f0283c', rough=0.45, coat=0.3)
    clay(
        [((0, 0.02, 0.62), (0.26, 0.27, 0.42), (14, 0, 0)), ((0, -0.1, 1.08), (0.25, 0.26, 0.25)), *spine([(0, 0.14, 0.4), (0, 0.34, -0.05), (0, 0.42, -0.4)], [0.17, 0.11, 0.04])],
        red,
        0.022,
    )
    for s in (-1, 1):
        clay([((s * 0.23, 0.1, 0.66), (0.07, 0.19, 0.36), (18, 0, 0))], enamel('#ffc21f', rough=0.35), 0.018)
        clay([((s * 0.25, 0.18, 0.5), (0.06, 0.15, 0.36), (22, 0, 0)), *spine([(s * 0.23, 0.24, 0.34), (s * 0.14, 0.38, 0.0)], [0.08, 0.03])], enamel('#2f7bff', rough=0.35), 0.018)
        clay([((s * 0.16, -0.245, 1.09), (0.075, 0.075, 0.1))], plain('#fff8ee', rough=0.5), 0.014, 3)
        eye((s * 0.18, -0.3, 1.12), 0.045, look=(s * 0.4 - 0.3, -0.8, 0.4))
    clay(spine([(0, -0.3, 1.08), (0, -0.46, 1.0), (0, -0.46, 0.86)], [0.11, 0.085, 0.02]), enamel('#3a3048', rough=0.2), 0.014, 3)
    clay([((0, -0.34, 0.93), (0.06, 0.08, 0.05))], enamel('#2a2238'), 0.014, 2)
    clay(spine([(-0.62, -0.02, 0.2), (0, -0.04, 0.16), (0.62, 0.0, 0.24)], [0.055, 0.07, 0.05]), wood('#a8693a', '#6f3f1c', axis='X'), 0.02)
    for s in (-1, 1):
        clay([((s * 0.1, -0.12, 0.22), (0.06, 0.07, 0.045))], enamel('#ffb04a'), 0.014, 2)
    for x, a in ((0.52, 40), (-0.5, 150), (0.6, -10)):
        petal(fade(*GREEN, axis='X', low=0, high=0.4), 0.36, 0.2, 0.02, 0.2, loc=(x, 0, 0.24), rot=(0, -24, a))


@portrait('tar', el=8, az=-14, tilt=32)
def tar():
    w = wood('#c4712f', '#7f3d15', scale=1.2, axis='Z', coat=0.9)
    # Two bowls, the upper one smaller, both under a skin.
    for x, z, r in ((0, -0.52, 0.4), (0, 0.06, 0.28)):
        clay([((x, 0.02, z), (r, 0.22, r * 0.95))], w, 0.024, 5)
    skin = plain('#ffeccb', rough=0.5)
    clay([((0, -0.17, -0.52), (0.33, 0.05, 0.31))], skin, 0.016, 3)
    clay([((0, -0.17, 0.06), (0.22, 0.05, 0.2))], skin, 0.016, 3)
    clay([((0, 0.0, -0.2), (0.17, 0.17, 0.2))], w, 0.02, 3)
    neck = wood('#6a3418', '#3d1b0c', axis='Z')
    box(0.13, 0.12, 0.96, neck, 0.025, 3, loc=(0, -0.12, 0.72))
    box(0.07, 0.01, 0.9, plain('#fff3dc', rough=0.4), 0.003, 1, loc=(0, -0.186, 0.72))
    for i in range(7):
        box(0.14, 0.014, 0.018, gold(), 0.004, 1, loc=(0, -0.19, 0.36 + i * 0.12))
    box(0.2, 0.17, 0.32, neck, 0.04, 4, loc=(0, -0.08, 1.3))
    for s in (-1, 1):
        for z in (1.2, 1.31, 1.42):
            rod((0, -0.08, z), (s * 0.2, -0.08, z), gold(), 0.018)
            ball(0.05, enamel('#fff3dc'), (s * 0.23, -0.08, z), scale=(1, 0.6, 1))
    box(0.2, 0.05, 0.035, neck, 0.01, 2, loc=(0, -0.23, -0.56))
    for i in range(3):
        rod(((i - 1) * 0.04, -0.25, -0.8), ((i - 1) * 0.034, -0.195, 1.24), gold(), 0.007)


@portrait('bonsai', el=12, az=-14)
def bonsai():
    box(0.95, 0.56, 0.2, enamel('#2f5fd8', rough=0.2), 0.07, 5, loc=(0, 0, 0.14))
    box(1.05, 0.66, 0.07, enamel('#2f5fd8', rough=0.2), 0.03, 4, loc=(0, 0, 0.25))
    for s in (-1, 1):
        box(0.14, 0.4, 0.08, enamel('#2348a8', rough=0.2), 0.03, 3, loc=(s * 0.32, 0, 0.02))
    clay([((0, 0, 0.28), (0.42, 0.24, 0.06)), ((0.2, -0.05, 0.3), (0.16, 0.12, 0.06))], plush('#5aa83a'), 0.02, 3)
    bark = wood('#9a6238', '#5f3518', axis='Z', scale=1.6)
    trunk = spine([(-0.06, 0, 0.26), (-0.16, 0, 0.52), (0.08, 0, 0.78), (0.0, 0, 1.08), (0.08, 0, 1.24)], [0.14, 0.1, 0.085, 0.065, 0.05])
    trunk += spine([(-0.1, 0, 0.6), (-0.34, -0.02, 0.76), (-0.44, 0, 0.84)], [0.07, 0.05, 0.04])
    trunk += spine([(0.06, 0, 0.8), (0.3, 0.0, 0.9), (0.42, 0, 0.98)], [0.06, 0.045, 0.04])
    clay(trunk, bark, 0.018, 3)
    leafy = cloudy('#1f8a3c', '#46c455', '#8fe57a', scale=7, detail=5, rough=0.6, coat=0.1, bump=1.0)
    dice = random.Random(4)
    for x, z, r in ((-0.5, 0.94, 0.27), (0.5, 1.08, 0.27), (0.06, 1.4, 0.34), (-0.12, 1.12, 0.2)):
        puffs = [((x, 0, z), (r, r * 0.9, r * 0.5))]
        puffs += [((x + dice.uniform(-0.8, 0.8) * r, dice.uniform(-0.8, 0.5) * r, z + dice.uniform(-0.1, 0.34) * r), r * 0.36) for _ in range(12)]
        clay(puffs, leafy, 0.022, 3)
    for x, y, z in ((-0.62, -0.2, 1.02), (-0.4, -0.26, 0.92), (0.44, -0.24, 1.1), (0.62, -0.18, 1.18), (0.0, -0.32, 1.42), (0.2, -0.26, 1.54), (-0.16, -0.26, 1.5)):
        ball(0.045, enamel('#ff7fae'), (x, y, z), seg=14)


@portrait('moonlamp', el=10, az=-16)
def moonlamp():
    ball(0.52, cloudy('#e89a3a', '#ffd98a', '#fff4d0', scale=3.4, detail=5, rough=0.8, coat=0, emit=0.75, bump=0.5, low=0.36, high=0.58), (0, 0, 0.8), seg=72)
    w = wood('#d08a4c', '#8f5226', axis='X', coat=0.5)
    ring(0.36, w, 0.05, (0, 0, 0.28))
    for x, y, _, a in around(3, 0.34, 0, 30):
        clay(spine([(x, y, 0.4), (x * 1.05, y * 1.05, 0.2), (x * 1.4, y * 1.4, 0.0)], [0.05, 0.055, 0.05]), w, 0.018, 3)
    sparkle([(-0.66, -0.1, 1.1), (0.64, -0.1, 0.62), (0.5, -0.1, 1.28)], size=0.1)


@portrait('firuzeh', el=12, az=-14)
def firuzeh():
    lathe(
        [(0, 0, 's'), (0.24, 0), (0.26, 0.04), (0.2, 0.1), (0.32, 0.24), (0.47, 0.5), (0.44, 0.78), (0.26, 0.98), (0.15, 1.1), (0.14, 1.26), (0.26, 1.42), (0.24, 1.43, 's'), (0.1, 1.28)],
        cloudy('#0f9fb4', '#2fc8cf', scale=1.5, rough=0.1, coat=1),
    )
    g = gold()
    for r, z in ((0.26, 0.03), (0.21, 0.1), (0.155, 1.1), (0.255, 1.42)):
        ring(r, g, 0.022, (0, 0, z))
    for r, z in ((0.41, 0.34), (0.41, 0.84)):
        ring(r, enamel('#1c3f9a'), 0.02, (0, 0, z))
    for x, y, z, a in around(8, 0.462, 0.58, 0):
        e = empty((x, y, z), (90, 0, a + 90))
        curve([star(0.115, 0.075, 8)], enamel('#1c3f9a'), extrude=0.006, bevel=0.01, smoothpts=False, parent=e)
        curve([star(0.066, 0.04, 8)], g, extrude=0.008, bevel=0.012, loc=(0, 0, 0.012), smoothpts=False, parent=e)
        ball(0.03, g, (x * 0.885 * math.cos(0.39) - y * 0.885 * math.sin(0.39), x * 0.885 * math.sin(0.39) + y * 0.885 * math.cos(0.39), 0.84), seg=12)
    for s in (-1, 1):
        tube([(s * 0.15, 0, 1.22), (s * 0.4, 0, 1.24), (s * 0.46, 0, 1.0), (s * 0.36, 0, 0.88)], g, 0.03)


@portrait('globe', el=12, az=-14)
def earth():
    e = empty((0, 0, 0.74), (0, 20, 0))
    ball(0.46, cloudy('#1f7fff', '#2f9bff', scale=2, rough=0.15, coat=1), parent=e, seg=72)
    land = cloudy('#1f7fff', '#3fcf6b', scale=2.7, detail=1.6, rough=0.3, coat=0.6, low=0.5, high=0.515)
    ball(0.464, land, parent=e, seg=96)
    g = gold()
    tube([(0.55 * math.sin(a * D), 0, 0.55 * math.cos(a * D)) for a in range(-8, 189, 16)], g, 0.032, parent=e)
    for s in (-1, 1):
        ball(0.05, g, (0, 0, s * 0.53), parent=e)
    w = wood('#a85a2a', '#6a3213', axis='X', coat=0.8)
    lathe([(0, 0, 's'), (0.34, 0), (0.36, 0.05), (0.2, 0.1), (0.06, 0.15), (0.05, 0.22, 's'), (0, 0.22)], w)
