"""What games are played on and with, seen from above: wheel, pitch, discs, checkers, and the tables under the boards."""

import random

from chess import ebony, ivory
from lib import *
from toys import *


def checker_stuff(name):
    return ivory(1) if 'ivory' in name else ebony(1)


def from_above(ortho, key, fill, z=0):
    """The light and camera of what lies on a board."""
    area((-1.8, 1.9, 2.6 + z), (0, 0, z), 1.3, key, '#ffe6c4')
    area((2.4, -1.2, 1.6 + z), (0, 0, z), 1.2, fill, '#b9c0ff')
    camera((0, 0, 9), (0, 0, 0), ortho=ortho)


@picture('checker-ivory', 'checker-ebony')
def draw_checker(name):
    sprite(192)
    m = checker_stuff(name)
    lathe([(0, 0, 's'), (0.44, 0, 's'), (0.5, 0.05), (0.5, 0.14), (0.45, 0.2), (0.38, 0.21), (0.33, 0.17, 's'), (0, 0.165, 's')], m)
    tube(circle(0.335, 0.178), brass(GOLD, 0.22), 0.014, cyclic=True)
    lathe([(0, 0.2, 's'), (0.1, 0.195), (0.16, 0.165, 's')], m)
    from_above(1.04, 75, 14)


@picture('checker-ivory-edge', 'checker-ebony-edge')
def draw_checker_edge(name):
    sprite(192, 64)
    cyl(0.47, 0.24, checker_stuff(name), 0.07, (0, 0, 0.14))
    tube(circle(0.473, 0.14), brass(GOLD), 0.012, cyclic=True)
    toy_lights(0.9)
    see(1.0, 0, 0.14)


@picture('cube')
def draw_cube(_):
    sprite(192)
    box(0.9, 0.9, 0.9, enamel('#fff3da', rough=0.25), 0.14, 8, loc=(0, 0, 0.45))
    from_above(1.0, 90, 18, z=0.5)


@picture('wheel-rim')
def draw_wheel_rim(_):
    # seen from the front: the rail, and apart from it the hub and the needle
    W = 1000
    reset(W, W)
    world('#ffeedd', '#5a4a90', 0.6)
    g = brass('#ffbe48', 0.2)
    S = 's'
    m = enamel('#3a1d9c', rough=0.22)
    lathe(
        [
            (42.4, 0, S),
            (42.4, 3.4, S),
            (43.2, 4.4),
            (43.9, 3.4, S),
            (44.0, 2.6, S),
            (47.0, 2.6, S),
            (47.1, 3.4, S),
            (48.2, 4.8),
            (49.6, 3.2),
            (50, 0, S),
        ],
        g,
        segs=256,
    )
    lathe([(43.7, 2.7, S), (45.5, 3.0), (47.3, 2.7, S)], m, segs=256)
    for i in range(16):
        a = (90 - i * 22.5) * D
        x, y = 45.4 * math.cos(a), 45.4 * math.sin(a)
        lathe([(1.9, 3, S), (1.85, 3.9), (1.45, 3.9, S), (1.4, 3, S)], g, loc=(x, y, 0), segs=48)
        ball(1.38, plain('#fff3d0', rough=0.2, coat=1, emit='#ffdf9a', es=1.1), (x, y, 3.4), seg=32)
    area((-55, 60, 75), (0, 0, 0), 55, 260000, '#ffe6c4')
    area((70, -20, 50), (0, 0, 0), 45, 50000, '#b9c0ff')
    camera((0, 0, 200), (0, 0, 0), ortho=100)


@picture('wheel-face')
def draw_wheel_face(_):
    W = 900
    reset(W, W, vt='Standard', look='None')
    world('#ffffff', '#ffffff', 1.0)
    g = brass('#ffc658', 0.25)
    pal = dict(violet='#6a36f2', blue='#1f74ff', gold='#ffbf2b', ember='#ff4a5f')
    seq = ['violet', 'blue', 'gold', 'violet', 'blue', 'gold', 'ember', 'blue']
    for i, c in enumerate(seq):
        a0 = (90 - i * 45 + 22.5) * D - 0.0
        a1 = (90 - i * 45 - 22.5) * D
        n = 24
        R = 49.6
        m = plain(pal[c], rough=0.5)
        # a shallow dish: darker towards the rail by its own shade
        v = []
        f = []
        K = 12
        for k in range(K + 1):
            r = 8 + (R - 8) * k / K
            z = -5 * math.sin(math.pi * k / K) * 0.7
            for j in range(n + 1):
                a = a0 + (a1 - a0) * j / n
                v.append((r * math.cos(a), r * math.sin(a), z - 1.6 * math.sin(math.pi * j / n) * (k / K)))
        for k in range(K):
            for j in range(n):
                q = k * (n + 1) + j
                f.append((q, q + n + 1, q + n + 2, q + 1))
        mesh(v, f, m, smooth=True)
        tube([(9 * math.cos(a0), 9 * math.sin(a0), 0.6), (49.5 * math.cos(a0), 49.5 * math.sin(a0), 0.6)], g, 0.55)
        ball(1.25, g, (46.2 * math.cos(a0), 46.2 * math.sin(a0), 1.0), seg=32)
    lathe([(49.2, -3, 's'), (49.2, 7, 's'), (50.5, 7, 's')], plain('#1b1050', rough=0.8), segs=256)
    camera((0, 0, 200), (0, 0, 0), ortho=100)


@picture('wheel-needle')
def draw_wheel_needle(_):
    sprite(200, 220)
    g = brass('#ffc44d', 0.16)
    p = [(11 * math.cos(a * D), 25 + 11 * math.sin(a * D)) for a in range(-22, 203, 12)] + [(-1.2, 6), (1.2, 6)]
    P = [(x / 40, y / 40) for x, y in p]
    curve([P], g, extrude=0.01, bevel=0.13, loc=(0, 0, 0.14), smoothpts=False, res=10)
    lathe([(0, 0.42, 's'), (0.1, 0.4), (0.17, 0.33), (0.19, 0.25, 's')], enamel('#ff3f66', rough=0.12), loc=(0, 25 / 40, 0))
    area((-1.8, 2.6, 2.6), (0, 0.5, 0), 1.1, 85, '#ffe6c4')
    area((2.4, -1.2, 1.6), (0, 0, 0), 1.2, 26, '#c9cfff')
    area((0, -2.5, 1.4), (0, 0.4, 0), 1, 16, '#ffd9a0')
    camera((0, 0.5, 9), (0, 0.5, 0), ortho=1.2)


@picture('wheel-hub')
def draw_wheel_hub(_):
    sprite(256)
    g = brass('#ffbe48', 0.2)
    lathe(
        [
            (0, 0.0, 's'),
            (0.48, 0, 's'),
            (0.5, 0.05),
            (0.49, 0.13),
            (0.44, 0.18, 's'),
            (0.4, 0.17, 's'),
            (0.38, 0.12, 's'),
            (0, 0.12, 's'),
        ],
        g,
        segs=128,
    )
    lathe([(0, 0.26, 's'), (0.2, 0.235), (0.33, 0.17), (0.375, 0.12, 's')], enamel('#4a22c9', rough=0.18), segs=128)
    for r in (0.2, 0.12):
        tube(
            [(r * math.cos(a * math.pi / 8), r * math.sin(a * math.pi / 8), 0.235 if r > 0.15 else 0.255) for a in range(16)],
            g,
            0.014,
            cyclic=True,
        )
    ball(0.045, g, (0, 0, 0.26))
    area((-1.8, 1.9, 2.6), (0, 0, 0), 1.1, 80, '#ffe6c4')
    area((2.4, -1.2, 1.6), (0, 0, 0), 1.2, 16, '#b9c0ff')
    camera((0, 0, 9), (0, 0, 0), ortho=1.03)


@picture('pitch')
def draw_pitch(_):
    # a table-top pitch, 1 by 1.6, seen from above; margins .1 at the sides and .14 behind the goals
    W, H = 12.0, 18.8
    reset(780, 1222)
    world('#fff4e4', '#5a6a70', 0.55)
    wd = wood('#8a5230', '#54301a', '#6b3d20', scale=0.22, axis='Y', rough=0.36, coat=0.7, seed=2)
    o = box(W - 0.05, H - 0.05, 1.2, wd, 0.4, 8, loc=(0, 0, -0.2))
    c = box(10.1, 16.1, 3, wd, 0.35, 6, loc=(0, 0, 1.25))
    cut(o, c)
    for s in (-1, 1):
        c = box(3.36, 1.7, 3, wd, 0.2, 4, loc=(0, s * 8.2, 1.25))
        cut(o, c)
    g1 = felt('#3fae4f', '#2c8f3d', scale=10, bump=0.4, sheen=0.25)
    g2 = felt('#56c163', '#3fa450', scale=10, bump=0.4, sheen=0.25)
    for i in range(12):
        y = -8.05 + i * 16.1 / 12
        mesh(
            [(-5.1, y, -0.2), (5.1, y, -0.2), (5.1, y + 16.1 / 12, -0.2), (-5.1, y + 16.1 / 12, -0.2)],
            [(0, 1, 2, 3)],
            g1 if i % 2 else g2,
        )
    for s in (-1, 1):
        mesh(
            [(-1.7, s * 8.04, -0.21), (1.7, s * 8.04, -0.21), (1.7, s * 9.06, -0.21), (-1.7, s * 9.06, -0.21)][::s],
            [(0, 1, 2, 3)],
            felt('#1d3b2a', '#142a1e', scale=10),
        )
    L = plain('#f3fff0', rough=0.9)

    def line(p, cy=False):
        tube([(x, y, -0.2) for x, y in p], L, 0.035, cyclic=cy, smooth=False)

    line([(-4.8, -7.8), (4.8, -7.8), (4.8, 7.8), (-4.8, 7.8)], True)
    line([(-4.8, 0), (4.8, 0)])
    tube([(1.4 * math.cos(a * math.pi / 12), 1.4 * math.sin(a * math.pi / 12), -0.2) for a in range(24)], L, 0.035, cyclic=True)
    cyl(0.1, 0.04, L, 0.01, (0, 0, -0.19))
    for s in (-1, 1):
        line([(-2.7, s * 7.8), (-2.7, s * 5.4), (2.7, s * 5.4), (2.7, s * 7.8)])
        line([(-1.9, s * 7.8), (-1.9, s * 6.9), (1.9, s * 6.9), (1.9, s * 7.8)])
        cyl(0.08, 0.04, L, 0.01, (0, s * 6.1, -0.19))
        tube([(1.2 * math.sin(a * D), s * (6.1 - 1.2 * math.cos(a * D)), -0.2) for a in range(-54, 55, 9)], L, 0.035)
        wht = enamel('#ffffff', rough=0.2)
        tube([(-1.6, s * 7.95, 0.2), (-1.6, s * 8.9, 0.2), (1.6, s * 8.9, 0.2), (1.6, s * 7.95, 0.2)], wht, 0.09, smooth=False)
        for k in range(-7, 8):
            tube([(k * 0.22, s * 8.0, 0.12), (k * 0.22, s * 8.88, 0.1)], plain('#dfe8f5', rough=0.7), 0.012)
        for k in range(5):
            tube([(-1.55, s * (8.05 + k * 0.2), 0.11), (1.55, s * (8.05 + k * 0.2), 0.11)], plain('#dfe8f5', rough=0.7), 0.012)
    br = brass('#e9b758', 0.25)
    for x in (-1, 1):
        for y in (-1, 1):
            lathe([(0, 0.2, 's'), (0.12, 0.18), (0.2, 0.1), (0.22, 0, 's')], br, loc=(x * 5.5, y * 8.85, 0.4))
    area((-12, 13, 17), (0, 0, 0), 11, 9500, '#ffe9cc')
    area((17, -4, 12), (0, 0, 0), 10, 1700, '#b9c0ff')
    camera((0, 0, 60), (0, 0, 0), ortho=H)


@picture('disc-blue', 'disc-red')
def draw_disc(name):
    sprite(160)
    disc('#2f6bf5' if name == 'disc-blue' else '#ee2f4e', mark='star' if name == 'disc-blue' else 'shield')
    from_above(1.04, 80, 16)


@picture('ball-above')
def draw_ball_above(_):
    sprite(128)
    football(0.5, (0, 0, 0.5), (10, 15, 0))
    from_above(1.04, 90, 20, z=0.5)


@picture('table', 'table-day')
def draw_table(w):
    day = 'day' in w
    reset(585, 1266, transparent=False)
    world('#fff6ea' if day else '#4a4a8a', '#c0a890' if day else '#2a1a30', 0.9 if day else 0.25)
    _W, H = 9.0, 19.5
    for i in range(5):
        m = (
            wood('#c99a68', '#a87644', '#b98754', scale=0.16, axis='Y', rough=0.5, coat=0.2, seed=i * 3 + 1)
            if day
            else wood('#7a4a30', '#4a2818', '#5f3722', scale=0.16, axis='Y', rough=0.42, coat=0.5, seed=i * 3 + 1)
        )
        box(1.92, H + 2, 0.4, m, 0.05, 3, loc=((i - 2) * 1.95, 0, -0.2))
    random.seed(11)
    lf = plain('#2a5a30', rough=0.8)
    for k in range(26):  # a branch over the veranda throws its shadow on the table
        t = k / 25
        x = -5.5 + t * 9
        y = 9.5 - t * 4.5 + random.uniform(-2.2, 2.2)
        o = curve(
            [[(0, -0.9, 1), (0.36, -0.1), (0, 1.0, 1), (-0.36, -0.1)]],
            lf,
            extrude=0.01,
            bevel=0.005,
            loc=(x - 3.6, y + 3.9, 5 + random.uniform(-0.6, 0.6)),
            rot=(random.uniform(-30, 30), random.uniform(-30, 30), random.uniform(0, 360)),
            scale=random.uniform(0.8, 1.4),
        )
        o.visible_camera = False
    l = bpy.data.lights.new('s', 'SUN')
    l.energy = 4.2 if day else 1.5
    l.angle = 0.09
    l.color = hexc('#fff0d6' if day else '#ffc98a')[:3]
    o = bpy.data.objects.new('s', l)
    bpy.context.collection.objects.link(o)
    d = Vector((3.6, -3.9, -5))
    o.rotation_euler = d.to_track_quat('-Z', 'Y').to_euler()
    if not day:
        area((-1, 2, 7), (0, 0, 0), 2.5, 620, '#ffb468')
    camera((0, 0, 60), (0, 0, 0), ortho=H)


@picture('rug', 'rug-day')
def draw_rug(w):
    day = 'day' in w
    reset(585, 1266, transparent=False)
    world('#fff6ea' if day else '#4a4a8a', '#c0a890' if day else '#2a1a30', 0.8 if day else 0.28)
    W, H = 9.0, 19.5
    cr, nv, go, bo, te = [felt(a, scale=26, bump=0.9, sheen=0.2) for a in ('#8e2330', '#1f2a5c', '#d99a3a', '#f0dcb8', '#1d6a66')]
    box(W + 2, H + 2, 0.2, cr, 0, loc=(0, 0, -0.1))

    def step(r, n, x, y, m, z):
        u = r / n
        q = []
        for i in range(n):
            q += [(u * (n - i), u * i), (u * (n - i), u * (i + 1))]
        P = q + [(-b_, a_) for a_, b_ in q] + [(-a_, -b_) for a_, b_ in q] + [(b_, -a_) for a_, b_ in q]
        mesh([(a_ + x, b_ * 1.15 + y, z) for a_, b_ in P], [tuple(range(len(P)))], m)

    for j in range(-5, 6):
        for i in range(-3, 4):
            x = i * 3.0 + (1.5 if j % 2 else 0)
            y = j * 2.0
            for r, n, m, z in (
                (1.35, 9, nv, 0.004),
                (1.12, 8, go, 0.008),
                (0.98, 7, te if j % 2 else cr, 0.012),
                (0.6, 5, bo, 0.016),
                (0.42, 4, nv, 0.02),
                (0.2, 2, go, 0.024),
            ):
                step(r, n, x, y, m, z)
    area((-6, 9, 12), (0, 0, 0), 5, 5200 if day else 900, '#fff0d6' if day else '#ffb870')
    if not day:
        area((0, 1, 8), (0, 0, 0), 3, 700, '#ffb468')
    camera((0, 0, 60), (0, 0, 0), ortho=H)
