"""The boards of chess, ludo and nard, seen from above. A field is one unit wide."""

import random

from lib import *


def toplight(size, key=1.0, warm='#ffe6c4'):
    # soft window from the upper left, cool fill from the right
    area((-size * 1.15, size * 1.2, size * 1.15), (0, 0, 0), size * 0.55, size * size * 78 * key, warm)
    area((size * 1.3, -size * 0.3, size * 0.9), (0, 0, 0), size * 0.8, size * size * 9 * key, '#c3c8ff')


def top(w, h):
    camera((0, 0, 60), (0, 0, 0), ortho=max(w, h))


@picture('board-chess')
def draw_chess(_):
    F = 8 + 0.44
    reset(1160, 1160)
    world('#fff0e0', '#8a6a60', 0.55)
    wl = [wood('#f6d3a0', '#e2b378', '#ecc38c', scale=0.55, axis='Y', rough=0.4, coat=0.45, seed=i, grain=0.3) for i in range(5)]
    wd = [wood('#9a5730', '#64341c', '#7d4425', scale=0.55, axis='Y', rough=0.4, coat=0.45, seed=i + 9, grain=0.35) for i in range(5)]
    random.seed(4)
    for r in range(8):
        for c in range(8):
            m = (wd if (r + c) % 2 == 0 else wl)[random.randrange(5)]
            box(0.992, 0.992, 0.2, m, 0.014, 2, loc=(c - 3.5, r - 3.5, -0.1))
    fr = wood('#5a3322', '#331a12', '#47281a', scale=0.35, axis='X', rough=0.34, coat=0.9, seed=3)
    fr2 = wood('#5a3322', '#331a12', '#47281a', scale=0.35, axis='Y', rough=0.34, coat=0.9, seed=5)
    br = brass('#e6b155', 0.25)
    t = 0.22
    for s in (-1, 1):
        box(F, t * 0.86, 0.4, fr, 0.06, 5, loc=(0, s * (4 + t / 2 + 0.015), -0.05))
        box(t * 0.86, F - 0.3, 0.4, fr2, 0.06, 5, loc=(s * (4 + t / 2 + 0.015), 0, -0.05))
        box(8.06, 0.035, 0.1, br, 0.01, 3, loc=(0, s * 4.012, -0.02))
        box(0.035, 8.06, 0.1, br, 0.01, 3, loc=(s * 4.012, 0, -0.02))
    box(F - 0.1, F - 0.1, 0.1, fr, 0, loc=(0, 0, -0.26))
    toplight(9)
    top(F, F)


LUDO = dict(red=('#f0453a', '#c9251f'), green=('#35b455', '#1d8a3d'), yellow=('#ffc42e', '#eaa010'), blue=('#3a7df2', '#1f57cc'))
SEAT = ['red', 'green', 'yellow', 'blue']
ring = [(1, 6), (2, 6), (3, 6), (4, 6), (5, 6), (6, 5), (6, 4), (6, 3), (6, 2), (6, 1), (6, 0), (7, 0), (8, 0)]
R = list(ring)
q = ring
for _ in range(3):
    q = [(14 - r, c) for c, r in q]
    R += q
lanes = [[(k, 7) for k in range(1, 6)]]
for _ in range(3):
    lanes.append([(14 - r, c) for c, r in lanes[-1]])
SAFE = {0, 8, 13, 21, 26, 34, 39, 47}
START = {0: 0, 13: 1, 26: 2, 39: 3}


@picture('board-ludo')
def draw_ludo(_):
    W = 17
    reset(1156, 1156)
    world('#ffeedd', '#7a6670', 0.55)
    X = lambda c: c - 7
    Y = lambda r: 7 - r
    cream = enamel('#fff3dc', rough=0.28)
    en = {k: enamel(v[0], rough=0.25) for k, v in LUDO.items()}
    fe = {k: felt(v[1], scale=9, bump=0.25, sheen=0.3) for k, v in LUDO.items()}
    wd = wood('#8a5230', '#5a3019', '#70401f', scale=0.22, axis='X', rough=0.36, coat=0.7, seed=2)
    br = brass('#e9b758', 0.25)
    # bed and frame
    bed = wood('#7d4a2b', '#4f2a17', '#653a20', scale=0.2, axis='X', rough=0.5, coat=0.3, seed=8)
    box(15.6, 15.6, 0.4, bed, 0, loc=(0, 0, -0.42))
    o = box(17 - 0.06, 17 - 0.06, 1.1, wd, 0.34, 8, loc=(0, 0, -0.35))
    c = box(15.25, 15.25, 3, wd, 0.12, 4, loc=(0, 0, 1.02))
    cut(o, c)
    for s in (-1, 1):
        box(15.32, 0.07, 0.12, br, 0.03, 3, loc=(0, s * 7.63, 0.2))
        box(0.07, 15.32, 0.12, br, 0.03, 3, loc=(s * 7.63, 0, 0.2))
        for t in (-1, 1):  # brass corner studs
            lathe([(0, 0.13, 's'), (0.1, 0.12), (0.17, 0.06), (0.19, 0, 's')], br, loc=(s * 8.06, t * 8.06, 0.2))

    def tile(c, r, m, h=0.16):
        return box(0.93, 0.93, h, m, 0.09, 5, loc=(X(c), Y(r), -0.14 + h / 2))

    def star(x, y, m, r=0.3, z=0.035):
        p = []
        for i in range(10):
            a = (90 + i * 36) * D
            k = r if i % 2 == 0 else r * 0.5
            p.append((k * math.cos(a), k * math.sin(a)))
        curve([p], m, extrude=0.02, bevel=0.022, loc=(x, y, z), smoothpts=False, res=3)

    for i, (c, r) in enumerate(R):
        if i in START:
            k = SEAT[START[i]]
            tile(c, r, en[k])
            star(X(c), Y(r), cream)
        else:
            tile(c, r, cream)
            if i in SAFE:
                star(X(c), Y(r), br)
    for s in range(4):
        for c, r in lanes[s]:
            tile(c, r, en[SEAT[s]])
    # yards: an enamel tray, a felt bed and four turned cups
    cor = [(0, 0), (9, 0), (9, 9), (0, 9)]
    for s in range(4):
        k = SEAT[s]
        cx, cy = X(cor[s][0] + 2.5), Y(cor[s][1] + 2.5)
        o = box(5.82, 5.82, 0.34, en[k], 0.42, 9, loc=(cx, cy, 0.02))
        c = box(4.7, 4.7, 0.6, en[k], 0.0, loc=(cx, cy, 0.35))
        cc = box(4.72, 4.72, 0.8, en[k], 0.36, 8, loc=(cx, cy, 0.47))
        c.hide_render = True
        c.hide_viewport = True
        cut(o, cc)
        box(4.7, 4.7, 0.06, fe[k], 0, loc=(cx, cy, 0.065))
        for fx in (0.287, 0.715):
            for fy in (0.285, 0.717):
                px = cor[s][0] + 3 + (fx - 0.5) * 6 * 0.76
                py = cor[s][1] + 3 + (fy - 0.5) * 6 * 0.76
                x, y = px - 7.5, 7.5 - py
                lathe(
                    [(0.62, 0.09, 's'), (0.66, 0.16), (0.6, 0.2), (0.52, 0.17), (0.47, 0.1), (0.3, 0.075), (0, 0.07)], cream, loc=(x, y, 0)
                )
                tube(
                    circle(0.63, 0.11, 12),
                    br,
                    0.035,
                    loc=(x, y, 0),
                    cyclic=True,
                )
    # the home: four enamel petals under a brass rose
    for s, (k, a) in enumerate([('red', 180), ('green', 90), ('yellow', 0), ('blue', 270)]):
        p = [(0.06, 0, 1), (1.44, -1.36, 1), (1.44, 1.36, 1)]
        curve(
            [[(x * math.cos(a * D) - y * math.sin(a * D), x * math.sin(a * D) + y * math.cos(a * D)) for x, y, _ in p]],
            en[k],
            extrude=0.06,
            bevel=0.045,
            loc=(0, 0, -0.02),
            smoothpts=False,
        )
    lathe([(0, 0.24, 's'), (0.3, 0.23), (0.46, 0.17), (0.52, 0.08, 's'), (0.52, 0, 's')], br)
    star(0, 0, cream, r=0.3, z=0.25)
    toplight(17)
    top(W, W)


@picture('board-nard')
def draw_nard(_):
    W, H = 14.41, 12.54
    reset(1440, 1254)
    world('#ffe9cf', '#6a4a48', 0.5)
    X = lambda x: x - W / 2
    Y = lambda y: H / 2 - y
    wd = wood('#7c4627', '#4a2412', '#613418', scale=0.25, axis='X', rough=0.35, coat=0.8, seed=2)
    fl = felt('#1f6a55', '#14503f', scale=14, bump=0.35, sheen=0.35)
    br = brass('#e6b155', 0.26)
    bone = wood('#f6dfb4', '#e3c18a', '#eed09c', scale=0.5, axis='Y', rough=0.35, coat=0.6, seed=1, grain=0.2)
    ox = wood('#a8432c', '#74241a', '#8f3321', scale=0.5, axis='Y', rough=0.35, coat=0.6, seed=3, grain=0.3)
    o = box(W - 0.03, H - 0.03, 1, wd, 0.22, 7, loc=(0, 0, -0.12))
    for x0, x1, y0, y1 in ((0.32, 6.32, 0.32, 12.22), (7.27, 13.27, 0.32, 12.22), (13.33, 14.03, 0.32, 6.15), (13.33, 14.03, 6.39, 12.22)):
        c = box(x1 - x0, y1 - y0, 2, wd, 0.07, 3, loc=(X((x0 + x1) / 2), Y((y0 + y1) / 2), 1.0))
        cut(o, c)
    for x0 in (0.32, 7.27):
        box(6, 11.9, 0.04, fl, 0, loc=(X(x0 + 3), 0, 0.0))
        for s in (-1, 1):
            box(6.02, 0.035, 0.06, br, 0.01, 2, loc=(X(x0 + 3), s * 5.94, 0.36))
        for xx in (x0, x0 + 6):
            box(0.035, 11.9, 0.06, br, 0.01, 2, loc=(X(xx), 0, 0.36))
    box(0.7, 11.9, 0.04, felt('#3a1f18', '#2a140f', scale=14, bump=0.3), 0, loc=(X(13.68), 0, 0.0))
    for n in range(12):
        x = 0.32 + n + 0.5 if n < 6 else 0.32 + n + 0.95 + 0.5
        for topr in (True, False):
            m = [bone, ox][n % 2 if topr else (n + 1) % 2]
            L = 5.1 * 0.94
            s = -1 if topr else 1
            y0 = Y(0.34) if topr else Y(12.2)
            curve(
                [[(-0.44, 0), (0.44, 0), (0.0, s * L)][:: (1 if s > 0 else -1)]],
                m,
                extrude=0.02,
                bevel=0.018,
                loc=(X(x), y0, 0.045),
                smoothpts=False,
            )
            i = curve(
                [[(-0.30, s * 0.09), (0.30, s * 0.09), (0, s * (L - 0.62))]],
                br,
                extrude=0.0,
                bevel=0.013,
                loc=(X(x), y0, 0.082),
                smoothpts=False,
                fill='NONE',
            )
    # bar: brass inlay and hinges
    for dx in (-0.13, 0.13):
        box(0.03, H - 0.5, 0.03, br, 0.006, 2, loc=(X(6.795 + dx), 0, 0.385))
    for i in range(38):
        y = 0.45 + i * 0.31
        curve(
            [[(-0.075, -0.1), (0.075, -0.1), (0, 0.1)]] if i % 2 else [[(-0.075, 0.1), (0.075, 0.1), (0, -0.1)]],
            bone if i % 2 else br,
            extrude=0.004,
            bevel=0.004,
            loc=(X(6.795), Y(y), 0.384),
            smoothpts=False,
        )
    for f in (0.22, 0.78):
        box(0.5, 0.7, 0.06, br, 0.05, 4, loc=(X(6.795), Y(H * f), 0.4))
        tube([(X(6.795), Y(H * f - 0.33), 0.44), (X(6.795), Y(H * f + 0.33), 0.44)], br, 0.06)
        for dx in (-0.16, 0.16):
            for dy in (-0.22, 0.22):
                ball(0.035, brass('#b98432', 0.3), (X(6.795 + dx), Y(H * f + dy), 0.435))
    toplight(14)
    top(W, H)
