"""Gifts of the fifth tier: what stories are told about."""

from gifts_kit import *
from gifts_little import balloon_of, bloom
from gifts_luxury import horse
from gifts_special import rug
from toys import crown

NIGHT = ('#12083a', '#3a1a9c', '#7a3df0', '#e05fd0', '#ffd9a0')


def wing(side, feathers, place, size=1.0, lift=100, parent=None):
    """Three rows of feathers, the longest behind. `side` is -1 towards the eye and 1 away from it."""
    e = empty(place, scale=size)
    e.parent = parent
    for row, (n, length, wide) in enumerate(((7, 0.92, 0.115), (6, 0.6, 0.1), (5, 0.34, 0.085))):
        parts = []
        for i in range(n):
            t = i / (n - 1)
            a = (lift - 88 * t) * D
            long = length * (1 - 0.32 * t * t)
            x, z = 0.3 * t + long / 2 * math.cos(a), 0.24 * (1 - t) + long / 2 * math.sin(a)
            parts.append(((x, side * (0.13 + 0.055 * row), z), (long * 0.56, 0.035, wide), (0, -a / D, 0)))
        clay(parts, feathers[min(row, len(feathers) - 1)], 0.017, 2, parent=e)
    clay(spine([(-0.04, side * 0.08, 0.0), (0.0, side * 0.17, 0.26), (0.12, side * 0.2, 0.34)], [0.11, 0.09, 0.06]), feathers[-1], 0.02, 4, parent=e)
    return e


@portrait('crown', el=16, az=-10)
def crown_():
    crown(rot=(0, 0, 18))
    clay([((0, 0, 0.22), (0.37, 0.37, 0.24))], plain('#c4163f', rough=0.6), 0.022, 3)
    sparkle([(-0.62, -0.3, 0.7), (0.64, -0.3, 0.52), (0.4, -0.3, 0.86)], size=0.11)


@portrait('castle', el=16, az=-26)
def castle():
    wall, roof, g = plain('#ffe3f4', rough=0.5), enamel('#6a3df0', rough=0.2), gold()
    clay([((0, 0, -0.08), (1.02, 0.82, 0.16))], enamel('#57c46a', rough=0.6), 0.03, 3)

    def tower(x, y, r, h, top=0.55):
        cyl(r, h, wall, 0.02, (x, y, h / 2), segs=48)
        cyl(r * 1.18, 0.09, wall, 0.02, (x, y, h), segs=48)
        lathe([(r * 1.25, 0.0), (r * 0.62, top * 0.42), (0.0, top)], roof, segs=48, loc=(x, y, h + 0.04))
        ring(r * 1.22, g, 0.02, (x, y, h + 0.06))
        rod((x, y, h + top), (x, y, h + top + 0.2), g, 0.014)
        up([(0, 0.2, 1), (0, 0.07, 1), (0.17, 0.135, 1)], enamel('#ff4f86'), 0.003, 0.008, (x, y, h + top), corners=True)
        up([(-0.045, 0), (0.045, 0), (0.045, 0.1), (0, 0.15), (-0.045, 0.1)], glow('#ffd76a', 1.4), 0.004, 0.008, (x, y - r, h * 0.66))

    tower(0, 0.15, 0.27, 1.25, 0.72)
    for x, y, r, h in ((-0.58, 0.0, 0.2, 0.85), (0.58, 0.0, 0.2, 0.95), (-0.3, -0.32, 0.15, 0.56), (0.3, -0.32, 0.15, 0.56)):
        tower(x, y, r, h)
    box(1.2, 0.34, 0.5, wall, 0.02, 2, loc=(0, -0.08, 0.28))
    for i in range(5):
        box(0.11, 0.12, 0.1, wall, 0.015, 2, loc=((i - 2) * 0.13, -0.3, 0.53))
    box(0.6, 0.1, 0.46, wall, 0.02, 2, loc=(0, -0.32, 0.24))
    up([(-0.13, 0.02, 1), (0.13, 0.02, 1), (0.13, 0.22), (0, 0.35), (-0.13, 0.22)], enamel('#7a3a1c', rough=0.4), 0.006, 0.02, (0, -0.385, 0))
    sparkle([(-0.8, -0.3, 1.5), (0.86, -0.3, 1.75), (0.34, -0.3, 2.0)], size=0.13)


@portrait('persepolis', el=14, az=-28)
def persepolis():
    sand = cloudy('#dd9440', '#f7bf6c', scale=3, rough=0.6, coat=0.1, bump=0.2)
    g = gold(0.25)
    for i, k in enumerate((2.3, 2.05, 1.8)):
        box(k, 1.3 - i * 0.16, 0.1, sand, 0.015, 2, loc=(0, 0, i * 0.1))

    def column(x, y, h=1.2, whole=True):
        lathe([(0, 0, 's'), (0.19, 0), (0.19, 0.06), (0.14, 0.15), (0.115, 0.19, 's'), (0.1, h, 's'), (0, h)], sand, segs=40, loc=(x, y, 0.25))
        ring(0.12, g, 0.022, (x, y, 0.44))
        if not whole:
            return
        # Two bulls, back to back, carry the roof.
        z = 0.25 + h
        lathe([(0.1, 0, 's'), (0.17, 0.06), (0.13, 0.12, 's'), (0, 0.12)], g, segs=32, loc=(x, y, z))
        bull = []
        for s in (-1, 1):
            bull += spine([(x, y, z + 0.2), (x + s * 0.16, y, z + 0.2), (x + s * 0.21, y, z + 0.34)], [0.1, 0.105, 0.08])
            bull += spine([(x + s * 0.21, y, z + 0.35), (x + s * 0.31, y, z + 0.29)], [0.06, 0.04])
        clay(bull, g, 0.018, 3)
        for s in (-1, 1):
            tube([(x + s * 0.2, y - 0.05, z + 0.39), (x + s * 0.24, y - 0.09, z + 0.46), (x + s * 0.2, y - 0.07, z + 0.5)], g, 0.014)

    column(-0.7, -0.25)
    column(0.0, -0.25, 1.35)
    column(0.7, -0.25, 0.72, False)
    for x in (-0.42, 0.36):
        column(x, 0.35, 1.2, x < 0)
    for i in range(4):
        box(0.46, 0.12, 0.075, sand, 0.01, 2, loc=(0, -0.68 - i * 0.1, 0.17 - i * 0.06))
    cyl(0.36, 0.02, glow('#ffb02e', 1.0), 0.005, (0.34, 0.62, 1.28), (90, 0, 0))
    sparkle([(-1.0, -0.3, 1.5), (1.0, -0.3, 1.3)], size=0.12)


@portrait('simorgh', el=8, az=-24)
def simorgh():
    flame_ = fade('#ff4a1a', '#ff8a1f', '#ffc93a', low=0.2, high=1.5, rough=0.3, coat=0.6)
    blue = enamel('#1f9ad8', rough=0.25)
    g = gold(0.25)
    clay([((0, 0, 0.72), (0.3, 0.2, 0.24), (0, 24, 0)), *spine([(-0.16, 0, 0.84), (-0.36, 0, 1.06), (-0.34, 0, 1.32)], [0.17, 0.105, 0.12])], flame_, 0.02, 6)
    clay(spine([(-0.43, 0, 1.33), (-0.56, 0, 1.29), (-0.6, 0, 1.22)], [0.06, 0.04, 0.012]), g, 0.012, 2)
    for s in (-1, 1):
        eye((-0.4, s * 0.1, 1.36), 0.032)
    for i, (x, z, c) in enumerate(((-0.36, 1.62, g), (-0.24, 1.6, blue), (-0.14, 1.52, g))):
        tube([(-0.32, 0, 1.4), ((x - 0.32) / 2 - 0.02, 0, (z + 1.4) / 2), (x, 0, z)], c, 0.02)
        ball(0.046, c, (x, 0, z), seg=16)
    # The tail goes on for as long as the story.
    for i, (x, z, c) in enumerate(((1.1, 0.72, '#ff4f86'), (1.16, 0.42, '#ffb62e'), (1.06, 0.12, '#2fc8c4'), (0.82, -0.14, '#8a5cff'), (0.5, -0.3, '#ff5f3a'))):
        bend = (0.36 + x * 0.14, -0.03 * i, 0.5 + (z - 0.5) * 0.22 + 0.08)
        clay(spine([(0.2, 0, 0.62), bend, (x, -0.04 * i, z)], [0.08, 0.065, 0.05]), enamel(c, rough=0.25), 0.018, 3)
        e = empty((x, -0.04 * i - 0.02, z))
        clay([((0, 0, 0), (0.14, 0.04, 0.12))], g, 0.016, 2, parent=e)
        clay([((0, -0.03, 0), (0.095, 0.03, 0.08))], blue, 0.014, 2, parent=e)
        clay([((0, -0.055, 0), (0.045, 0.02, 0.04))], enamel('#fff1c8'), 0.01, 1, parent=e)
    wing(1, (enamel('#e0304f'), enamel('#ff8a1f')), (-0.02, 0.12, 0.84), 0.95, 104)
    wing(-1, (enamel('#ff3f5f', rough=0.25), enamel('#ffa21f', rough=0.25), enamel('#ffd84a', rough=0.25)), (0.02, -0.12, 0.8), 1.0, 82)


def planet(r=0.5, loc=(0, 0, 0)):
    ball(r, cloudy('#4a1fd0', '#7a3df0', '#c45cf0', '#ff8ac4', scale=1.7, detail=3, twist=1.4, stretch=(1, 1, 2.8), rough=0.2, coat=0.8, emit=0.12), loc, seg=72)


@portrait('vorla', el=14, az=-16, tilt=-16)
def kivora():
    planet(0.52)
    for r, w, c in ((0.78, 0.075, '#ffc14a'), (0.95, 0.05, '#ff8ac4')):
        lathe([(r - w, 0), (r, 0.018), (r + w, 0), (r, -0.018), (r - w, 0)], plain(c, rough=0.25, metal=0.7, emit=c, es=0.15), segs=128)
    ball(0.105, cloudy('#ffd98a', '#fff3d0', scale=4, rough=0.5, emit=0.3), (0.62, -0.5, 0.36))
    up([star(0.11, 0.05)], glow('#ffd84a', 1.2), 0.01, 0.02, (-0.2, -0.52, 0.16), corners=True, rot=(0, 0, 0))
    sparkle([(-0.74, -0.3, 0.5), (0.34, -0.3, 0.72), (-0.44, -0.3, -0.62), (0.86, -0.3, -0.4)], size=0.1)


@portrait('rocket', el=8, az=-16, tilt=30)
def rocket():
    white, red, g = enamel('#ffffff', rough=0.12), enamel('#f0305a', rough=0.14), gold()
    lathe([(0, -0.6, 's'), (0.22, -0.6), (0.34, -0.2), (0.35, 0.15), (0.27, 0.5, 's'), (0, 0.5)], white)
    lathe([(0, 0.5, 's'), (0.272, 0.5, 's'), (0.2, 0.7), (0.08, 0.92), (0, 0.97)], red)
    for z, r in ((0.5, 0.275), (-0.42, 0.28)):
        ring(r, g, 0.03, (0, 0, z))
    cyl(0.155, 0.06, g, 0.02, (0, -0.34, 0.14), (90, 0, 0))
    cyl(0.115, 0.08, plain('#2fa8ff', rough=0.04, coat=1, emit='#2f8aff', es=0.3), 0.02, (0, -0.35, 0.14), (90, 0, 0))
    ball(0.026, glow('#fff', 1.4), (-0.04, -0.4, 0.19), seg=12)
    for a in (200, 340, 90):
        e = empty((0, 0, 0), (0, 0, a))
        up([(0.22, -0.1, 1), (0.34, -0.2), (0.56, -0.5), (0.54, -0.8, 1), (0.24, -0.56, 1)], red, 0.012, 0.035, parent=e)
    cyl(0.16, 0.1, plain('#5a5378', rough=0.3, metal=0.8), 0.02, (0, 0, -0.64))
    for x, r, l, c in ((0, 0.17, 0.62, '#ff8a1f'), (0, 0.1, 0.42, '#fff0a0')):
        lathe([(0, -0.66), (r * 0.8, -0.7), (r, -0.82), (r * 0.5, -0.7 - l * 0.7), (0, -0.7 - l)], glow(c, 1.3 if r > 0.12 else 2), segs=32, loc=(0, -0.09 if r < 0.12 else 0, 0))
    for x, y, z, r in ((-0.2, 0.0, -1.24, 0.13), (0.17, 0.05, -1.28, 0.15), (-0.02, -0.1, -1.36, 0.15)):
        clay([((x, y, z), r), ((x + r * 0.8, y, z - 0.03), r * 0.7)], plain('#efe6ff', rough=0.8), 0.022, 3)
    sparkle([(-0.6, -0.2, 0.5), (0.6, -0.2, 0.62), (0.66, -0.2, -0.1)], size=0.1)


@portrait('dragon', el=8, az=-30)
def dragon():
    skin = fade('#0a7a5c', '#17b884', '#52e0a0', low=0, high=1.5, rough=0.3, coat=0.7)
    belly, g = enamel('#ffe08a', rough=0.3), gold()
    body = [((0.1, 0, 0.5), (0.36, 0.31, 0.42)), *spine([(-0.02, 0, 0.8), (-0.14, 0, 1.02)], [0.22, 0.2])]
    body += [((-0.2, 0, 1.26), (0.29, 0.27, 0.25)), ((-0.47, 0, 1.17), (0.17, 0.19, 0.14))]
    body += spine([(0.32, 0, 0.28), (0.7, 0.0, 0.14), (1.0, -0.1, 0.26), (1.04, -0.14, 0.52)], [0.22, 0.15, 0.09, 0.05])
    for s in (-1, 1):
        body += [((0.08, s * 0.25, 0.2), (0.24, 0.14, 0.21))] + spine([(-0.02, s * 0.27, 0.08), (-0.24, s * 0.29, 0.06)], [0.1, 0.085])
        body += spine([(-0.1, s * 0.22, 0.72), (-0.3, s * 0.27, 0.6), (-0.36, s * 0.22, 0.66)], [0.085, 0.07, 0.06])
    clay(body, skin, 0.022, 6)
    clay([((-0.1, 0, 0.48), (0.2, 0.21, 0.32)), ((-0.2, 0, 0.84), (0.11, 0.13, 0.14))], belly, 0.02, 4)
    for s in (-1, 1):
        clay(spine([(-0.08, s * 0.13, 1.44), (0.08, s * 0.17, 1.6), (0.12, s * 0.16, 1.76)], [0.055, 0.045, 0.014]), g, 0.014, 2)
        ball(0.09, plain('#fff8e0', rough=0.15, coat=1), (-0.36, s * 0.17, 1.33), scale=(0.8, 0.6, 1))
        eye((-0.395, s * 0.2, 1.33), 0.058, look=(-0.6, -0.6, 0.5))
        ball(0.022, plain('#0a4a3c'), (-0.62, s * 0.07, 1.22), seg=12)
        ball(0.05, plain('#ff8a9c', rough=0.7), (-0.4, s * 0.21, 1.17), scale=(1, 0.5, 0.7), seg=16)
    for i, (x, z) in enumerate(((0.06, 1.36), (0.12, 1.14), (0.24, 0.94), (0.42, 0.72), (0.54, 0.46), (0.76, 0.32))):
        clay(spine([(x, 0, z - 0.05), (x + 0.08, 0, z + 0.09)], [0.065, 0.018], 0.5), enamel('#ff8a1f'), 0.014, 2)
    up([(0, 0.17), (0.1, 0.02), (0, -0.05), (-0.1, 0.02)], enamel('#ff8a1f'), 0.02, 0.03, (1.05, -0.15, 0.58))
    for s, lean in ((1, -26), (-1, 22)):
        e = empty((0.2, s * 0.2, 0.9), (0, 0, -s * 24))
        web = [(0, 0, 1), (0.16, 0.44), (0.42, 0.74, 1), (0.54, 0.46), (0.86, 0.5, 1), (0.72, 0.24), (0.82, 0.02, 1), (0.46, 0.0), (0.2, -0.14, 1)]
        up([web], fade('#ff7a1f', '#ffc93a', axis='X', low=0, high=0.9, rough=0.3), 0.004, 0.018, (0, s * 0.05, 0), parent=e)
        for x, z in ((0.42, 0.76), (0.86, 0.52), (0.82, 0.04)):
            tube([(0, s * 0.05, 0), (x * 0.4, s * 0.04, z * 0.62 + 0.03), (x, s * 0.05, z)], skin, 0.034, parent=e)
    fire = fade('#fff0a0', '#ffb02e', '#ff5a1a', axis='X', low=-0.62, high=-1.1, emit=1.2)
    clay(spine([(-0.64, 0, 1.1), (-0.84, -0.02, 1.07), (-1.0, -0.03, 1.15), (-1.08, -0.03, 1.28)], [0.03, 0.085, 0.085, 0.02]), fire, 0.016, 3)


@portrait('airballoon', el=6, az=-16)
def airballoon():
    colours = ['#f0305a', '#ffc21f', '#7a4df0', '#2fb2fa']
    n = 12
    pts = catmull([(0.1, -0.74), (0.3, -0.46), (0.56, -0.08), (0.62, 0.26), (0.48, 0.56), (0.22, 0.72), (0, 0.76)], 6)
    for i in range(n):
        def gore(u, v, i=i):
            r, z = pts[min(int(v * (len(pts) - 1) + 0.5), len(pts) - 1)]
            a = 2 * math.pi * (i + u) / n
            k = r * (1 + 0.05 * math.sin(math.pi * u))
            return (k * math.cos(a), k * math.sin(a), z + 1.1)

        cloth(gore, enamel(colours[i % 4], rough=0.25), 8, len(pts) - 1, 0)
    g = gold()
    ring(0.12, g, 0.03, (0, 0, 0.36))
    ring(0.6, g, 0.026, (0, 0, 1.06))
    for x, y, _, a in around(12, 0.62, 0, 15):
        ball(0.045, g, (x, y, 1.0), seg=16)
    basket = speckled('#d99a4c', '#9a5f28', 18, 0.3, 0.6, 0.1)
    lathe([(0, 0, 's'), (0.17, 0), (0.2, 0.22, 's'), (0.16, 0.22, 's'), (0.14, 0.04)], basket, loc=(0, 0, -0.14))
    ring(0.19, enamel('#8a4a22'), 0.03, (0, 0, 0.09))
    for x, y, _, a in around(4, 1, 0, 45):
        rod((x * 0.18, y * 0.18, 0.08), (x * 0.12, y * 0.12, 0.38), plain('#fff1d8'), 0.012)
    flame((0, 0, 0.24), 0.05)
    for x, y, z, r in ((-0.74, 0.1, 0.36, 0.14), (0.72, -0.1, 0.64, 0.12)):
        clay([((x, y, z), r), ((x + r, y, z - 0.03), r * 0.75), ((x - r, y, z - 0.04), r * 0.7)], plain('#ffffff', rough=0.8), 0.024, 3)


@portrait('unicorn', el=8, az=-26)
def unicorn():
    manes = fade('#ffc93a', '#ff7ab0', '#a05cff', '#4ab4ff', axis='Z', low=0.4, high=1.66, rough=0.35, coat=0.5)
    e = horse(plain('#fff4fb', rough=0.35, coat=0.7), manes, gold(0.25), muzzle='#ffd0e0', eyes='#3a1f78', blush='#ff9fc0')
    horn(e)
    sparkle([(-1.0, -0.3, 1.8), (-0.2, -0.3, 1.9), (0.5, -0.3, 1.4)], size=0.12)


def horn(e):
    a, b = Vector((-0.66, 0, 1.56)), Vector((-0.9, 0, 2.02))
    clay(spine([tuple(a), tuple(b)], [0.06, 0.012], 0.4), gold(), 0.014, 2, parent=e)
    for i in range(5):
        p = a.lerp(b, 0.12 + i * 0.16)
        ring(0.056 - i * 0.0085, enamel('#fff0b0', rough=0.2), 0.012, tuple(p), (0, -27 + 8, 0), parent=e)


@portrait('galaxy', el=10, az=-14)
def galaxy():
    lathe([(0, 0.08), (0.36, 0.08), (0.47, 0.2), (0.49, 0.5), (0.47, 0.82), (0.34, 0.98), (0, 0.98)], cloudy(*NIGHT, scale=2.1, detail=5, twist=1.6, rough=0.3, coat=0.6, emit=0.7, low=0.3, high=0.72))
    lathe([(0, 0, 's'), (0.4, 0), (0.53, 0.12), (0.55, 0.5), (0.53, 0.86), (0.38, 1.06), (0.35, 1.2), (0.38, 1.22)], glass('#d8d0ff', 0.03, 0.6))
    lathe([(0, 1.16, 's'), (0.32, 1.16), (0.36, 1.3), (0.34, 1.38), (0, 1.4)], wood('#c98a4f', '#95592c', axis='X', coat=0.3))
    ring(0.385, gold(), 0.03, (0, 0, 1.19))

    def lamp(a, b, c):
        t = (200 + a * 140) * D
        z = 0.16 + b * 0.76
        ball(0.008 + 0.014 * c * c, glow('#ffffff', 2), (0.492 * math.cos(t), 0.492 * math.sin(t), z), seg=8)

    scatter(40, lamp, 6)
    swirl = [(0.05 * i * 0.55 * math.cos(i * 0.62), -0.5, 0.54 + 0.05 * i * 0.4 * math.sin(i * 0.62)) for i in range(1, 14)]
    tube([(x, -math.sqrt(max(0.05, 0.5**2 - x * x)) - 0.005, z) for x, _, z in swirl], glow('#ffe6b0', 1.4), 0.02)
    ball(0.06, glow('#fff6d8', 2.4), (0, -0.49, 0.54))
    up([star(0.12, 0.052)], gold(), 0.01, 0.02, (0.16, -0.44, 1.14), corners=True, rot=(0, 0, 14))


@portrait('pegasus', el=8, az=-26)
def pegasus():
    e = horse(plain('#f6f2ff', rough=0.35, coat=0.7), plain('#ffc93a', rough=0.3, metal=0.4), gold(0.25), eyes='#1f3a9c')
    white, sky = plain('#ffffff', rough=0.4, coat=0.4), enamel('#cfe0ff', rough=0.35)
    wing(1, (sky, white), (-0.24, 0.16, 0.98), 0.95, 96, parent=e)
    wing(-1, (enamel('#9fc0ff', rough=0.3), enamel('#dbe7ff', rough=0.3), white), (-0.2, -0.18, 0.94), 1.05, 74, parent=e)


@portrait('flyingcarpet', el=34, az=-28)
def flyingcarpet():
    def wave(x, y, z):
        return (x * 0.66, y * 1.02, 0.11 * math.sin(y * 4.0 + x * 0.6) + 0.1 * y + z)

    e = empty((0, 0, 0.4), (0, 0, 52))
    rug(wave, e, 40)
    lamp((0.0, 0.05, 0.5), 0.42)
    for x, y, z, r in ((-0.72, -0.5, 0.05, 0.17), (0.3, -0.78, -0.12, 0.2), (0.85, 0.1, 0.0, 0.16)):
        clay([((x, y, z), r), ((x + r, y, z - 0.03), r * 0.76), ((x - r * 0.95, y, z - 0.03), r * 0.7), ((x + r * 0.2, y, z + r * 0.4), r * 0.66)], plain('#ffffff', rough=0.8), 0.026, 3)
    sparkle([(-0.75, -0.3, 0.75), (0.62, -0.3, 0.9), (0.1, -0.3, 1.14)], size=0.11)


def lamp(loc, size=1.0):
    """Rub it."""
    e = empty(loc, (0, 0, 0), size)
    g = gold()
    lathe([(0, 0, 's'), (0.27, 0), (0.29, 0.05), (0.12, 0.12), (0.1, 0.2), (0.2, 0.26, 's'), (0, 0.26)], g, parent=e)
    body = [((0, 0, 0.42), (0.46, 0.34, 0.2))] + spine([(-0.36, 0, 0.44), (-0.66, 0, 0.5), (-0.92, 0, 0.74)], [0.16, 0.1, 0.06])
    clay(body, g, 0.02, 6, parent=e)
    ring(0.06, g, 0.02, (-0.93, 0, 0.77), (0, -34, 0), parent=e)
    lathe([(0.22, 0.56), (0.2, 0.64), (0.08, 0.74), (0.04, 0.8), (0.07, 0.85), (0, 0.9)], g, parent=e)
    tube([(0.36, 0, 0.52), (0.66, 0, 0.7), (0.78, 0, 0.5), (0.64, 0, 0.32), (0.4, 0, 0.34)], g, 0.042, parent=e)
    for x, y, _, a in around(10, 1, 0, 18):
        stone((RUBY, TURQ)[int(a) // 36 % 2], (0.465 * x, 0.345 * y, 0.42), 0.052, (90, 0, a + 90), parent=e)
    return e


TURQ = ('#0a6a78', '#2fd0d0', '#d0ffff')


@portrait('ufo', el=12, az=-16, tilt=-8)
def ufo():
    lathe([(0, -0.16), (0.3, -0.15), (0.62, -0.06), (0.9, 0.04), (0.92, 0.08), (0.62, 0.18), (0.4, 0.24), (0, 0.26)], plain('#b9a6ff', rough=0.2, metal=0.75, coat=0.6))
    ring(0.91, gold(), 0.032, (0, 0, 0.06))
    ring(0.42, gold(), 0.03, (0, 0, 0.24))
    for i, (x, y, z, a) in enumerate(around(12, 0.7, 0.14)):
        ball(0.062, glow(('#ff4f86', '#ffd23f', '#4fe0ff')[i % 3], 1.2), (x, y, z), seg=16)
    green = plain('#6fe05a', rough=0.4, coat=0.4)
    clay([((0, 0, 0.46), (0.17, 0.15, 0.16)), ((0, 0, 0.28), (0.12, 0.1, 0.1)), *[q for s in (-1, 1) for q in spine([(s * 0.07, 0, 0.58), (s * 0.11, 0, 0.68)], [0.02, 0.035])]], green, 0.014, 3)
    for s in (-1, 1):
        eye((s * 0.07, -0.14, 0.48), 0.045)
    tube([(-0.04, -0.152, 0.4), (0, -0.156, 0.385), (0.04, -0.152, 0.4)], plain('#1f5a1c'), 0.01)
    lathe([(0.4, 0.25), (0.4, 0.42), (0.3, 0.64), (0.12, 0.76), (0, 0.78)], glass('#c6f4ff', 0.04, 0.62))
    beam, nt, p = base('beam')
    p.inputs['Emission'].default_value = hexc('#fff08a')
    p.inputs['Emission Strength'].default_value = 1.2
    p.inputs['Alpha'].default_value = 0.42
    lathe([(0.2, -0.14), (0.56, -0.9)], beam, n=1)
    up([star(0.13, 0.055)], glow('#ffd23f', 1.4), 0.01, 0.02, (0, -0.1, -0.62), corners=True, rot=(0, 12, 0))


@portrait('whale', el=12, az=-32)
def whale():
    skin = cloudy('#1c1470', '#2f3fc0', '#5a5cf0', '#b06cf0', scale=1.5, detail=4, twist=1.0, rough=0.2, coat=0.9, emit=0.15)
    body = [((-0.3, 0, 0.5), (0.56, 0.44, 0.42)), *spine([(0.1, 0, 0.5), (0.55, 0, 0.52), (0.86, 0, 0.78), (0.94, 0, 0.98)], [0.34, 0.2, 0.11, 0.07])]
    for s in (-1, 1):
        body += spine([(0.92, 0, 1.0), (0.96, s * 0.2, 1.14), (1.02, s * 0.4, 1.14)], [0.075, 0.085, 0.025])
        body += spine([(-0.3, s * 0.36, 0.3), (-0.14, s * 0.62, 0.14), (0.08, s * 0.74, 0.12)], [0.11, 0.095, 0.03])
    clay(body, skin, 0.024, 6)
    clay([((-0.36, 0, 0.31), (0.47, 0.385, 0.27))], fade('#ffd0f0', '#e0c8ff', low=0, high=0.5, rough=0.35), 0.022, 4)
    for s in (-1, 1):
        ball(0.075, plain('#ffffff', rough=0.2), (-0.62, s * 0.335, 0.56), scale=(1, 0.6, 1), seg=20)
        eye((-0.64, s * 0.36, 0.56), 0.055, look=(-0.5, s * 0.8, 0.4))
        tube([(-0.84, s * 0.2, 0.44), (-0.64, s * 0.375, 0.44), (-0.5, s * 0.42, 0.5)], plain('#120c50'), 0.014)

    def lit(a, b, c):
        t = a * 1.9 - 0.1
        x = -0.75 + b * 1.1
        r = 0.43 * math.sqrt(max(0, 1 - ((x + 0.3) / 0.58) ** 2)) if x < 0.05 else 0.3 - (x - 0.05) * 0.28
        ball(0.011 + 0.014 * c, glow('#fff6d0', 2), (x, -r * math.cos(t) * 1.0, 0.51 + r * 0.97 * math.sin(t)), seg=8)

    scatter(34, lit, 12)
    for x, z, c in ((-0.42, 1.1, '#4ac4ff'), (-0.3, 1.26, '#ffc93a'), (-0.54, 1.26, '#ff7ab0')):
        tube([(-0.36, 0, 0.92), ((x - 0.36) / 2, 0, z - 0.1), (x - 0.06 if x < -0.4 else x + 0.06, 0, z)], glow('#9ad8ff', 0.8), 0.022)
        up([star(0.095, 0.04)], glow(c, 1.2), 0.006, 0.016, (x - 0.07 if x < -0.4 else x + 0.07, -0.03, z + 0.05), corners=True)


@portrait('moon', el=6, az=-12)
def moon():
    outer = [(0.66 * math.cos(a * D), 0.66 * math.sin(a * D)) for a in range(52, 309, 8)]
    inner = [(0.3 + 0.52 * math.cos(a * D), 0.52 * math.sin(a * D)) for a in range(276, 83, -8)]
    gild = cloudy('#f59a14', '#ffc23a', '#ffe07a', scale=2.6, detail=4, rough=0.35, coat=0.7, emit=0.12, bump=0.25)
    up([outer + inner], gild, 0.06, 0.12, (0, 0, 0.7), (0, 14, 0), res=8)
    for x, z, r in ((-0.46, 0.86, 0.075), (-0.34, 0.4, 0.09), (-0.52, 0.62, 0.05)):
        ring(r, plain('#f0a02a', rough=0.4, emit='#f0a02a', es=0.1), 0.016, (x, -0.185, z), (90, 0, 0))
    for x, z, r, c in ((0.22, 0.72, 0.22, '#ffe08a'), (0.5, 1.12, 0.13, '#c9b0ff'), (0.52, 0.4, 0.1, '#9ad8ff')):
        up([star(r, r * 0.46)], plain(c, rough=0.2, metal=0.3, coat=1, emit=c, es=0.35), 0.02, 0.035, (x, -0.05, z), (0, 10, 0), corners=True)
        rod((x, -0.05, z + r), (x, -0.05, 1.5), plain('#fff1c8', emit='#ffe0a0', es=0.3), 0.006)
    for x, y, z, r in ((-0.36, -0.1, 0.1, 0.2), (-0.05, -0.2, 0.04, 0.22), (0.24, -0.1, 0.07, 0.17)):
        clay([((x, y, z), r), ((x + r * 0.9, y, z - 0.02), r * 0.7), ((x - r * 0.9, y, z - 0.03), r * 0.7)], plain('#f4ecff', rough=0.8), 0.026, 4)


@portrait('griffin', el=8, az=-28)
def griffin():
    lion = cloudy('#d98a2a', '#f0ad4a', scale=2, rough=0.4, coat=0.4)
    white, g = plain('#fff6e8', rough=0.45), gold()
    body = spine([(0.42, 0, 0.6), (0.08, 0, 0.6), (-0.26, 0, 0.7)], [0.24, 0.22, 0.25])
    for x, y, dx in ((0.46, 0.13, 0.02), (0.4, -0.13, -0.04), (-0.34, 0.14, 0.0), (-0.32, -0.14, -0.08)):
        body += spine([(x, y, 0.54), (x + dx + 0.03, y, 0.28), (x + dx, y, 0.07)], [0.14, 0.08, 0.075]) + [((x + dx - 0.07, y, 0.055), (0.11, 0.085, 0.055))]
    body += spine([(0.62, 0, 0.66), (0.86, 0, 0.56), (1.0, 0, 0.78), (0.94, 0, 1.0)], [0.07, 0.05, 0.045, 0.04])
    clay(body, lion, 0.022, 6)
    clay([((0.93, 0, 1.06), (0.085, 0.08, 0.13))], plain('#8f4a1a', rough=0.5), 0.018, 2)
    head = spine([(-0.3, 0, 0.76), (-0.44, 0, 1.02), (-0.5, 0, 1.24)], [0.26, 0.2, 0.185])
    for i in range(10):
        a = i * 36 * D
        head += spine([(-0.36 + 0.04 * math.cos(a), 0.18 * math.sin(a), 0.94 + 0.06 * math.cos(a)), (-0.34 + 0.06 * math.cos(a), 0.25 * math.sin(a), 0.74 + 0.06 * math.cos(a))], [0.08, 0.03], 0.6)
    for s in (-1, 1):
        head += spine([(-0.46, s * 0.11, 1.37), (-0.38, s * 0.15, 1.56)], [0.06, 0.018], 0.5)
    clay(head, white, 0.02, 3)
    clay(spine([(-0.64, 0, 1.24), (-0.82, 0, 1.2), (-0.86, 0, 1.06)], [0.1, 0.07, 0.014]), g, 0.014, 3)
    for s in (-1, 1):
        eye((-0.62, s * 0.145, 1.31), 0.042, look=(-0.6, s * 0.6, 0.4))
        clay([((-0.615, s * 0.15, 1.37), (0.07, 0.03, 0.02), (0, -20, 0))], plain('#8f4a1a', rough=0.5), 0.01, 1)
    wing(1, (enamel('#8f4a1a'), white), (-0.2, 0.16, 0.84), 0.9, 98)
    wing(-1, (enamel('#a85a20', rough=0.3), enamel('#f0ad4a', rough=0.3), white), (-0.16, -0.18, 0.8), 1.0, 76)


@portrait('magiclamp', el=14, az=-16)
def magiclamp():
    lamp((0.05, 0, 0))
    smoke = fade('#4a2fe0', '#8a5cff', '#ff8ad0', low=0.8, high=1.9, rough=0.5, emit=0.35)
    path = [(-0.9, 0, 0.86), (-0.98, 0, 1.06), (-0.7, 0, 1.24), (-0.36, 0, 1.36), (-0.5, 0, 1.6), (-0.24, 0, 1.78)]
    puffs = [((-0.12, 0, 1.84), 0.14), ((0.03, 0, 1.76), 0.12), ((-0.36, 0, 1.5), 0.15), ((-0.2, 0, 1.42), 0.12)]
    clay(spine(path, [0.04, 0.08, 0.13, 0.17, 0.15, 0.12]) + puffs, smoke, 0.022, 5)
    sparkle([(-0.86, -0.2, 1.56), (0.2, -0.2, 1.46), (0.42, -0.2, 1.12), (-0.5, -0.2, 1.96)], size=0.11)


@portrait('cheetah', el=8, az=-30)
def cheetah():
    coat = speckled('#f5b85a', '#3a2018', 11, 0.26, 0.55, 0.1, 0.05)
    plain_, white = plain('#f5b85a', rough=0.55), plain('#fff4e0', rough=0.55)
    body = spine([(0.5, 0, 0.66), (0.1, 0, 0.7), (-0.3, 0, 0.72)], [0.2, 0.175, 0.2]) + spine([(-0.34, 0, 0.78), (-0.5, 0, 1.0)], [0.17, 0.14])
    for x, y, dx in ((0.54, 0.11, 0.06), (0.46, -0.11, -0.1), (-0.34, 0.11, -0.12), (-0.3, -0.11, 0.08)):
        body += spine([(x, y, 0.6), (x + dx * 0.6 + 0.04, y, 0.32), (x + dx, y, 0.06)], [0.13, 0.068, 0.058]) + [((x + dx - 0.06, y, 0.05), (0.095, 0.07, 0.048))]
    body += spine([(0.66, 0, 0.7), (0.95, 0, 0.5), (1.16, 0, 0.62), (1.2, 0, 0.86)], [0.075, 0.055, 0.052, 0.05])
    clay(body, coat, 0.02, 5)
    head = [((-0.58, 0, 1.16), (0.2, 0.2, 0.18))]
    for s in (-1, 1):
        head += [((-0.5, s * 0.145, 1.33), (0.04, 0.065, 0.065))]
    clay(head, plain_, 0.018, 4)
    clay([((-0.74, 0, 1.08), (0.1, 0.11, 0.08)), ((-0.4, 0, 0.82), (0.1, 0.12, 0.14))], white, 0.016, 3)
    ball(0.04, plain('#3a2018', rough=0.2, coat=1), (-0.835, 0, 1.125), scale=(0.7, 1.2, 0.8))
    dark = plain('#2a1612', rough=0.5)
    for s in (-1, 1):
        ball(0.05, plain('#ffc21f', rough=0.1, coat=1), (-0.72, s * 0.1, 1.2), scale=(0.7, 0.8, 1), seg=20)
        eye((-0.74, s * 0.107, 1.2), 0.036, look=(-0.8, s * 0.3 - 0.3, 0.4))
        tube([(-0.765, s * 0.085, 1.16), (-0.785, s * 0.095, 1.1), (-0.76, s * 0.105, 1.03)], dark, 0.014)
        for x, z in ((-0.6, 1.31), (-0.52, 1.2), (-0.56, 1.08)):
            ball(0.02, dark, (x, s * (0.1 if z > 1.25 else 0.193), z), seg=10)
    for z in (0.72, 0.8, 0.88):
        ring(0.052, dark, 0.012, (1.185, 0, z), (0, 8, 0))
    ring(0.16, gold(), 0.034, (-0.47, 0, 0.99), (0, 30, 0))
    stone(TURQ, (-0.62, -0.05, 0.9), 0.06, (90, 0, -60))


@portrait('glassrose', el=10, az=-14)
def glassrose():
    g = gold()
    lathe([(0, 0, 's'), (0.54, 0), (0.57, 0.05), (0.5, 0.12), (0.46, 0.18, 's'), (0, 0.18)], enamel('#3a1f9c', rough=0.15))
    for r, z in ((0.57, 0.04), (0.47, 0.17)):
        ring(r, g, 0.03, (0, 0, z))
    bloom((0, -0.02, 0.86), '#e8104a', '#ff5f90', 0.27, (30, -8, 0))
    stem_ = enamel('#2fae6a', rough=0.25)
    tube([(0.02, 0.02, 0.18), (0.06, 0.02, 0.5), (0.0, 0.02, 0.84)], stem_, 0.026)
    for z, a in ((0.42, 200), (0.54, -20)):
        petal(stem_, 0.3, 0.19, 0.04, 0.2, loc=(0.05, 0.02, z), rot=(0, -34, a), point=0.8)
    for x, y, a in ((-0.26, -0.16, 20), (0.22, -0.24, 130), (0.3, 0.05, 220)):
        petal(enamel('#f0305f'), 0.16, 0.13, 0.03, 0.3, loc=(x, y, 0.2), rot=(0, -8, a), point=0.4)
    sparkle([(-0.26, -0.3, 0.92), (0.27, -0.3, 0.66), (-0.22, -0.3, 0.46), (0.2, -0.3, 1.14)], size=0.07)
    lathe([(0.47, 0.18), (0.47, 0.9), (0.42, 1.14), (0.24, 1.34), (0.05, 1.4), (0, 1.4)], glass('#ffe0f0', 0.03, 0.62))
    ball(0.07, g, (0, 0, 1.45))
    tube([(-0.36, -0.26, 0.5), (-0.37, -0.27, 0.86), (-0.3, -0.24, 1.1)], glow('#ffffff', 0.8), 0.015)


@portrait('island', el=16, az=-22)
def island():
    rock = cloudy('#7a4fb0', '#a87ad8', '#6a3f9c', scale=3, detail=5, rough=0.7, coat=0, bump=0.8)
    dice = random.Random(5)
    lumps = [((0, 0, -0.14), (0.72, 0.6, 0.2)), ((0.04, 0, -0.42), (0.46, 0.4, 0.28)), ((0.0, 0, -0.74), (0.22, 0.2, 0.28)), ((0.02, 0, -1.02), (0.07, 0.07, 0.18))]
    lumps += [((dice.uniform(-0.5, 0.5), dice.uniform(-0.42, 0.3), dice.uniform(-0.5, -0.2)), dice.uniform(0.1, 0.18)) for _ in range(12)]
    clay(lumps, rock, 0.03, 2)
    clay([((0, 0, 0.02), (0.82, 0.68, 0.12)), *[((x, y, -0.05), (0.12, 0.12, 0.12)) for x, y, *_ in around(14, 0.62)]], cloudy('#3fae4a', '#72d85c', scale=4, rough=0.7, coat=0), 0.026, 3)
    clay(spine([(0.12, -0.12, 0.1), (0.2, -0.42, 0.1), (0.24, -0.62, 0.02), (0.25, -0.67, -0.3), (0.25, -0.67, -0.6)], [0.08, 0.09, 0.08, 0.07, 0.04]) + [((0.06, -0.05, 0.1), (0.2, 0.16, 0.04))], plain('#5ad0ff', rough=0.1, coat=1, emit='#4ac0ff', es=0.25), 0.02, 4)
    clay(spine([(-0.36, 0.02, 0.1), (-0.4, 0.02, 0.4), (-0.32, 0.02, 0.62)], [0.075, 0.055, 0.045]), wood('#9a6238', '#5f3518', axis='Z'), 0.018, 3)
    blossom = cloudy('#ff7ab0', '#ffb0d0', '#ffe0ee', scale=7, detail=5, rough=0.6, coat=0.1, bump=0.9)
    clay([((-0.34 + dice.uniform(-0.3, 0.3), dice.uniform(-0.22, 0.22), 0.82 + dice.uniform(-0.14, 0.24)), dice.uniform(0.14, 0.2)) for _ in range(18)], blossom, 0.024, 3)
    box(0.26, 0.24, 0.2, plain('#fff3dc', rough=0.5), 0.015, 2, loc=(0.38, 0.2, 0.2))
    lathe([(0.24, 0), (0.0, 0.26)], enamel('#f0305a', rough=0.25), segs=4, n=1, loc=(0.38, 0.2, 0.29), rot=(0, 0, 45))
    up([(-0.04, 0), (0.04, 0), (0.04, 0.09), (-0.04, 0.09)], glow('#ffd76a', 1.4), 0.002, 0.006, (0.38, 0.075, 0.13), corners=True)
    for x, y, z, r in ((-0.74, -0.3, -0.5, 0.13), (0.72, -0.2, -0.62, 0.11)):
        clay([((x, y, z), r), ((x + r, y, z - 0.02), r * 0.75), ((x - r, y, z - 0.02), r * 0.7)], plain('#ffffff', rough=0.8), 0.024, 3)
    sparkle([(0.5, -0.3, 0.86), (0.1, -0.3, 1.16), (-0.84, -0.3, 0.5)], size=0.1)
