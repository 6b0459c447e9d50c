"""The pictures of the games: toys on a table of one colour."""

from chess import ebony, ivory, piece
from lib import *
from toys import *


@picture('game-chess')
def draw_chess(_):
    stage('#6a4cf5', '#2a1a80')
    bd = [wood('#f0cf9c', '#dcb27a', scale=0.55, axis='Y', seed=i, grain=0.3) for i in range(2)]
    dk = [wood('#7a4a8c', '#4b2a70', scale=0.55, axis='Y', seed=i) for i in range(2)]
    for r in range(-3, 3):
        for c in range(-4, 4):
            box(0.99, 0.99, 0.22, (bd if (r + c) % 2 else dk)[r % 2], 0.02, 2, loc=(c + 0.5, r + 0.5, 0.0))
    piece('k', ebony(1), brass(GOLD), (0.6, 0.55, 0.11), scale=1.35)
    piece('n', ivory(2), brass(GOLD), (-0.45, -0.5, 0.11), (0, 0, -18), scale=1.5)
    piece('p', ivory(3), brass(GOLD), (1.5, -0.5, 0.11), scale=1.3)
    piece('p', ebony(3), brass(GOLD), (-1.5, 0.5, 0.11), scale=1.3)
    tile_lights(0.7)
    shot(22, 9, (-0.05, 0, 0.6), 108, az=14)


@picture('game-ludo')
def draw_ludo(_):
    stage('#ff6a4a', '#a81f2a')
    pawn(C['green'], loc=(-0.85, -0.1, 0), scale=1.42)
    pawn(C['yellow'], loc=(0.12, 0.55, 0), scale=1.42)
    pawn(C['blue'], loc=(1.08, 0.25, 0), scale=1.36)
    die(6, 5, 3, loc=(0.3, -0.72, 0), rot=(0, 0, -32), scale=0.6)
    tile_lights()
    shot(24, 9, (0.08, 0, 0.42), 100)


@picture('game-duel')
def draw_duel(_):
    stage('#ffab2e', '#b8510a')
    pawn(C['blue'], loc=(-0.8, 0, 0), scale=1.5, rot=(0, 12, 0))
    pawn(C['red'], loc=(0.8, 0, 0), scale=1.5, rot=(0, -12, 0))
    die(6, 4, 5, loc=(0, -0.8, 0), rot=(0, 0, -38), scale=0.7)
    tile_lights()
    shot(20, 9, (0, 0, 0.48), 98)


@picture('game-football')
def draw_football(_):
    stage('#39b54f', '#0c5a2c')
    mesh([(-9, -9, 0.01), (9, -9, 0.01), (9, 2.2, 0.01), (-9, 2.2, 0.01)], [(0, 1, 2, 3)], felt('#3fbf52', '#2a9440', scale=9, bump=0.4))
    for i in range(-5, 3):
        if i % 2:
            mesh(
                [(-9, i * 0.9, 0.014), (9, i * 0.9, 0.014), (9, i * 0.9 + 0.9, 0.014), (-9, i * 0.9 + 0.9, 0.014)],
                [(0, 1, 2, 3)],
                felt('#54cf66', '#38ab4e', scale=9, bump=0.4),
            )
    tube(
        [(1.9 * math.cos(a * math.pi / 12), 0.2 + 1.9 * math.sin(a * math.pi / 12), 0.0) for a in range(24)],
        plain('#f4fff4', rough=0.8),
        0.03,
        cyclic=True,
    )
    football(0.52, (0.0, -0.35, 0.53), (20, 25, 10))
    disc('#2f6bf5', loc=(-1.0, 0.3, 0.02), scale=1.3)
    disc('#ee2f4e', loc=(1.02, 0.35, 0.02), scale=1.3, mark='shield')
    tile_lights(0.9)
    shot(28, 9, (0, 0.0, 0.14), 116)


@picture('game-quiz')
def draw_quiz(_):
    stage('#e84fd0', '#7a1fb0')
    qmark('#fff6ff', (0, 0, 0.02), (0, 0, -14), 1.5)
    qmark('#ffc83a', (-0.98, 0.55, 0), (0, -12, 10), 1.1)
    qmark('#6be0ff', (1.0, 0.6, 0), (0, 14, -24), 1.1)
    tile_lights()
    shot(14, 9, (0, 0, 0.62), 98)


@picture('game-yahtzee')
def draw_yahtzee(_):
    stage('#17b79a', '#06584f')
    cup((-0.95, 0.7, 0.32), (0, 64, 28), 1.15, '#7b3fe4')
    die(6, 5, 3, (0.35, -0.2, 0), (0, 0, -24), 0.72)
    die(6, 4, 2, (1.25, 0.35, 0), (0, 0, 18), 0.72)
    die(6, 5, 3, (-0.45, -1.0, 0), (0, 0, 34), 0.72)
    die(6, 4, 2, (0.62, -1.12, 0), (0, 0, -8), 0.72)
    die(6, 5, 3, (1.5, -0.75, 0), (0, 0, -40), 0.72)
    tile_lights()
    shot(31, 9, (0.12, -0.25, 0.2), 98)


@picture('game-hokm')
def draw_hokm(_):
    stage('#d8344e', '#6a0f2a')
    for i, (a, x, mk) in enumerate([(24, -0.62, 's'), (8, -0.2, 'h'), (-9, 0.24, 'd'), (-26, 0.66, 'h')]):
        e = empty((x, -0.1 * i, 0.86 - 0.06 * abs(x) * 2), (80, a, 0), 1.18)
        curve([rounded(0.8, 1.14, 0.12)], enamel('#fffaf2', rough=0.25), extrude=0.014, bevel=0.014, parent=e, smoothpts=False)
        curve([rounded(0.68, 1.02, 0.08)], brass(GOLD), extrude=0, bevel=0.008, loc=(0, 0, 0.03), parent=e, smoothpts=False, fill='NONE')
        if mk == 'h':
            heart('#ef2f50', (0, 0.02, 0.04), (0, 0, 0), 0.5, e, 0.02, 0.05)
        elif mk == 's':
            heart('#2a1c48', (0, 0.06, 0.04), (0, 0, 180), 0.5, e, 0.02, 0.05)
            curve(
                [[(0, 0, 1), (0.12, -0.3, 1), (-0.12, -0.3, 1)]],
                enamel('#2a1c48'),
                extrude=0.02,
                bevel=0.02,
                loc=(0, 0.02, 0.04),
                parent=e,
            )
        else:
            curve(
                [[(0, 0.3, 1), (0.22, 0, 1), (0, -0.3, 1), (-0.22, 0, 1)]],
                enamel('#ef2f50'),
                extrude=0.02,
                bevel=0.03,
                loc=(0, 0.02, 0.04),
                smoothpts=False,
                parent=e,
            )
    tile_lights()
    shot(12, 9, (0, 0, 0.62), 100)


@picture('game-dooz')
def draw_dooz(_):
    stage('#3c8dff', '#123a9c')
    f = wood('#f0cf9c', '#dcb27a', scale=0.5, axis='Y', seed=2, grain=0.3)
    for i in range(3):
        for j in range(3):
            box(0.86, 0.86, 0.16, f, 0.08, 5, loc=((i - 1) * 0.92, (j - 1) * 0.92, 0.08))

    def X_(x, y):
        for a in (45, -45):
            box(0.66, 0.17, 0.16, enamel('#ff4f74', rough=0.2), 0.07, 6, loc=(x, y, 0.24), rot=(0, 0, a))

    def O_(x, y):
        tube(
            [(x + 0.22 * math.cos(a * math.pi / 8), y + 0.22 * math.sin(a * math.pi / 8), 0.25) for a in range(16)],
            enamel('#ffc33a', rough=0.2),
            0.085,
            cyclic=True,
        )

    X_(-0.92, 0.92)
    X_(0, 0)
    O_(0.92, 0.92)
    O_(-0.92, 0)
    X_(0.92, -0.92)
    O_(0, -0.92)
    tile_lights()
    shot(42, 9, (0, -0.1, -0.02), 92)


@picture('mate')
def draw_mate(_):
    reset(585, 1266, transparent=False)
    world('#2a2350', '#0a0616', 0.16)
    wl = [wood('#f0cf9c', '#dcb27a', scale=0.55, axis='Y', seed=i, grain=0.3) for i in range(3)]
    dk = [wood('#8a4c2a', '#5b2e1b', scale=0.55, axis='Y', seed=i) for i in range(3)]
    for r in range(-6, 9):
        for c in range(-6, 6):
            box(0.99, 0.99, 0.22, (wl if (r + c) % 2 else dk)[(r * c) % 3], 0.02, 2, loc=(c + 0.5, r + 0.5, -0.11))
    g = brass(GOLD, 0.2)
    e = piece('k', ebony(1), g, (0, 0, 0))
    e.rotation_euler = (0, 86 * D, -34 * D)
    e.location = (-0.62, -0.78, 0.43)
    e.scale = (1.25,) * 3
    bpy.context.scene.cycles.adaptive_threshold = 0.003
    bpy.context.scene.cycles.use_adaptive_sampling = False
    piece('q', ivory(2), g, (0.55, 0.85, 0), scale=1.3)
    piece('n', ivory(4), g, (-0.98, 2.15, 0), (0, 0, -14), scale=1.25)
    piece('p', ebony(5), g, (1.6, 2.2, 0), scale=1.2)
    piece('r', ebony(7), g, (0.7, 3.9, 0), scale=1.2)
    l = bpy.data.lights.new('s', 'SPOT')
    l.energy = 2600
    l.spot_size = 34 * D
    l.spot_blend = 0.9
    l.shadow_soft_size = 0.45
    l.color = hexc('#ffd9a0')[:3]
    o = bpy.data.objects.new('s', l)
    bpy.context.collection.objects.link(o)
    o.location = (-2.6, -1.4, 7)
    o.rotation_euler = (Vector((0.1, -0.1, 0)) - Vector(o.location)).to_track_quat('-Z', 'Y').to_euler()
    area((4, 3, 3), (0, 0.5, 0.5), 2, 130, '#7a6cff')
    area((-4, 4, 3), (0, 0.5, 0.5), 2, 80, '#4f8cff')
    shot(30, 10, (0, 0.35, 0.25), 74)


@picture('game-nard')
def draw_nard(_):
    stage('#b06a35', '#5a2a14')
    for i, (x, y, n, m) in enumerate([(-0.9, 0.2, 4, 0), (0.25, 0.55, 5, 1), (1.25, 0.0, 3, 0)]):
        for j in range(n):
            cyl(0.46, 0.2, ivory(i + j) if m == 0 else ebony(i + j), 0.07, (x + 0.02 * (j % 2), y, 0.1 + j * 0.2))
        tube(
            [(x + 0.3 * math.cos(a * math.pi / 8), y + 0.3 * math.sin(a * math.pi / 8), n * 0.2) for a in range(16)],
            brass(GOLD),
            0.016,
            cyclic=True,
        )
    die(6, 5, 3, (-0.2, -0.9, 0), (0, 0, -30), 0.55)
    die(5, 4, 1, (0.6, -1.05, 0), (0, 0, 14), 0.55)
    tile_lights()
    shot(24, 9, (0.15, 0, 0.36), 112)


@picture('game-snakes')
def draw_snakes(_):
    stage('#ff8a3c', '#a83412')
    tiles = [wood(c, d, scale=0.5, axis='Y', seed=i, grain=0.3) for i, (c, d) in enumerate([('#ffe9c4', '#ecc894'), ('#f7b95e', '#e09a3c')])]
    for r in range(-2, 3):
        for c in range(-3, 4):
            box(0.8, 0.8, 0.16, tiles[(r + c) % 2], 0.06, 4, loc=(c * 0.84, r * 0.84, 0.08))
    skin = enamel('#2fb350', rough=0.2)
    body = [(-1.72 + k * 0.165, 0.75 + 0.5 * math.sin(k * 0.72) - k * 0.045, 0.3) for k in range(17)]
    tube(body, skin, 0.15)
    head = (body[-1][0] + 0.2, body[-1][1] - 0.1, 0.46)
    ball(0.32, skin, head, (1.15, 1, 0.86))
    for x in (-0.15, 0.15):
        ball(0.1, enamel('#fffaf0'), (head[0] + x, head[1] - 0.18, head[2] + 0.2))
        ball(0.055, enamel('#1c1230'), (head[0] + x, head[1] - 0.25, head[2] + 0.23))
    rail = wood('#a8683c', '#7a4424', scale=0.6, axis='Y', seed=5)
    for x in (-0.2, 0.2):
        tube([(-1.1 + x, -1.5, 0.24), (-0.7 + x, 0.1, 0.3)], rail, 0.055)
    for k in range(5):
        x, y = -1.04 + k * 0.08, -1.26 + k * 0.32
        tube([(x - 0.2, y, 0.26), (x + 0.2, y, 0.26)], rail, 0.042)
    die(6, 5, 3, (0.12, -1.2, 0.16), (0, 0, -28), 0.64)
    tile_lights(0.9)
    shot(38, 9, (0.0, -0.3, 0.12), 92)


@picture('game-mafia')
def draw_mafia(_):
    stage('#7a1f4c', '#1a0a2c')
    night = felt('#3a3048', '#241c34', scale=40, bump=0.4)
    hat = empty((-0.3, 0.1, 0.02), (8, -10, 16), 1.15)
    lathe([(0.0, 0.0), (1.18, 0.0), (1.26, 0.07), (1.16, 0.1), (0.76, 0.06), (0.7, 0.2), (0.66, 0.66), (0.5, 0.82), (0.24, 0.76), (0.0, 0.7)], night, parent=hat)
    lathe([(0.72, 0.08), (0.755, 0.1), (0.735, 0.3), (0.7, 0.32)], enamel('#e0263c', rough=0.4), parent=hat)
    card = empty((1.2, -0.5, 0.56), (66, -8, -22), 1.08)
    curve([rounded(0.8, 1.14, 0.12)], enamel('#fffaf2', rough=0.25), extrude=0.014, bevel=0.014, parent=card, smoothpts=False)
    heart('#2a1c48', (0, 0.06, 0.04), (0, 0, 180), 0.5, card, 0.02, 0.05)
    curve([[(0, 0, 1), (0.12, -0.3, 1), (-0.12, -0.3, 1)]], enamel('#2a1c48'), extrude=0.02, bevel=0.02, loc=(0, 0.02, 0.04), parent=card)
    tile_lights(1.1, warm='#ffd9b0')
    shot(24, 9, (0.22, -0.1, 0.42), 100)


@picture('game-forest')
def draw_forest(_):
    stage('#2fa86a', '#0a3c30')
    bark = wood('#9a5f38', '#6b3c22', scale=0.6, axis='Z', seed=3)
    for x, y, size, green in [(-1.2, 0.5, 1.2, '#1f9a58'), (0.15, 0.95, 1.25, '#28b267'), (1.3, 0.35, 1.05, '#1b8750')]:
        cyl(0.13 * size, 0.4 * size, bark, 0.02, (x, y, 0.2 * size))
        for k, wide in enumerate((0.62, 0.5, 0.36)):
            tier = enamel(green, rough=0.45)
            cyl(wide * size, 0.56 * size, tier, 0.05, (x, y, (0.58 + k * 0.34) * size), r2=0.04 * size)
    for x, y, r in [(-0.45, -0.65, 0.24), (0.95, -0.75, 0.18)]:
        cyl(r * 0.42, r * 1.3, enamel('#fff3dc', rough=0.4), 0.03, (x, y, r * 0.65))
        ball(r, enamel('#ef2f50', rough=0.2), (x, y, r * 1.3), (1.15, 1.15, 0.72))
        for a in (200, 260, 320):
            ball(r * 0.17, enamel('#fffaf2'), (x + r * 0.78 * math.cos(a * D), y + r * 0.78 * math.sin(a * D), r * 1.6))
    pawn(C['yellow'], loc=(0.25, -0.55, 0), scale=1.15)
    tile_lights()
    shot(20, 9, (0.05, 0.1, 0.7), 88)
