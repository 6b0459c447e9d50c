"""The boards of chess and nard and the tray of dice, seen from above. A field is one unit wide."""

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


@picture('dice-tray')
def draw_dice_tray(_):
    # room for five dice side by side, each one unit wide, and a little above them
    W, H, rim = 6.9, 2.1, 0.27
    reset(1380, 420)
    world('#ffeedd', '#7a6670', 0.55)
    wd = wood('#8a5230', '#5a3019', '#70401f', scale=0.5, axis='X', rough=0.36, coat=0.7, seed=3)
    br = brass('#e9b758', 0.25)
    frame = box(W - 0.03, H - 0.03, 0.8, wd, 0.3, 9, loc=(0, 0, 0))
    bed = box(W - 2 * rim, H - 2 * rim, 2, wd, 0.2, 8, loc=(0, 0, 1.0))
    cut(frame, bed)
    box(W - 2 * rim - 0.02, H - 2 * rim - 0.02, 0.06, felt('#15a08a', '#0b6f62', scale=16, bump=0.3, sheen=0.35), 0.02, loc=(0, 0, 0.02))
    # a thread of brass around the felt
    x, y, r = W / 2 - rim * 0.62, H / 2 - rim * 0.62, 0.2
    corners = [(x - r, y - r, 0), (-x + r, y - r, 90), (-x + r, -y + r, 180), (x - r, -y + r, 270)]
    arc = [(cx + r * math.cos((a + k * 15) * D), cy + r * math.sin((a + k * 15) * D), 0.395) for cx, cy, a in corners for k in range(7)]
    tube(arc, br, 0.018, cyclic=True, smooth=False)
    toplight(6)
    top(W, H)
