"""What there is to do for a day's chest, where no toy of another shelf says it."""

from gifts_kit import *
from lib import *
from toys import *

SUN = '#ffc14a'


def tick(loc, r=0.2, parent=None):
    """A green seal with a tick."""
    e = empty(loc, (0, 0, 0), 1)
    if parent:
        e.parent = parent
    cyl(r, 0.07, enamel('#12a866', rough=0.2), 0.03, (0, 0, 0), (90, 0, 0), parent=e)
    tube([(-0.45 * r, -0.05, 0), (-0.1 * r, -0.05, -0.36 * r), (0.5 * r, -0.05, 0.36 * r)], enamel('#ffffff'), r * 0.13, smooth=False, parent=e)


@picture('video')
def draw_video(_):
    sprite(288)
    e = empty((0, 0, 0.56), (0, 0, 12), 1)
    up([rounded(1.16, 0.8, 0.16)], enamel('#ff4468', rough=0.2), 0.07, 0.05, corners=True, parent=e)
    up([rounded(0.98, 0.62, 0.1)], enamel('#ff6d88', rough=0.25), 0.01, 0.012, (0, -0.125, 0), corners=True, parent=e)
    up([(-0.13, -0.2), (-0.13, 0.2), (0.22, 0)], enamel('#ffffff', rough=0.15), 0.03, 0.05, (0, -0.19, 0), corners=True, parent=e)
    toy_lights(1.05)
    see(1.4, 10, 0.56, az=-14)


@picture('bell')
def draw_bell(_):
    sprite(288)
    S = 's'
    e = empty((0, 0, 0.62), (0, 14, 0), 1)
    g = brass(SUN, 0.18)
    lathe(
        [(0, 0.42, S), (0.16, 0.4), (0.27, 0.27), (0.31, 0.02), (0.36, -0.16), (0.47, -0.28), (0.46, -0.34, S), (0, -0.34, S)],
        g,
        parent=e,
    )
    tube(circle(0.45, -0.31, 24), brass('#f5a623', 0.2), 0.04, cyclic=True, parent=e)
    tube([(0.09 * math.cos(a * D), 0, 0.47 + 0.09 * math.sin(a * D)) for a in range(0, 360, 30)], g, 0.032, cyclic=True, parent=e)
    ball(0.11, enamel('#ff4f74', rough=0.18), (0, 0, -0.42), parent=e)
    for s in (-1, 1):
        tube([(s * 0.56, -0.1, 0.3), (s * 0.64, -0.1, 0.1), (s * 0.63, -0.1, -0.1)], enamel('#8f6bff'), 0.032, parent=e)
    toy_lights(1.05)
    see(1.42, 8, 0.6)


def face_card(parent):
    up([rounded(0.86, 1.1, 0.12)], enamel('#7046f5', rough=0.22), 0.035, 0.03, corners=True, parent=parent)
    up([rounded(0.72, 0.94, 0.08)], enamel('#ffffff', rough=0.3), 0.008, 0.01, (0, -0.07, 0), corners=True, parent=parent)
    ball(0.13, enamel('#ffb48a', rough=0.4), (0, -0.11, 0.22), scale=(1, 0.45, 1), parent=parent)
    ball(0.235, enamel('#38a5ff', rough=0.25), (0, -0.095, -0.08), scale=(1, 0.3, 0.72), parent=parent)
    for y, w in ((-0.27, 0.46), (-0.37, 0.3)):
        up([rounded(w, 0.055, 0.025)], enamel('#c9c4ee'), 0.006, 0.008, (0, -0.1, y), corners=True, parent=parent)


@picture('facecard')
def draw_face_card(_):
    sprite(288)
    back = empty((0.16, 0.14, 0.6), (0, 12, 0), 1)
    up([rounded(0.86, 1.1, 0.12)], enamel('#37b6ff', rough=0.22), 0.03, 0.03, corners=True, parent=back)
    face_card(empty((-0.08, 0, 0.6), (0, -6, 0), 1))
    toy_lights(1)
    see(1.42, 8, 0.6, az=-14)


@picture('donecard')
def draw_done_card(_):
    sprite(288)
    e = empty((0, 0, 0.6), (0, -6, 0), 1)
    face_card(e)
    tick((0.38, -0.16, -0.4), 0.23, e)
    toy_lights(1)
    see(1.42, 8, 0.56, az=-14)


@picture('star')
def draw_star(_):
    sprite(288)
    up([star(0.48, 0.25)], enamel('#ffb81f', rough=0.16), 0.07, 0.1, (0, 0, 0.56), (0, 10, 0), corners=True, res=8)
    sparkle(((-0.55, -0.1, 1.02), (0.58, -0.1, 0.2)), '#fff0b0', 0.09)
    toy_lights(1)
    see(1.42, 8, 0.58)


@picture('compass')
def draw_compass(_):
    sprite(288)
    S = 's'
    e = empty((0, 0, 0.58), (76, 0, -16), 1)
    g = brass(SUN, 0.18)
    lathe([(0, -0.1, S), (0.5, -0.1), (0.56, -0.02), (0.55, 0.08), (0.5, 0.11), (0.45, 0.07, S), (0, 0.05, S)], g, parent=e)
    cyl(0.45, 0.03, enamel('#f7f4ff', rough=0.25), 0.01, (0, 0, 0.06), parent=e)
    for i in range(8):
        a = i * 45 * D
        ball(0.035 if i % 2 else 0.05, enamel('#6a3df0'), (0.36 * math.cos(a), 0.36 * math.sin(a), 0.08), scale=(1, 1, 0.4), parent=e)
    needle = empty((0, 0, 0.12), (0, 0, -38), 1)
    needle.parent = e
    for s, c in ((1, '#ff3f66'), (-1, '#2f8bff')):
        curve([[(-0.095, 0), (0, s * 0.33), (0.095, 0)]], enamel(c, rough=0.18), extrude=0.012, bevel=0.018, parent=needle, smoothpts=False)
    ball(0.06, g, (0, 0, 0.04), parent=needle)
    toy_lights(1)
    see(1.34, 8, 0.58)


@picture('newboard')
def draw_new_board(_):
    sprite(288)
    e = empty((0, 0, 0.16), (0, 0, 34), 1)
    box(1.02, 1.02, 0.14, enamel('#3a1f9c', rough=0.25), 0.05, 5, loc=(0, 0, 0), parent=e)
    for i in range(4):
        for j in range(4):
            c = '#ffe9c7' if (i + j) % 2 else '#ff7a45'
            box(0.215, 0.215, 0.05, enamel(c, rough=0.25), 0.012, 3, loc=((i - 1.5) * 0.225, (j - 1.5) * 0.225, 0.08), parent=e)
    pawn('#16a3ff', loc=(-0.12, -0.16, 0.26), scale=0.5)
    pawn('#ffc21f', loc=(0.26, 0.06, 0.26), scale=0.5)
    sparkle(((-0.52, -0.1, 0.86), (0.5, 0.1, 0.98), (0.02, 0.1, 1.06)), '#ffe17a', 0.085)
    toy_lights(1.05)
    see(1.42, 26, 0.44)
