"""Medals for what somebody has done: the rim tells how rare it is, the enamel what it is about, the sign in the middle what for."""

from gifts_kit import *
from gifts_little import bow
from toys import bulb_wheel, chest, coin, die, pawn, trophy

ENAMEL = {
    'start': ('#1f5fe8', '#4fa2ff'),
    'social': ('#d8104a', '#ff5f86'),
    'game': ('#5227d8', '#9468ff'),
    'gift': ('#088a7c', '#2fd0a8'),
    'loyal': ('#e8590a', '#ffa62e'),
}
WHITE = '#fffaf4'
# Under signs that are golden themselves.
WINE = ('#5c0a2e', '#a3123f')
DUSK = ('#1c1463', '#3a3fc4')


def white():
    return enamel(WHITE, rough=0.25)


def rim(points, mat, depth, y=0.0, bevel=0.025):
    up([points], mat, depth, bevel, (0, y, 0), corners=True)


def lobes(n, r, deep, soft=10):
    """A round with so many lobes."""
    return [((r - deep * abs(math.sin(n * a / 2))) * math.cos(a), (r - deep * abs(math.sin(n * a / 2))) * math.sin(a)) for a in [i * 2 * math.pi / (n * soft) for i in range(n * soft)]]


def medal(rarity, group, ground=None):
    deep, light = ground or ENAMEL[group]
    metal = {'common': brass('#e0935a', 0.3), 'rare': silver(0.22)}.get(rarity) or gold(0.2)
    if rarity == 'common':
        cyl(0.5, 0.1, metal, 0.04, rot=(90, 0, 0))
    elif rarity == 'rare':
        rim(lobes(12, 0.54, 0.05), metal, 0.03)
    elif rarity == 'epic':
        rim(star(0.58, 0.49, 16), metal, 0.03, bevel=0.02)
    else:
        rim(star(0.64, 0.46, 12), enamel(light, rough=0.2), 0.02, 0.02, 0.02)
        rim(star(0.585, 0.5, 24, 97.5), metal, 0.03, bevel=0.02)
        for x, z, _, a in around(12, 0.475, 0, 15):
            stone(DIAMOND if a % 60 < 30 else RUBY, (x, -0.06, z), 0.036, (90, 0, 0))
    r = 0.4
    cyl(r, 0.1, fade(deep, light, axis='Y', low=-0.4, high=0.4, rough=0.2, coat=1), 0.01, (0, -0.02, 0), (90, 0, 0))
    ring(r + 0.005, metal, 0.028, (0, -0.07, 0), (90, 0, 0))


def badge(name, rarity, group, size=1.0, ground=None):
    """What the function below builds stands upright round the middle of the medal, some 0.6 units high. `ground`: where it would be lost on the group's own."""

    def add(build):
        def whole():
            sign = empty((0, -0.1, 0), scale=size)
            before = set(bpy.context.scene.objects)
            build()
            for o in set(bpy.context.scene.objects) - before:
                if o.parent is None:
                    o.parent = sign
            medal(rarity, group, ground)

        @picture('badge-' + name)
        def draw(_):
            still_life(whole, 6, -14, 0.98, 1.0, px=224)

        return build

    return add


# Parts of several signs


def sign(points, c=None, depth=0.03, bevel=0.022, loc=(0, 0, 0), **k):
    return up(points, c or white(), depth, bevel, loc, **k)


def love(loc=(0, 0, 0), size=0.6, c=WHITE, lean=0):
    return heart(c, loc, (90, lean, 0), size, None, 0.05, 0.1)


def bust(x=0.0, z=0.0, size=1.0, c=WHITE, y=0.0):
    m = enamel(c, rough=0.25)
    ball(0.1 * size, m, (x, y, z + 0.12 * size), scale=(1, 0.6, 1))
    sign([(x - 0.17 * size, z - 0.2 * size, 1), (x - 0.13 * size, z - 0.05 * size), (x, z - 0.015 * size), (x + 0.13 * size, z - 0.05 * size), (x + 0.17 * size, z - 0.2 * size, 1)], m, 0.02, 0.02, (0, y, 0))


def bubble(x=0.0, z=0.0, size=1.0, c=WHITE, tail=-1, y=0.0):
    m = enamel(c, rough=0.25)
    sign([[(x + a * size, z + b * size) for a, b in rounded(0.5, 0.36, 0.15)]], m, 0.02, 0.02, (0, y, 0), corners=True)
    sign([(x + tail * 0.14 * size, z - 0.12 * size, 1), (x + tail * 0.2 * size, z - 0.3 * size, 1), (x - tail * 0.02 * size, z - 0.15 * size, 1)], m, 0.015, 0.018, (0, y, 0))


def parcel(x=0.0, z=0.0, w=0.4, c=WHITE, ribbon='#ffc21f'):
    h = w * 0.62
    box(w, 0.14, h, enamel(c, rough=0.25), 0.025, 3, loc=(x, 0, z))
    box(w * 1.14, 0.17, h * 0.3, enamel(c, rough=0.25), 0.02, 3, loc=(x, 0, z + h * 0.5))
    box(w * 0.2, 0.19, h * 1.2, enamel(ribbon, rough=0.2), 0.01, 2, loc=(x, 0, z + h * 0.06))
    bow((x, -0.02, z + h * 0.76), ribbon, w * 1.05)


def check(size=1.0, c=WHITE, y=0.0):
    tube([(-0.2 * size, y, -0.01 * size), (-0.05 * size, y, -0.16 * size), (0.22 * size, y, 0.17 * size)], enamel(c, rough=0.2), 0.062 * size, smooth=False)
    for x, z in ((-0.2, -0.01), (0.22, 0.17), (-0.05, -0.16)):
        ball(0.062 * size, enamel(c, rough=0.2), (x * size, y, z * size), seg=20)


def query(size=1.0, x=0.0, z=0.0, c=WHITE):
    m = enamel(c, rough=0.2)
    p = [(-0.13, 0.1), (-0.09, 0.23), (0.02, 0.27), (0.14, 0.2), (0.13, 0.07), (0.03, -0.01), (0.0, -0.1)]
    tube([(x + a * size, 0, z + b * size) for a, b in p], m, 0.06 * size)
    ball(0.06 * size, m, (x - 0.13 * size, 0, z + 0.1 * size), seg=20)
    ball(0.07 * size, m, (x, 0, z - 0.25 * size), seg=20)


def road(c='#ffe08a'):
    """It winds up to what stands at its end."""
    tube([(-0.16, 0, -0.3), (0.18, 0, -0.22), (-0.14, 0, -0.1), (0.1, 0, 0.0)], enamel(c, rough=0.3), 0.045)


def calendar():
    box(0.46, 0.1, 0.42, white(), 0.05, 4, loc=(0, 0, -0.02))
    box(0.47, 0.12, 0.13, enamel('#f0305a', rough=0.25), 0.03, 3, loc=(0, 0, 0.14))
    for s in (-1, 1):
        rod((s * 0.12, -0.03, 0.14), (s * 0.12, -0.03, 0.28), gold(), 0.024)


def flag(x, z, c='#ff4f86'):
    rod((x, 0, z), (x, 0, z + 0.32), white(), 0.018)
    sign([(x + 0.01, z + 0.32, 1), (x + 0.01, z + 0.13, 1), (x + 0.22, z + 0.225, 1)], enamel(c), 0.006, 0.014)


def face(points, r=0.026, c='#2a1a44', y=-0.06):
    for x, z in points:
        ball(r, plain(c, rough=0.2, coat=1), (x, y, z), seg=16)


# The beginning


@badge('first-step', 'common', 'start')
def first_step():
    clay([((0, 0, 0.03), (0.12, 0.05, 0.13)), ((0.02, 0, -0.1), (0.075, 0.05, 0.12)), ((0.03, 0, -0.2), (0.095, 0.05, 0.09))], white(), 0.014, 5)
    for x, z, r in ((-0.12, 0.18, 0.062), (-0.01, 0.235, 0.046), (0.075, 0.225, 0.04), (0.14, 0.18, 0.035), (0.175, 0.12, 0.03)):
        ball(r, white(), (x, 0, z), scale=(1, 0.7, 1), seg=20)


@badge('face', 'common', 'start')
def smile():
    cyl(0.29, 0.1, enamel('#ffd23f', rough=0.15), 0.045, rot=(90, 0, 0))
    face([(-0.1, 0.07), (0.1, 0.07)], 0.036)
    tube([(-0.13, -0.06, -0.05), (0, -0.065, -0.14), (0.13, -0.06, -0.05)], plain('#2a1a44', rough=0.3), 0.022)
    for s in (-1, 1):
        ball(0.035, plain('#ff8a5a', rough=0.6), (s * 0.19, -0.04, -0.03), scale=(1.2, 0.4, 0.8), seg=16)


@badge('named', 'common', 'start')
def named():
    ring(0.095, white(), 0.042, rot=(90, 0, 0))
    tube([(0.1, 0, 0.1), (0.11, 0, -0.08), (0.2, 0, -0.11), (0.25, 0, 0.02), (0.2, 0, 0.17), (0, 0, 0.25), (-0.19, 0, 0.17), (-0.25, 0, 0), (-0.18, 0, -0.18), (0, 0, -0.25), (0.13, 0, -0.22)], white(), 0.042)


@badge('verified', 'rare', 'start')
def verified():
    check(1.15)


@badge('complete', 'rare', 'start')
def complete():
    bust(0, -0.01, 1.0)
    ring(0.3, enamel('#4fe08f', rough=0.2), 0.035, rot=(90, 0, 0))
    cyl(0.1, 0.07, enamel('#17b866', rough=0.2), 0.02, (0.2, -0.05, -0.19), (90, 0, 0))
    tube([(0.155, -0.1, -0.19), (0.19, -0.1, -0.225), (0.25, -0.1, -0.15)], white(), 0.018, smooth=False)


@badge('wanderer', 'common', 'start')
def compass():
    ring(0.27, white(), 0.045, rot=(90, 0, 0))
    for s, c in ((1, '#ff3f5f'), (-1, WHITE)):
        up([(-0.07, 0), (0, s * 0.24, 1), (0.07, 0)], enamel(c, rough=0.2), 0.012, 0.02, rot=(0, 32, 0), corners=True)
    ball(0.04, gold(), (0, -0.05, 0), seg=16)


@badge('here', 'common', 'start')
def pin():
    m = enamel('#ff3f5f', rough=0.12)
    clay([((0, 0, 0.08), (0.2, 0.11, 0.2)), *spine([(0, 0, 0.0), (0, 0, -0.28)], [0.15, 0.018])], m, 0.014, 3)
    ball(0.085, white(), (0, -0.085, 0.09), scale=(1, 0.5, 1))


@badge('quiz-first', 'common', 'start')
def question():
    query(1.05)


@badge('hello', 'common', 'start')
def hello():
    bubble(0, 0.04, 1.1)
    face([(-0.12, 0.05), (0, 0.05), (0.12, 0.05)], 0.036, '#2f6bf5', -0.05)


@badge('giver', 'common', 'start')
def giver():
    parcel(0, -0.08, 0.42)


# People


@badge('heart-10', 'common', 'social')
def one_heart():
    love(size=0.62)


@badge('heart-100', 'rare', 'social')
def hearts():
    love((0.0, -0.02, -0.07), 0.48)
    love((-0.17, 0.02, 0.15), 0.3, '#ffd0dc', -14)
    love((0.18, 0.02, 0.14), 0.3, '#ffd0dc', 14)


@badge('liked-50', 'rare', 'social')
def noticed():
    sign([(-0.32, 0, 1), (-0.16, 0.15), (0, 0.19), (0.16, 0.15), (0.32, 0, 1), (0.16, -0.15), (0, -0.19), (-0.16, -0.15)])
    cyl(0.125, 0.05, enamel('#3a1f78', rough=0.12), 0.015, (0, -0.06, 0), (90, 0, 0))
    love((0, -0.09, 0.0), 0.17, '#ff4f74')


@badge('match-1', 'common', 'social')
def match():
    love((-0.1, 0.02, 0.04), 0.42, '#ffc21f', -12)
    love((0.1, -0.03, -0.04), 0.42, WHITE, 12)


@badge('match-25', 'epic', 'social')
def arrowed():
    love(size=0.54)
    g = gold()
    rod((-0.36, -0.1, -0.2), (0.34, -0.1, 0.2), g, 0.022)
    up([(0.36, 0.22, 1), (0.24, 0.21, 1), (0.3, 0.1, 1)], g, 0.01, 0.016, (0, -0.1, 0))
    for t in (0, 0.07):
        for s in (-1, 1):
            rod((-0.34 + t, -0.1, -0.19 + t * 0.57), (-0.4 + t + (0.02 if s > 0 else 0.07), -0.1, -0.19 + t * 0.57 + s * 0.07 - 0.03), g, 0.016)


@badge('talker', 'rare', 'social')
def talker():
    bubble(-0.08, 0.1, 0.74, '#ffc21f', -1, 0.02)
    bubble(0.08, -0.08, 0.8, WHITE, 1, -0.06)
    face([(0, -0.08), (0.08, -0.08), (0.16, -0.08)], 0.025, '#d8104a', -0.11)


@badge('quick', 'rare', 'social')
def bolt():
    up([(0.06, 0.32), (-0.19, -0.04), (-0.02, -0.04), (-0.07, -0.32), (0.19, 0.06), (0.02, 0.06)], enamel('#ffd23f', rough=0.15), 0.03, 0.025, corners=True)


@badge('nightowl', 'rare', 'social')
def owl():
    m = plain('#7a4df0', rough=0.5)
    clay([((0, 0, -0.03), (0.24, 0.1, 0.25)), *[q for s in (-1, 1) for q in spine([(s * 0.15, 0, 0.14), (s * 0.21, 0, 0.29)], [0.07, 0.02], 0.5)]], m, 0.014, 3)
    clay([((0, -0.07, -0.15), (0.13, 0.04, 0.11))], enamel('#d9c8ff', rough=0.4), 0.012, 2)
    for s in (-1, 1):
        cyl(0.1, 0.05, white(), 0.02, (s * 0.095, -0.1, 0.06), (90, 0, 0))
        ball(0.055, plain('#1f1238', rough=0.1, coat=1), (s * 0.09, -0.12, 0.06), scale=(1, 0.5, 1), seg=20)
        ball(0.018, glow('#fff', 1.5), (s * 0.09 - 0.02, -0.15, 0.085), seg=10)
    clay(spine([(0, -0.13, 0.0), (0, -0.14, -0.07)], [0.035, 0.01]), enamel('#ffb02e'), 0.01, 1)


@badge('magnet', 'epic', 'social')
def magnet():
    arc = [(0.2 * math.cos(a * D), 0, 0.06 + 0.2 * math.sin(a * D)) for a in range(0, 181, 20)]
    e = empty((0, 0, 0), (0, 180, 0))
    tube([(0.2, 0, -0.12), *arc, (-0.2, 0, -0.12)], white(), 0.075, parent=e)
    for s in (-1, 1):
        cyl(0.08, 0.13, plain('#3a2a5a', rough=0.25, coat=1), 0.015, (s * 0.2, 0, -0.18), parent=e)
    for x, z in ((-0.0, 0.2), (0.0, 0.04)):
        love((x, -0.02, z), 0.13, '#ffc21f')


@badge('famous', 'legend', 'social')
def famous():
    up([star(0.33, 0.15)], enamel('#ffd23f', rough=0.12), 0.04, 0.035, (0, 0, -0.01), corners=True)
    m = plain('#1f1238', rough=0.08, coat=1)
    for s in (-1, 1):
        clay([((s * 0.085, -0.09, 0.02), (0.07, 0.02, 0.05))], m, 0.01, 2)
    rod((-0.15, -0.09, 0.045), (0.15, -0.09, 0.045), m, 0.014)
    tube([(-0.05, -0.085, -0.08), (0, -0.09, -0.1), (0.05, -0.085, -0.08)], m, 0.012)


# Games


@badge('quiz-win', 'common', 'game')
def idea():
    clay([((0, 0, 0.08), (0.19, 0.12, 0.19)), *spine([(0, 0, 0), (0, 0, -0.1)], [0.13, 0.085])], plain('#ffe05a', rough=0.1, coat=1, emit='#ffc93a', es=0.35), 0.014, 4)
    for z in (-0.15, -0.2, -0.25):
        cyl(0.085 - (0.02 if z < -0.22 else 0), 0.04, silver(), 0.015, (0, 0, z), segs=32)
    for a in (20, 60, 120, 160):
        rod((0.25 * math.cos(a * D), 0, 0.08 + 0.25 * math.sin(a * D)), (0.31 * math.cos(a * D), 0, 0.08 + 0.31 * math.sin(a * D)), white(), 0.018)


@badge('quiz-25', 'epic', 'game')
def scholar():
    m = plain('#2a1d5c', rough=0.3, coat=0.7)
    clay([((0, 0, -0.06), (0.16, 0.1, 0.11))], m, 0.014, 2)
    up([(-0.34, 0.07), (0, 0.22), (0.34, 0.07), (0, -0.08)], white(), 0.02, 0.022, (0, -0.06, 0), corners=True)
    tube([(0.0, -0.1, 0.08), (0.24, -0.12, 0.02), (0.25, -0.12, -0.16)], gold(), 0.018)
    clay([((0.25, -0.12, -0.2), (0.04, 0.03, 0.07))], gold(), 0.01, 1)


@badge('perfect', 'epic', 'game')
def flawless():
    gem((0, 0, 0.03), (10, 0, 8), 0.62)
    sparkle([(-0.26, -0.2, 0.2), (0.27, -0.2, -0.1)], '#ffffff', 0.08)


@badge('streak-5', 'rare', 'game')
def five():
    for i, c in enumerate(('#ffffff', '#fff0b8', '#ffe27a', '#ffd23f', '#ffb81f')):
        a = (200 - i * 55) * D
        r = 0.09 + i * 0.011
        up([star(r, r * 0.48)], enamel(c, rough=0.15), 0.02, 0.018, (0.21 * math.cos(a), 0, 0.21 * math.sin(a) - 0.04), corners=True)


@badge('ludo-win', 'common', 'game')
def one_pawn():
    pawn('#ffc01f', loc=(0, 0, -0.31), scale=0.55)


@badge('ludo-25', 'epic', 'game')
def king_pawn():
    pawn('#f0392e', loc=(0, 0, -0.32), scale=0.48)
    up([(-0.13, 0), (0.13, 0), (0.17, 0.15), (0.07, 0.08), (0, 0.19), (-0.07, 0.08), (-0.17, 0.15)], gold(), 0.04, 0.014, (0, -0.02, 0.19), corners=True)


@badge('comeback', 'rare', 'game')
def comeback():
    tube([(0.24, 0, -0.18), (-0.02, 0, -0.25), (-0.22, 0, -0.1), (-0.18, 0, 0.12), (0.03, 0, 0.17)], white(), 0.055)
    up([(0.02, 0.33, 1), (0.3, 0.16, 1), (0.02, 0.0, 1)], white(), 0.03, 0.025)
    ball(0.055, white(), (0.24, 0, -0.18), seg=16)


@badge('three-six', 'rare', 'game')
def sixes():
    for x, z, a in ((-0.15, -0.13, -8), (0.16, -0.11, 10), (0.0, 0.16, 4)):
        die(6, 6, 6, (x, 0.02, z - 0.14), (90, a, 0), 0.27).location = (x, 0.14, z)


@badge('contender', 'rare', 'game')
def swords():
    for s in (-1, 1):
        e = empty((0, -0.03 * s, 0), (0, s * 42, 0))
        up([(-0.035, -0.1), (0.035, -0.1), (0.035, 0.3), (0, 0.36), (-0.035, 0.3)], silver(), 0.006, 0.014, corners=True, parent=e)
        rod((-0.1, 0, -0.13), (0.1, 0, -0.13), gold(), 0.028, parent=e)
        rod((0, 0, -0.14), (0, 0, -0.28), enamel('#f0305a'), 0.026, parent=e)
        ball(0.04, gold(), (0, 0, -0.31), parent=e, seg=16)


@badge('champion', 'legend', 'game')
def cup():
    trophy((0, 0, -0.3), scale=0.58)


@badge('path-ludo', 'epic', 'game')
def ludo_path():
    road()
    pawn('#2fb350', loc=(0.06, -0.02, 0.0), scale=0.3)


@badge('path-ludo2', 'epic', 'game')
def duel_path():
    road()
    pawn('#f0392e', loc=(-0.12, -0.02, 0.02), scale=0.28)
    pawn('#3577f2', loc=(0.14, -0.04, 0.0), scale=0.28)


@badge('path-quiz', 'epic', 'game')
def quiz_path():
    road()
    query(0.58, 0.04, 0.17)


# Generosity


@badge('gift-10', 'common', 'gift')
def two_parcels():
    parcel(0.02, -0.17, 0.4, '#ff5f86', WHITE)
    parcel(-0.02, 0.1, 0.25, WHITE, '#ffc21f')


@badge('gift-50', 'epic', 'gift')
def sleigh():
    parcel(-0.13, -0.15, 0.27, '#ff5f86', WHITE)
    parcel(0.15, -0.15, 0.27, '#5a8cff', '#ffc21f')
    parcel(0.01, 0.1, 0.25, WHITE, '#f0305a')


@badge('legend-gift', 'legend', 'gift')
def golden_hand():
    g = gold()
    fingers = spine([(-0.22, 0, -0.16), (0.0, 0, -0.22), (0.16, 0, -0.14)], [0.085, 0.09, 0.07])
    for i, (x, z) in enumerate(((0.3, 0.0), (0.27, -0.05), (0.22, -0.11))):
        fingers += spine([(0.1, -0.02 * i, -0.17), (x * 0.85, -0.03 * i, z - 0.08), (x, -0.03 * i, z)], [0.05, 0.042, 0.035])
    fingers += spine([(-0.1, -0.06, -0.16), (-0.04, -0.08, -0.06), (0.02, -0.08, -0.02)], [0.05, 0.042, 0.034])
    clay(fingers, g, 0.013, 3)
    box(0.09, 0.17, 0.2, white(), 0.03, 3, loc=(-0.28, 0, -0.16))
    up([star(0.17, 0.08)], enamel('#ffe05a', rough=0.1), 0.03, 0.025, (0.08, -0.02, 0.15), corners=True)


@badge('got-10', 'common', 'gift')
def received():
    box(0.42, 0.16, 0.22, white(), 0.025, 3, loc=(0, 0, -0.16))
    for s in (-1, 1):
        box(0.2, 0.14, 0.03, enamel('#d8fff2', rough=0.3), 0.01, 2, loc=(s * 0.26, 0, -0.02), rot=(0, s * 34, 0))
    love((0, -0.01, 0.09), 0.34, '#ff4f74')


@badge('got-100', 'epic', 'gift')
def hoard():
    chest('gold', False, (0, 0.05, -0.26), (0, 0, 0), 0.48)


@badge('shelf', 'rare', 'gift')
def shelf():
    w = enamel('#c9772f', rough=0.35)
    for z in (-0.02, -0.25):
        box(0.58, 0.14, 0.045, w, 0.012, 2, loc=(0, 0, z))
    love((-0.16, -0.02, 0.11), 0.21, '#ff4f74')
    up([star(0.11, 0.05)], enamel('#ffd23f', rough=0.15), 0.02, 0.018, (0.14, -0.02, 0.1), corners=True)
    parcel(-0.13, -0.17, 0.14, WHITE, '#f0305a')
    ball(0.075, enamel('#5a8cff', rough=0.15), (0.13, -0.02, -0.155))


@badge('santa', 'rare', 'gift')
def hat():
    red = plain('#f0283c', rough=0.5)
    clay(spine([(0, 0, -0.08), (0.0, 0, 0.1), (0.12, 0, 0.22), (0.26, 0, 0.1)], [0.21, 0.14, 0.075, 0.035]), red, 0.014, 4)
    clay(spine([(-0.22, 0, -0.17), (0, -0.03, -0.19), (0.22, 0, -0.17)], 0.075), plain('#ffffff', rough=0.8), 0.014, 2)
    ball(0.075, plain('#ffffff', rough=0.8), (0.28, -0.02, 0.05))


@badge('star-once', 'common', 'gift')
def shooting():
    for k, (dx, l) in enumerate(((0, 0.36), (-0.09, 0.24), (0.1, 0.24))):
        rod((0.02 + dx * 0.7, 0.01, 0.0 - dx * 0.7), (0.02 + dx * 0.7 - l * 0.72, 0.01, -l * 0.72 - dx * 0.7), enamel(('#ffe9a0', '#ffffff', '#ffffff')[k]), 0.03)
    up([star(0.23, 0.11)], enamel('#ffd23f', rough=0.12), 0.03, 0.028, (0.08, -0.04, 0.08), (0, 14, 0), corners=True)


@badge('whale', 'legend', 'gift')
def spender():
    m = enamel('#3f7bff', rough=0.15)
    body = [((-0.06, 0, -0.09), (0.23, 0.1, 0.16))] + spine([(0.1, 0, -0.12), (0.25, 0, -0.04), (0.29, 0, 0.09)], [0.09, 0.05, 0.035])
    body += spine([(0.28, 0, 0.09), (0.2, 0, 0.17)], [0.035, 0.02]) + spine([(0.28, 0, 0.09), (0.36, 0, 0.15)], [0.035, 0.02])
    clay(body, m, 0.013, 3)
    clay([((-0.08, -0.02, -0.18), (0.19, 0.09, 0.07))], white(), 0.013, 2)
    eye((-0.17, -0.095, -0.07), 0.026)
    gem((-0.06, -0.02, 0.2), (10, 0, 8), 0.26)


# Loyalty


@badge('streak-7', 'common', 'loyal')
def week():
    calendar()
    check(0.55, '#17b866', -0.07)


@badge('streak-30', 'rare', 'loyal')
def month():
    arc = [(0.03 + 0.21 * math.cos(a * D), 0, 0.21 * math.sin(a * D)) for a in range(58, 303, 27)]
    clay(spine(arc, [0.02, 0.05, 0.075, 0.09, 0.097, 0.097, 0.09, 0.075, 0.05, 0.02]), enamel('#fff0b0', rough=0.2), 0.014, 3)
    up([star(0.1, 0.045)], white(), 0.02, 0.016, (0.17, -0.02, 0.02), corners=True)


@badge('streak-100', 'epic', 'loyal')
def fire():
    big = [(0, -0.3), (-0.2, -0.2), (-0.22, 0.0), (-0.1, 0.12), (-0.06, 0.33, 1), (0.1, 0.2), (0.14, 0.04), (0.19, 0.1, 1), (0.23, -0.1), (0.17, -0.24)]
    up([big], enamel('#f0283c', rough=0.15), 0.03, 0.03)
    up([[(x * 0.55, y * 0.55 - 0.12, *c) for x, y, *c in big]], plain('#ffe05a', rough=0.2, coat=1, emit='#ffc21f', es=0.4), 0.03, 0.022, (0, -0.045, 0))


@badge('season', 'rare', 'loyal')
def seasons():
    for a, c in ((45, '#ff9fc4'), (135, '#8fe57a'), (225, '#ffe05a'), (315, '#9ad8ff')):
        clay([((0.145 * math.cos(a * D), 0, 0.145 * math.sin(a * D)), (0.17, 0.05, 0.115), (0, -a, 0))], enamel(c, rough=0.2), 0.014, 2)
    ball(0.075, white(), (0, -0.045, 0))


@badge('wheel-10', 'common', 'loyal')
def spins():
    bulb_wheel((0, 0, 0), (90, 0, 0), 0.56)


@badge('jackpot', 'epic', 'loyal', ground=WINE)
def jackpot():
    seven = [(-0.2, 0.25), (0.2, 0.25), (0.2, 0.13), (0.0, -0.27), (-0.14, -0.27), (0.05, 0.11), (-0.2, 0.11)]
    sign(seven, corners=True, loc=(0, -0.03, 0.01))
    sparkle([(-0.24, -0.1, -0.1), (0.22, -0.1, -0.12)], '#ffd23f', 0.11)


@badge('invite-1', 'common', 'loyal')
def invitation():
    up([rounded(0.54, 0.38, 0.04)], white(), 0.02, 0.02, corners=True)
    up([(-0.26, 0.18, 1), (0.26, 0.18, 1), (0.03, -0.05), (-0.03, -0.05)], enamel('#ffd9b0', rough=0.3), 0.006, 0.014, (0, -0.05, 0))
    love((0, -0.08, -0.02), 0.2, '#f0305a')


@badge('invite-10', 'epic', 'loyal', 1.08, WINE)
def friends():
    bust(-0.19, 0.05, 0.82, '#5ac8ff', 0.03)
    bust(0.19, 0.05, 0.82, '#ffb02e', 0.03)
    bust(0, -0.05, 1.1, WHITE, -0.05)


@badge('invite-50', 'legend', 'loyal')
def neighbourhood():
    for x, w, h, c, roof, y in ((-0.19, 0.19, 0.22, '#ffe7c4', '#f0305a', 0.02), (0.19, 0.19, 0.26, '#d9ecff', '#3f7bff', 0.02), (0.0, 0.23, 0.33, WHITE, '#6a3df0', -0.05)):
        box(w, 0.1, h, enamel(c, rough=0.3), 0.01, 2, loc=(x, y, -0.24 + h / 2))
        up([(x - w * 0.68, -0.25 + h), (x + w * 0.68, -0.25 + h), (x, -0.13 + h)], enamel(roof, rough=0.2), 0.05, 0.014, (0, y, 0), corners=True)
        box(w * 0.3, 0.02, w * 0.34, glow('#ffc21f', 1), 0.004, 1, loc=(x, y - 0.055, -0.25 + h * 0.62))
    love((0, -0.12, -0.18), 0.13, '#f0305a')


@badge('year', 'epic', 'loyal', 1.12, DUSK)
def anniversary():
    for r, z, h, c in ((0.25, -0.17, 0.17, '#ff5f96'), (0.17, -0.01, 0.15, WHITE)):
        cyl(r, h, enamel(c, rough=0.25), 0.03, (0, 0.05, z))
    for x, y, z, a in around(9, 0.25, -0.1):
        ball(0.036, white(), (x, y + 0.05, z), seg=14)
    rod((0, 0.05, 0.06), (0, 0.05, 0.2), enamel('#5ac8ff'), 0.025)
    flame((0, 0.05, 0.255), 0.05)


@badge('founder', 'legend', 'loyal', 1.12, DUSK)
def sunrise():
    sun = plain('#ffd23f', rough=0.15, coat=1, emit='#ffb81f', es=0.4)
    up([[(0.19 * math.cos(a * D), 0.19 * math.sin(a * D)) for a in range(0, 181, 10)]], sun, 0.03, 0.025, (0, 0, -0.08), corners=True)
    for a in range(10, 171, 32):
        rod((0.245 * math.cos(a * D), 0, -0.06 + 0.245 * math.sin(a * D)), (0.335 * math.cos(a * D), 0, -0.06 + 0.335 * math.sin(a * D)), sun, 0.028)
    for z, w in ((-0.16, 0.3), (-0.235, 0.22), (-0.305, 0.12)):
        rod((-w, 0, z), (w, 0, z), white(), 0.026)
