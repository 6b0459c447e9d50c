"""Chess pieces of ivory and ebony. Their base has a radius of 0.36, and they stand on the ground."""

from lib import *


def piece(kind, mat, trim, loc=(0, 0, 0), rot=(0, 0, 0), scale=1, dark='#2a1a10'):
    e = empty(loc, rot, scale)
    K = dict(parent=e)
    S = 's'
    base = [
        (0, 0, S),
        (0.335, 0, S),
        (0.36, 0.02),
        (0.366, 0.06),
        (0.355, 0.1),
        (0.328, 0.125, S),
        (0.318, 0.135, S),
        (0.325, 0.15),
        (0.32, 0.185),
        (0.285, 0.215, S),
    ]

    def ring(r, z, t=0.022):
        tube(circle(r, z), trim, t, cyclic=True, parent=e)

    ring(0.322, 0.13)
    if kind == 'p':
        lathe(base + [(0.205, 0.27), (0.15, 0.37), (0.138, 0.44), (0.145, 0.47, S)], mat, **K)
        lathe([(0, 0.46, S), (0.205, 0.46, S), (0.225, 0.485), (0.205, 0.51, S), (0, 0.515, S)], mat, **K)
        ball(0.195, mat, (0, 0, 0.65), **K)
    if kind == 'r':
        lathe(
            base
            + [
                (0.24, 0.27),
                (0.205, 0.38),
                (0.205, 0.5),
                (0.23, 0.56, S),
                (0.275, 0.58),
                (0.285, 0.61),
                (0.285, 0.87, S),
                (0.195, 0.87, S),
                (0.19, 0.74, S),
                (0, 0.74, S),
            ],
            mat,
            **K,
        )
        ring(0.222, 0.555, 0.018)
        e.children[1]
        b = None
        for o in e.children:
            if len(o.data.vertices if o.type == 'MESH' else []) > 500:
                b = o
        for i in range(3):
            c = box(0.1, 0.8, 0.2, mat, 0, 1, loc=(0, 0, 0.87), rot=(0, 0, i * 60 + 30), parent=e)
            cut(b, c)
    if kind == 'b':
        lathe(base + [(0.205, 0.28), (0.15, 0.38), (0.132, 0.5), (0.145, 0.54, S)], mat, **K)
        lathe([(0, 0.53, S), (0.205, 0.53, S), (0.225, 0.555), (0.205, 0.58, S), (0, 0.585, S)], mat, **K)
        h = lathe(
            [(0, 0.57, S), (0.12, 0.57, S), (0.18, 0.65), (0.195, 0.74), (0.16, 0.86), (0.08, 0.97), (0.03, 1.0), (0, 1.005)], mat, **K
        )
        ball(0.052, trim, (0, 0, 1.03), **K)
        c = box(0.04, 0.8, 0.3, plain(dark, rough=0.8), 0, 1, loc=(0.115, 0, 0.9), rot=(0, 30, 0), parent=e)
        cut(h, c)
    if kind == 'q':
        lathe(base + [(0.215, 0.3), (0.16, 0.42), (0.14, 0.57), (0.155, 0.62, S)], mat, **K)
        lathe([(0, 0.61, S), (0.215, 0.61, S), (0.235, 0.635), (0.215, 0.66, S), (0, 0.665, S)], mat, **K)
        lathe([(0.13, 0.66, S), (0.15, 0.71), (0.215, 0.83), (0.26, 0.91, S), (0.2, 0.89, S), (0.1, 0.91), (0, 0.95)], mat, **K)
        for i in range(8):
            a = i * 45 + 22.5
            ball(0.05, trim, (0.242 * math.cos(a * D), 0.242 * math.sin(a * D), 0.94), **K)
        ball(0.075, trim, (0, 0, 1.0), **K)
        ring(0.15, 0.615, 0.016)
    if kind == 'k':
        lathe(base + [(0.22, 0.3), (0.17, 0.42), (0.15, 0.58), (0.165, 0.64, S)], mat, **K)
        lathe([(0, 0.63, S), (0.22, 0.63, S), (0.24, 0.655), (0.22, 0.68, S), (0, 0.685, S)], mat, **K)
        lathe([(0.145, 0.68, S), (0.16, 0.73), (0.21, 0.86), (0.225, 0.9, S), (0.2, 0.93), (0.1, 0.965), (0, 0.975)], mat, **K)
        ring(0.158, 0.635, 0.016)
        ring(0.222, 0.9, 0.014)
        box(0.07, 0.055, 0.2, trim, 0.014, 3, loc=(0, 0, 1.06), parent=e)
        box(0.18, 0.062, 0.068, trim, 0.014, 3, loc=(0, 0, 1.075), parent=e)
    if kind == 'n':
        lathe(base + [(0.27, 0.23), (0.24, 0.255, S), (0, 0.26, S)], mat, **K)
        head = [
            (-0.19, 0.235, 1),
            (-0.175, 0.34),
            (-0.085, 0.46),
            (-0.06, 0.545),
            (-0.14, 0.545),
            (-0.205, 0.5),
            (-0.285, 0.5),
            (-0.335, 0.555),
            (-0.33, 0.63),
            (-0.255, 0.735),
            (-0.175, 0.835),
            (-0.115, 0.9),
            (-0.075, 0.915),
            (0.02, 0.93),
            (0.13, 0.88),
            (0.21, 0.76),
            (0.25, 0.6),
            (0.25, 0.42),
            (0.235, 0.235, 1),
        ]
        curve([head], mat, extrude=0.07, bevel=0.07, rot=(90, 0, 0), parent=e, res=10)
        for sy in (-1, 1):
            curve(
                [[(-0.1, 0.86), (-0.105, 0.985), (-0.045, 1.09), (0.01, 0.985), (0.03, 0.87)]],
                mat,
                extrude=0.012,
                bevel=0.03,
                loc=(0, sy * 0.072, 0),
                rot=(90 + sy * 7, 0, 0),
                parent=e,
            )
        pts = [(0.055, 0.955), (0.15, 0.895), (0.222, 0.805), (0.268, 0.7), (0.288, 0.585), (0.286, 0.47), (0.272, 0.36)]
        for i, (x, z) in enumerate(pts):
            ball(0.088, mat, (x, 0, z), scale=(0.86, 1.25, 0.9), parent=e)
        for sy in (-1, 1):
            ball(0.03, trim, (-0.135, sy * 0.128, 0.755), parent=e)
            ball(0.017, plain('#140c08', rough=0.15, coat=1), (-0.142, sy * 0.152, 0.757), parent=e)
            ball(0.017, plain(dark, rough=0.6), (-0.292, sy * 0.118, 0.592), scale=(1, 0.6, 0.8), parent=e)
            tube(
                [(-0.325, sy * 0.1, 0.545), (-0.27, sy * 0.135, 0.553), (-0.215, sy * 0.141, 0.562)],
                plain(dark, rough=0.7),
                0.006,
                parent=e,
            )
    return e


def ivory(seed=0):
    return wood('#fff3da', '#f3ddb4', '#fae9ca', scale=1.2, axis='Z', rough=0.3, coat=0.9, bump=0, seed=seed, contrast=0.7, grain=0.1)


def ebony(seed=0):
    return wood('#4d2f44', '#1f1226', '#35203a', scale=1.3, axis='Z', rough=0.28, coat=1, bump=0, seed=seed)


KINDS = 'pnbrqk'


@picture(*(f'chess-{side}{kind}' for side in 'wb' for kind in KINDS))
def draw_piece(name):
    side, kind = name[-2:]
    reset(336, 336)
    world('#fff4e4', '#7a5a48', 0.42)
    piece(kind, ivory(ord(kind)) if side == 'w' else ebony(ord(kind)), brass('#ffbe45', 0.2))
    # A floor that only throws light back: the camera doesn't see it.
    floor = mesh([(-9, -9, 0), (9, -9, 0), (9, 9, 0), (-9, 9, 0)], [(0, 1, 2, 3)], plain('#b98a5a', rough=0.8))
    floor.visible_camera = False
    area((-2.6, -2.4, 4.2), (0, 0, 0.5), 2.0, 185, '#fff1dc')
    area((3, -2.6, 2), (0, 0, 0.6), 1.6, 30, '#b9c4ff')
    area((1.5, 3.5, 3), (0, 0, 0.8), 1.5, 90, '#ffd9a8')
    el = 26 * D
    camera((0, -8 * math.cos(el), 0.5 + 8 * math.sin(el)), (0, 0, 0.5), ortho=1.26)
