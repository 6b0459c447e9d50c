"""What invitations and promotions speak of."""

from lib import *
from toys import *

SUN = '#ffc14a'


@picture('megaphone')
def draw_megaphone(_):
    sprite(288)
    S = 's'
    e = empty((0, 0, 0.62), (0, 66, -46), 1)
    violet = enamel('#7446f2', rough=0.22)
    gold = brass(SUN, 0.2)
    lathe([(0.1, -0.42, S), (0.17, -0.4), (0.17, -0.12, S), (0.25, 0.12), (0.46, 0.42, S)], violet, parent=e)
    lathe([(0.44, 0.42, S), (0.25, 0.14), (0.1, 0.0), (0, 0.0, S)], enamel('#ff5f86', rough=0.3), parent=e)
    tube(circle(0.455, 0.42, 24), gold, 0.042, cyclic=True, parent=e)
    tube(circle(0.172, -0.13, 24), gold, 0.026, cyclic=True, parent=e)
    ball(0.1, gold, (0, 0, 0.12), parent=e)
    cyl(0.105, 0.08, gold, 0.02, (0, 0, -0.44), parent=e)
    tube([(0.12, 0, -0.3), (0.42, 0, -0.3), (0.44, 0, -0.02), (0.2, 0, -0.02)], enamel('#2fa8ff', rough=0.25), 0.052, parent=e)
    toy_lights(1.1)
    see(1.4, 10, 0.6)


@picture('giftbox')
def draw_giftbox(_):
    sprite(288)
    e = empty((0, 0, 0), (0, 0, -28), 1)
    rose = enamel('#ff4f7b', rough=0.25)
    gold = brass(SUN, 0.2)
    box(0.82, 0.82, 0.56, rose, 0.05, 5, loc=(0, 0, 0.28), parent=e)
    box(0.94, 0.94, 0.2, enamel('#ff6d92', rough=0.25), 0.05, 5, loc=(0, 0, 0.62), parent=e)
    for x, y in ((0.16, 0.97), (0.97, 0.16)):
        box(x, y, 0.215, gold, 0.02, 3, loc=(0, 0, 0.625), parent=e)
        box(x * 0.87 if x > 0.5 else x, y * 0.87 if y > 0.5 else y, 0.55, gold, 0.01, 2, loc=(0, 0, 0.285), parent=e)
    for s in (-1, 1):
        tube([(0, 0, 0.74), (s * 0.2, 0.02, 0.98), (s * 0.42, 0, 0.94), (s * 0.32, -0.02, 0.78)], gold, 0.055, cyclic=True, parent=e)
    ball(0.09, gold, (0, 0, 0.78), parent=e)
    toy_lights(1)
    see(1.5, 20, 0.5)


@picture('radar')
def draw_radar(_):
    sprite(288)
    S = 's'
    cyl(0.62, 0.12, enamel('#3350d8', rough=0.25), 0.05, (0, 0, 0.06))
    for r in (0.56, 0.38, 0.2):
        tube(circle(r, 0.125, 24), plain('#8fd6ff', emit='#6fc8ff', es=0.6), 0.014, cyclic=True)
    e = empty((0, 0, 0.12), (0, 0, 0), 1)
    rose = enamel('#ff3f68', rough=0.18)
    lathe([(0, 0, S), (0.12, 0.24), (0.27, 0.54), (0.2, 0.78), (0, 0.86)], rose, parent=e)
    ball(0.12, enamel('#ffffff'), (0, -0.25, 0.6), scale=(1, 0.4, 1), parent=e)
    for x, y, c in ((-0.42, -0.2, SUN), (0.4, -0.26, '#4fe0a1'), (0.3, 0.34, '#c69bff')):
        ball(0.07, enamel(c), (x, y, 0.18))
    toy_lights(1.05)
    see(1.42, 26, 0.42)


@picture('website')
def draw_website(_):
    sprite(288)
    e = empty((0, 0, 0.56), (82, 0, -20), 1)
    curve([rounded(1.16, 0.86, 0.12)], enamel('#ffffff', rough=0.25), extrude=0.04, bevel=0.025, parent=e, smoothpts=False)
    box(1.14, 0.15, 0.05, enamel('#3f7bf5', rough=0.25), 0.022, 4, loc=(0, 0.335, 0.055), parent=e)
    for x, c in ((-0.46, '#ff5f7f'), (-0.36, SUN), (-0.26, '#4fe0a1')):
        ball(0.032, enamel(c), (x, 0.335, 0.085), parent=e)
    box(0.44, 0.36, 0.05, enamel('#8b5cf6', rough=0.25), 0.03, 4, loc=(-0.27, 0.02, 0.075), parent=e)
    ball(0.07, enamel(SUN), (-0.36, 0.1, 0.1), scale=(1, 1, 0.4), parent=e)
    for y, w in ((0.14, 0.4), (0.03, 0.34), (-0.08, 0.38)):
        box(w, 0.05, 0.03, enamel('#cfd3ee'), 0.012, 3, loc=(0.02 + w / 2, y, 0.07), parent=e)
    box(0.4, 0.12, 0.06, brass(SUN, 0.2), 0.03, 4, loc=(0.22, -0.26, 0.075), parent=e)
    arrow = [(0, 0), (0, -0.34), (0.08, -0.27), (0.13, -0.38), (0.19, -0.35), (0.14, -0.25), (0.24, -0.24)]
    curve([arrow], enamel('#2b2250', rough=0.2), extrude=0.02, bevel=0.016, loc=(0.32, -0.24, 0.17), parent=e, smoothpts=False)
    toy_lights(1)
    see(1.36, 10, 0.56)
