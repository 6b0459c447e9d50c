"""Single toys without a ground, for whatever is earned, given or opened."""

import random

from lib import *
from toys import *


@picture(*(f'pawn-{colour}' for colour in C))
def draw_pawn(name):
    sprite(231, 384)
    pawn(C[name[5:]])
    toy_lights()
    # The foot stands at 0.729 of the picture's height.
    el = 30 * D
    camera((0, -9 * math.cos(el), 9 * math.sin(el)), (0, 0, 0), ortho=1.62, shift=(0, 0.229))


# What stands in front of a die and on its right, by the number on top.
SIDES = {1: (2, 3), 2: (6, 3), 3: (2, 6), 4: (2, 1), 5: (4, 1), 6: (4, 5)}


@picture(*(f'die-{top}' for top in SIDES))
def draw_die(name):
    top = int(name[4:])
    sprite(256)
    die(top, *SIDES[top], rot=(0, 0, -28))
    toy_lights(0.95)
    see(1.62, 52, 0.5)


@picture('coin')
def draw_coin(_):
    sprite(256)
    coin((0, 0, 0.52), (72, 0, 0), 1)
    toy_lights(1.1)
    see(1.1, 8, 0.5, az=-22)


@picture('coins')
def draw_coins(_):
    sprite(256)
    random.seed(5)
    for x, y, n in ((-0.42, 0.15, 5), (0.36, 0.25, 7), (0, -0.35, 3)):
        for j in range(n):
            coin((x + random.uniform(-0.03, 0.03), y + random.uniform(-0.03, 0.03), j * 0.115), (0, 0, random.uniform(0, 360)), 0.78)
    coin((0.66, -0.42, 0.36), (74, 0, 24), 0.72)
    toy_lights(1.1)
    see(2.05, 26, 0.36, x=0.08)


@picture('gem')
def draw_gem(_):
    sprite(256)
    gem((0, 0, 0.55), (14, 0, 8), 1.05)
    toy_lights(1)
    see(1.2, 14, 0.52)


@picture('gems')
def draw_gems(_):
    sprite(256)
    gem((-0.38, 0, 0.42), (10, -18, 8), 0.8)
    gem((0.4, 0.1, 0.44), (10, 20, 30), 0.84)
    gem((0.02, -0.35, 0.38), (14, 0, 10), 0.74)
    toy_lights(1)
    see(1.75, 16, 0.42)


CHESTS = [f'chest-{kind}' for kind in ('wood', 'silver', 'gold', 'legend', 'season')]


@picture(*CHESTS, *(f'{chest}-open' for chest in CHESTS))
def draw_chest(w):
    k = w.split('-')[1]
    op = w.endswith('-open')
    sprite(384 if op else 288)
    chest(k, op, rot=(0, 0, -24))
    toy_lights(1.05)
    see(1.95 if op else 1.75, 22, 0.62 if op else 0.4)


@picture('ticket')
def draw_ticket(_):
    sprite(256)
    e = empty((0, 0, 0.5), (74, 0, -16), 1)
    P = rounded(1.15, 0.66, 0.1)
    curve([P], enamel('#ff5a76', rough=0.25), extrude=0.025, bevel=0.02, parent=e, smoothpts=False)
    curve(
        [rounded(0.98, 0.5, 0.06)],
        enamel('#ffd9df'),
        extrude=0.004,
        bevel=0.008,
        loc=(0, 0, 0.045),
        smoothpts=False,
        parent=e,
        fill='NONE',
    )
    t = enamel('#fff6ec')
    tube([(-0.16, -0.15, 0.06), (0.16, 0.15, 0.06)], t, 0.032, parent=e)
    for s in (-1, 1):
        tube(
            [(s * -0.15 + 0.06 * math.cos(a * math.pi / 4), s * 0.1 + 0.06 * math.sin(a * math.pi / 4), 0.06) for a in range(8)],
            t,
            0.024,
            cyclic=True,
            parent=e,
        )
    toy_lights(1.1)
    see(1.3, 8, 0.5)


@picture('trophy')
def draw_trophy(_):
    sprite(288)
    trophy()
    toy_lights(1.1)
    see(1.32, 12, 0.55)


@picture('crown')
def draw_crown(_):
    sprite(288)
    crown(rot=(0, 0, 18))
    toy_lights(1.1)
    see(1.3, 20, 0.27)


@picture('wheel')
def draw_wheel(_):
    sprite(256)
    bulb_wheel((0, 0, 0.56), (78, 0, 0), 1)
    toy_lights(1)
    see(1.2, 8, 0.56, az=-16)


@picture('quiz')
def draw_quiz(_):
    sprite(256)
    qmark('#e54fd6', rot=(0, 0, -14))
    toy_lights(1)
    see(1.4, 12, 0.6)


@picture('ball')
def draw_ball(_):
    sprite(256)
    football(0.5, (0, 0, 0.5), (20, 25, 10))
    toy_lights(1)
    see(1.12, 14, 0.5)


@picture('ludo')
def draw_ludo(_):
    sprite(256)
    pawn(C['red'], loc=(-0.28, 0.1, 0))
    pawn(C['blue'], loc=(0.35, 0.25, 0), scale=0.85)
    die(6, 5, 3, (0.25, -0.4, 0), (0, 0, -30), 0.46)
    toy_lights(1)
    see(1.45, 20, 0.5)


@picture('shop')
def draw_shop(_):
    sprite(256)
    m = enamel('#ff5f86', rough=0.3)
    curve(
        [[(-0.42, 0, 1), (0.42, 0, 1), (0.5, 0.78, 1), (-0.5, 0.78, 1)]],
        m,
        extrude=0.16,
        bevel=0.07,
        rot=(90, 0, 0),
        smoothpts=False,
        loc=(0, 0, 0.08),
    )
    tube(
        [(-0.2, -0.24, 0.72), (-0.19, -0.26, 1.0), (0, -0.27, 1.12), (0.19, -0.26, 1.0), (0.2, -0.24, 0.72)],
        brass('#ffc14a', 0.2),
        0.036,
    )
    p = []
    for i in range(10):
        a = (90 + i * 36) * D
        k = 0.19 if i % 2 == 0 else 0.09
        p.append((k * math.cos(a), k * math.sin(a)))
    curve([p], enamel('#fff3d8'), extrude=0.012, bevel=0.02, loc=(0, -0.245, 0.44), rot=(90, 0, 0), smoothpts=False)
    toy_lights(1)
    see(1.45, 10, 0.6, az=-18)


@picture('target')
def draw_target(_):
    sprite(256)
    e = empty((0, 0, 0.56), (80, 0, 0), 1)
    for i, (r, c) in enumerate([(0.52, '#6a3df0'), (0.4, '#ffffff'), (0.28, '#ff4f74'), (0.14, '#ffffff')]):
        cyl(r, 0.08 + 0.05 * i, enamel(c, rough=0.22), 0.03, (0, 0, 0.03 * i), parent=e)
    g = brass('#ffc14a', 0.2)
    tube([(0.02, 0.02, 0.2), (0.5, 0.4, 0.62)], g, 0.035, parent=e)
    ball(0.05, g, (0.02, 0.02, 0.2), parent=e)
    for s in (0, 1):
        box(0.2, 0.03, 0.12, enamel('#37c7ff'), 0.01, 2, loc=(0.48, 0.385, 0.6), rot=(s * 90, -45, 38), parent=e)
    toy_lights(1)
    see(1.42, 8, 0.66, az=-24, x=0.06)


@picture('cards')
def draw_cards(_):
    sprite(256)
    for i, (c, a, x) in enumerate([('#7a55f2', 14, -0.16), ('#3a9bff', -2, 0.02), ('#ffffff', -15, 0.2)]):
        e = empty((x, -0.1 * i, 0.55), (90, a, 0), 1)
        curve([rounded(0.62, 0.9, 0.1)], enamel(c, rough=0.25), extrude=0.02, bevel=0.02, parent=e, smoothpts=False)
        if i == 2:
            heart('#f5325c', (0, 0.03, 0.05), (0, 0, 0), 0.46, e, 0.03, 0.05)
    toy_lights(1)
    see(1.3, 8, 0.55)


@picture('bubble')
def draw_bubble(_):
    sprite(256)
    curve(
        [rounded(1.05, 0.74, 0.3, 8)[:17] + [(-0.2, -0.37), (-0.34, -0.6), (-0.05, -0.37)][:0] + rounded(1.05, 0.74, 0.3, 8)[17:]],
        enamel('#2fa8ff', rough=0.22),
        extrude=0.09,
        bevel=0.08,
        rot=(90, 0, 0),
        loc=(0, 0, 0.66),
        smoothpts=False,
    )
    curve(
        [[(-0.34, -0.2, 1), (-0.36, -0.6, 1), (0, -0.3, 1)]],
        enamel('#2fa8ff', rough=0.22),
        extrude=0.05,
        bevel=0.05,
        rot=(90, 0, 0),
        loc=(0, 0, 0.66),
        smoothpts=False,
    )
    for x in (-0.26, 0, 0.26):
        ball(0.078, enamel('#fff'), (x, -0.19, 0.68))
    toy_lights(1)
    see(1.35, 8, 0.58, az=-16)


@picture('camera')
def draw_camera(_):
    sprite(256)
    box(1.05, 0.34, 0.7, enamel('#6a3df0', rough=0.25), 0.12, 7, loc=(0, 0, 0.42))
    box(0.36, 0.26, 0.2, enamel('#6a3df0', rough=0.25), 0.06, 5, loc=(0, 0, 0.8))
    g = brass('#ffc14a', 0.2)
    cyl(0.27, 0.2, g, 0.04, (0, -0.2, 0.42), (90, 0, 0))
    cyl(0.2, 0.06, plain('#1a1440', rough=0.08, coat=1), 0.02, (0, -0.31, 0.42), (90, 0, 0))
    ball(0.05, plain('#bfe4ff', emit='#bfe4ff', es=1), (-0.07, -0.345, 0.49), scale=(1, 0.3, 1))
    box(0.14, 0.05, 0.09, enamel('#ff5f86'), 0.02, 3, loc=(0.36, -0.17, 0.65))
    toy_lights(1)
    see(1.35, 14, 0.48, az=-18)


@picture('globe')
def draw_globe(_):
    sprite(256)
    g = brass('#ffc14a', 0.2)
    e = empty((0, 0, 0.66), (0, 20, 0), 1)
    ball(0.4, enamel('#2f9bff', rough=0.2), parent=e)
    m, nt, pp = base('earth')
    N = nt.nodes
    L = nt.links
    tc = N.new('ShaderNodeTexCoord')
    mp = N.new('ShaderNodeMapping')
    mp.inputs['Location'].default_value = (3.1, 1.7, 0.4)
    L.new(tc.outputs['Object'], mp.inputs[0])
    no = N.new('ShaderNodeTexNoise')
    no.inputs['Scale'].default_value = 3.1
    no.inputs['Detail'].default_value = 1.6
    L.new(mp.outputs[0], no.inputs[0])
    r = N.new('ShaderNodeValToRGB')
    E = r.color_ramp.elements
    E[0].position = 0.5
    E[0].color = hexc('#2389ff')
    E[1].position = 0.515
    E[1].color = hexc('#3fcf6b')
    L.new(no.outputs['Fac'], r.inputs[0])
    L.new(r.outputs[0], pp.inputs['Base Color'])
    pp.inputs['Roughness'].default_value = 0.28
    pp.inputs['Clearcoat'].default_value = 1
    r2 = N.new('ShaderNodeValToRGB')
    r2.color_ramp.elements[0].position = 0.48
    r2.color_ramp.elements[1].position = 0.54
    L.new(no.outputs['Fac'], r2.inputs[0])
    bu = N.new('ShaderNodeBump')
    bu.inputs['Strength'].default_value = 0.8
    bu.inputs['Distance'].default_value = 0.03
    L.new(r2.outputs[0], bu.inputs['Height'])
    L.new(bu.outputs[0], pp.inputs['Normal'])
    ball(0.405, m, parent=e, seg=96)
    tube([(0.47 * math.sin(a * D), 0, 0.47 * math.cos(a * D)) for a in range(-10, 191, 20)], g, 0.028, parent=e)
    cyl(0.24, 0.07, g, 0.02, (0, 0, 0.04))
    tube([(0, 0, 0.05), (0, 0, 0.2)], g, 0.035)
    toy_lights(1)
    see(1.3, 10, 0.58, az=-10)
