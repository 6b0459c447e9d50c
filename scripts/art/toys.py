"""Things to hold in a hand, about one unit high and standing on the ground."""

import random

from lib import *

C = {'red': '#f0392e', 'green': '#2fb350', 'yellow': '#ffc01f', 'blue': '#3577f2'}


def pawn(c, **k):
    e = empty(k.get('loc', (0, 0, 0)), k.get('rot', (0, 0, 0)), k.get('scale', 1))
    m = enamel(c, rough=0.22)
    S = 's'
    b = brass(GOLD, 0.22)
    lathe([(0, 0, S), (0.33, 0, S), (0.365, 0.03), (0.37, 0.08), (0.345, 0.13), (0.3, 0.155, S)], m, parent=e)
    lathe([(0.3, 0.15, S), (0.27, 0.2), (0.2, 0.33), (0.145, 0.5), (0.125, 0.64), (0.13, 0.68, S)], m, parent=e)
    tube(circle(0.305, 0.157), b, 0.02, cyclic=True, parent=e)
    lathe([(0, 0.66, S), (0.17, 0.665), (0.2, 0.69), (0.17, 0.715), (0, 0.72, S)], b, parent=e)
    ball(0.235, m, (0, 0, 0.91), parent=e)
    return e


PIP = {
    1: [(0, 0)],
    2: [(-1, -1), (1, 1)],
    3: [(-1, -1), (0, 0), (1, 1)],
    4: [(-1, -1), (1, 1), (-1, 1), (1, -1)],
    5: [(-1, -1), (1, 1), (-1, 1), (1, -1), (0, 0)],
    6: [(-1, -1), (1, 1), (-1, 1), (1, -1), (-1, 0), (1, 0)],
}


def die(topv=5, front=3, right=1, loc=(0, 0, 0), rot=(0, 0, 0), scale=1, col='#fff6e6', pip='#2a1f33', one='#e0263c'):
    e = empty(loc, rot, scale)
    m = plain(col, rough=0.22, coat=1, coat_r=0.04)
    box(1, 1, 1, m, 0.17, 10, loc=(0, 0, 0.5), parent=e)

    def face(v, f):
        for x, y in PIP[v]:
            r = 0.15 if v == 1 else 0.098
            x *= 0.265
            y *= 0.265
            p = f(x, y)
            o = ball(r, plain(one if v == 1 else pip, rough=0.25, coat=1), p, parent=e, seg=32)
            n = Vector(f(0, 0)) - Vector((0, 0, 0.5))
            ax = max(range(3), key=lambda i: abs(n[i]))
            s = [1, 1, 1]
            s[ax] = 0.28
            o.scale = s

    face(topv, lambda x, y: (x, y, 1.0))
    face(front, lambda x, y: (x, -0.5, 0.5 + y))
    face(right, lambda x, y: (0.5, x, 0.5 + y))
    return e


def coin(loc=(0, 0, 0), rot=(0, 0, 0), scale=1):
    e = empty(loc, rot, scale)
    g = plain('#ffc544', rough=0.24, metal=0.92, coat=0.3)
    g2 = plain('#f5a91f', rough=0.34, metal=0.85)
    S = 's'
    lathe(
        [(0, 0, S), (0.46, 0, S), (0.5, 0.03), (0.5, 0.09), (0.46, 0.12, S), (0.41, 0.12, S), (0.385, 0.085, S), (0, 0.085, S)], g, parent=e
    )
    cyl(0.385, 0.02, g2, 0.002, (0, 0, 0.082), parent=e)
    for p in ([(-0.12, 0.2, 0.1), (-0.12, -0.2, 0.1)], [(-0.12, -0.0, 0.1), (0.12, 0.2, 0.1)], [(-0.03, 0.07, 0.1), (0.13, -0.2, 0.1)]):
        tube(p, g, 0.04, parent=e, smooth=False)
    return e


def gem(loc=(0, 0, 0), rot=(0, 0, 0), scale=1):
    e = empty(loc, rot, scale)
    v = [(0, 0, -0.5)]
    n = 8
    for i in range(n):
        a = (i + 0.5) * 2 * math.pi / n
        v.append((0.5 * math.cos(a), 0.5 * math.sin(a), 0.12))
    for i in range(n):
        a = (i) * 2 * math.pi / n
        v.append((0.33 * math.cos(a), 0.33 * math.sin(a), 0.34))
    f = []
    for i in range(n):
        j = (i + 1) % n
        f.append((0, 1 + j, 1 + i))
        f.append((1 + i, 1 + j, 9 + j))
        f.append((1 + i, 9 + j, 9 + i))
    f.append(tuple(range(9, 17)))
    mm, nt, p = base('gem')
    N = nt.nodes
    L = nt.links
    g = N.new('ShaderNodeNewGeometry')
    sp = N.new('ShaderNodeSeparateXYZ')
    L.new(g.outputs['Normal'], sp.inputs[0])
    vm = N.new('ShaderNodeVectorMath')
    vm.operation = 'DOT_PRODUCT'
    vm.inputs[1].default_value = (-0.55, -0.35, 0.75)
    L.new(g.outputs['Normal'], vm.inputs[0])
    r = N.new('ShaderNodeValToRGB')
    E = r.color_ramp.elements
    E[0].position = 0.0
    E[0].color = hexc('#1b4fd6')
    E[1].position = 1
    E[1].color = hexc('#d9f8ff')
    x = E.new(0.45)
    x.color = hexc('#2fb2fa')
    x = E.new(0.72)
    x.color = hexc('#74dcff')
    L.new(vm.outputs['Value'], r.inputs[0])
    L.new(r.outputs[0], p.inputs['Base Color'])
    L.new(r.outputs[0], p.inputs['Emission'])
    p.inputs['Emission Strength'].default_value = 0.35
    p.inputs['Roughness'].default_value = 0.06
    p.inputs['Clearcoat'].default_value = 1
    mesh(v, f, mm, parent=e)
    return e


def chest(kind='gold', opened=False, loc=(0, 0, 0), rot=(0, 0, 0), scale=1):
    e = empty(loc, rot, scale)
    P = dict(parent=e)
    wd = {
        'wood': ('#9c5f36', '#5f3319'),
        'silver': ('#5d7fc4', '#33508f'),
        'gold': ('#a23ce6', '#5a22b8'),
        'legend': ('#e0334f', '#8a1430'),
        'season': ('#12a57e', '#0a6b53'),
    }[kind]
    tr = {
        'wood': plain('#d08a4a', rough=0.3, metal=1),
        'silver': plain('#dfe6f2', rough=0.22, metal=1),
        'gold': brass('#ffc04a', 0.2),
        'legend': brass('#ffcf6a', 0.18),
        'season': brass('#ffcf6a', 0.18),
    }[kind]
    m = wood(wd[0], wd[1], scale=0.9, axis='X', rough=0.35, coat=0.7, seed=3) if kind == 'wood' else enamel(wd[0], rough=0.3)
    w, d, h = 1.25, 0.86, 0.5
    box(w, d, h, m, 0.05, 4, loc=(0, 0, h / 2), **P)
    for x in (-0.52, 0, 0.52):
        if x:
            box(0.12, d + 0.06, h + 0.03, tr, 0.03, 4, loc=(x, 0, h / 2), **P)
    box(w + 0.05, d + 0.05, 0.075, tr, 0.025, 3, loc=(0, 0, h - 0.02), **P)
    box(w + 0.04, d + 0.04, 0.07, tr, 0.02, 3, loc=(0, 0, 0.035), **P)
    lid = empty((0, d / 2, h + 0.02), (-62 if opened else 0, 0, 0), 1)
    lid.parent = e

    def arc(r, x0, x1, mat, rr=0):
        v = []
        f = []
        n = 28
        for x in (x0, x1):
            for i in range(n + 1):
                a = math.pi * i / n
                v.append((x, -d / 2 - math.cos(a) * (d / 2 + rr), math.sin(a) * (0.34 + rr)))
        for i in range(n):
            f.append((i, i + 1, n + 2 + i, n + 1 + i))
        f.append(tuple(range(n, -1, -1)))
        f.append(tuple(range(n + 1, 2 * n + 2)))
        f.append((0, n + 1, 2 * n + 1, n))
        o = mesh(v, f, mat, parent=lid)
        o.data.use_auto_smooth = True
        o.data.auto_smooth_angle = 30 * D
        for p in o.data.polygons:
            p.use_smooth = True
        b = o.modifiers.new('b', 'BEVEL')
        b.width = 0.022
        b.segments = 3
        b.limit_method = 'ANGLE'
        b.angle_limit = 50 * D
        return o

    arc(0, -w / 2, w / 2, m)
    for x in (-0.52, 0.52):
        arc(0, x - 0.062, x + 0.062, tr, 0.035)
    for x in (-w / 2, w / 2):
        arc(0, x - 0.025, x + 0.025, tr, 0.03)
    box(w + 0.05, 0.05, 0.075, tr, 0.02, 3, loc=(0, -d - 0.005, 0.03), parent=lid)
    if not opened:
        box(0.25, 0.09, 0.3, tr, 0.045, 5, loc=(0, -d / 2 - 0.035, h - 0.02), **P)
        ball(0.045, plain('#2a1430', rough=0.5), (0, -d / 2 - 0.078, h + 0.02), scale=(1, 0.4, 1), **P)
        box(0.03, 0.03, 0.1, plain('#2a1430', rough=0.5), 0.008, 2, loc=(0, -d / 2 - 0.078, h - 0.04), **P)
    else:
        ball(0.3, plain('#ffe9a0', emit='#ffd768', es=5), (0, 0, h - 0.1), scale=(1.6, 1, 0.35), **P)
        random.seed(2)
        for i in range(13):
            coin(
                (random.uniform(-0.45, 0.45), random.uniform(-0.26, 0.22), h + 0.02 + random.uniform(0, 0.12)),
                (random.uniform(-40, 40), random.uniform(-40, 40), random.uniform(0, 360)),
                0.34,
            ).parent = e
        gem((-0.25, -0.2, h + 0.25), (20, 15, 0), 0.32).parent = e
        gem((0.3, -0.05, h + 0.27), (-10, 25, 30), 0.28).parent = e
    return e


def qmark(c='#fff', loc=(0, 0, 0), rot=(0, 0, 0), scale=1, coat=True):
    e = empty(loc, rot, scale)
    m = enamel(c, rough=0.2)
    pts = [
        (-0.26, 0, 0.78),
        (-0.22, 0, 0.99),
        (0, 0, 1.1),
        (0.23, 0, 1.0),
        (0.27, 0, 0.79),
        (0.13, 0, 0.62),
        (0.0, 0, 0.5),
        (-0.0, 0, 0.36),
    ]
    tube(pts, m, 0.112, parent=e)
    for p in (pts[0], pts[-1]):
        ball(0.112, m, p, parent=e)
    ball(0.13, m, (0, 0, 0.12), parent=e)
    return e


def football(r=0.5, loc=(0, 0, 0), rot=(0, 0, 0)):
    e = empty(loc, rot)
    g = (1 + 5**0.5) / 2
    w = enamel('#fbfaff', rough=0.3)
    k = plain('#2a2340', rough=0.35, coat=0.6)
    ball(r, w, parent=e, seg=64)
    V = []
    for a in (-1, 1):
        for b in (-g, g):
            V += [(0, a, b), (a, b, 0), (b, 0, a)]
    V = [Vector(v).normalized() for v in V]
    for v in V:
        nb = sorted(V, key=lambda u: (u - v).length)[1:6]
        # order neighbours round v
        t = (nb[0] - v * nb[0].dot(v)).normalized()
        bt = v.cross(t)
        nb.sort(key=lambda u: math.atan2(u.dot(bt), u.dot(t)))
        pts = [(v * 0.64 + u * 0.36).normalized() * r * 1.012 for u in nb]
        c = v * r * 1.012
        vv = [tuple(c)] + [tuple(p) for p in pts]
        # subdivide so that the patch hugs the ball
        F = []
        P = []
        n = 6
        for i in range(5):
            A, B, C_ = Vector(vv[0]), Vector(vv[1 + i]), Vector(vv[1 + (i + 1) % 5])
            idx = {}
            for a in range(n + 1):
                for b in range(n + 1 - a):
                    q = (A * (n - a - b) + B * a + C_ * b) / n
                    idx[a, b] = len(P)
                    P.append(tuple(q.normalized() * r * 1.012))
            for a in range(n):
                for b in range(n - a):
                    F.append((idx[a, b], idx[a + 1, b], idx[a, b + 1]))
                    if a + b < n - 1:
                        F.append((idx[a + 1, b], idx[a + 1, b + 1], idx[a, b + 1]))
        mesh(P, F, k, smooth=True, parent=e)
        for u in nb:
            a = (v * 0.64 + u * 0.36).normalized() * r * 1.004
            b = (u * 0.64 + v * 0.36).normalized() * r * 1.004
            if (u - v).length < 1.1:
                tube([tuple(a), tuple(((a + b) / 2).normalized() * r * 1.004), tuple(b)], plain('#b8b2cc', rough=0.6), r * 0.012, parent=e)
    return e


def disc(c, c2='#ffffff', loc=(0, 0, 0), rot=(0, 0, 0), scale=1, mark='star'):
    e = empty(loc, rot, scale)
    m = enamel(c, rough=0.2)
    b = brass('#f0c067', 0.2)
    S = 's'
    lathe([(0, 0, S), (0.44, 0, S), (0.5, 0.05), (0.5, 0.12), (0.45, 0.19), (0.41, 0.2, S), (0.38, 0.175, S), (0, 0.175, S)], m, parent=e)
    tube(circle(0.395, 0.19), b, 0.02, cyclic=True, parent=e)
    w = enamel(c2, rough=0.25)
    if mark == 'star':
        p = []
        for i in range(10):
            a = (90 + i * 36) * D
            k = 0.26 if i % 2 == 0 else 0.125
            p.append((k * math.cos(a), k * math.sin(a)))
        curve([p], w, extrude=0.01, bevel=0.018, loc=(0, 0, 0.19), smoothpts=False, parent=e)
    else:
        curve(
            [[(-0.2, 0.2, 1), (0.2, 0.2, 1), (0.2, -0.02), (0, -0.25, 1), (-0.2, -0.02)]],
            w,
            extrude=0.01,
            bevel=0.018,
            loc=(0, 0, 0.19),
            parent=e,
        )
    return e


def trophy(loc=(0, 0, 0), rot=(0, 0, 0), scale=1):
    e = empty(loc, rot, scale)
    g = brass('#ffc14a', 0.17)
    S = 's'
    cyl(0.3, 0.2, enamel('#5b34c9'), 0.03, (0, 0, 0.1), parent=e)
    cyl(0.24, 0.05, g, 0.015, (0, 0, 0.22), parent=e)
    lathe(
        [
            (0, 0.24, S),
            (0.2, 0.245),
            (0.1, 0.31),
            (0.065, 0.38),
            (0.09, 0.45),
            (0.2, 0.52),
            (0.33, 0.66),
            (0.38, 0.85),
            (0.39, 1.02),
            (0.405, 1.05, S),
            (0.37, 1.05, S),
            (0.34, 0.9),
            (0.2, 0.66),
            (0, 0.6),
        ],
        g,
        parent=e,
    )
    for s in (-1, 1):
        tube([(s * 0.37, 0, 0.95), (s * 0.54, 0, 0.96), (s * 0.58, 0, 0.8), (s * 0.46, 0, 0.66), (s * 0.28, 0, 0.6)], g, 0.036, parent=e)
    p = []
    for i in range(10):
        a = (90 + i * 36) * D
        k = 0.15 if i % 2 == 0 else 0.072
        p.append((k * math.cos(a), k * math.sin(a)))
    curve([p], enamel('#fff7e0'), extrude=0.012, bevel=0.014, loc=(0, -0.372, 0.86), rot=(83, 0, 0), smoothpts=False, parent=e)
    return e


def crown(loc=(0, 0, 0), rot=(0, 0, 0), scale=1):
    e = empty(loc, rot, scale)
    g = brass('#ffc14a', 0.17)
    n = 5
    v = []
    f = []
    N = 120
    for k, rr in ((0, 0.42), (1, 0.385)):
        for i in range(N):
            a = 2 * math.pi * i / N
            t = (i / N * n) % 1
            z = 0.2 + 0.34 * abs(1 - 2 * t) ** 1.25
            R = rr + (z * 0.16)
            v += [(rr * math.cos(a), rr * math.sin(a), 0), (R * math.cos(a), R * math.sin(a), z)]
    for i in range(N):
        j = (i + 1) % N
        o = 2 * N
        f += [
            (2 * i, 2 * j, 2 * j + 1, 2 * i + 1),
            (o + 2 * i, o + 2 * i + 1, o + 2 * j + 1, o + 2 * j),
            (2 * i + 1, 2 * j + 1, o + 2 * j + 1, o + 2 * i + 1),
            (2 * i, o + 2 * i, o + 2 * j, 2 * j),
        ]
    mesh(v, f, g, smooth=True, parent=e).data.use_auto_smooth = True
    for i in range(n):
        a = 2 * math.pi * i / n
        ball(0.062, enamel('#ff4f74') if i % 2 else enamel('#7a55f2'), (0.51 * math.cos(a), 0.51 * math.sin(a), 0.57), parent=e)
    tube(circle(0.425, 0.03), g, 0.045, cyclic=True, parent=e)
    for i in range(10):
        a = 2 * math.pi * (i + 0.5) / 10
        ball(0.04, enamel('#4fc3ff') if i % 2 else enamel('#ffffff'), (0.45 * math.cos(a), 0.45 * math.sin(a), 0.11), parent=e)
    return e


def cup(loc=(0, 0, 0), rot=(0, 0, 0), scale=1, c='#7b3fe4'):
    e = empty(loc, rot, scale)
    S = 's'
    m = felt(c, scale=30, bump=0.4)
    m = enamel(c, rough=0.45)
    b = brass(GOLD, 0.22)
    lathe([(0, 0, S), (0.36, 0, S), (0.39, 0.03), (0.44, 0.6), (0.48, 1.0, S), (0.41, 1.0, S), (0.36, 0.1), (0, 0.08)], m, parent=e)
    for z, r in ((0.1, 0.4), (0.9, 0.475)):
        tube(circle(r, z), b, 0.028, cyclic=True, parent=e)
    return e


def bulb_wheel(loc=(0, 0, 0), rot=(0, 0, 0), scale=1):
    e = empty(loc, rot, scale)
    g = brass('#ffbf46', 0.22)
    cols = ['#6a3df0', '#2f7bff', '#ffc12e', '#6a3df0', '#2f7bff', '#ffc12e', '#ff4f6d', '#2f7bff']
    S = 's'
    lathe([(0.42, 0, S), (0.52, 0, S), (0.55, 0.05), (0.54, 0.12), (0.5, 0.14), (0.44, 0.13, S), (0.42, 0.08, S)], g, parent=e)
    cyl(0.44, 0.08, g, 0.01, (0, 0, 0.04), parent=e)
    for i, c in enumerate(cols):
        a0 = i * math.pi / 4 + 0.02
        a1 = (i + 1) * math.pi / 4 - 0.02
        p = [(0.1 * math.cos((a0 + a1) / 2), 0.1 * math.sin((a0 + a1) / 2))] + [
            (0.41 * math.cos(a0 + (a1 - a0) * k / 8), 0.41 * math.sin(a0 + (a1 - a0) * k / 8)) for k in range(9)
        ]
        curve([p], enamel(c, rough=0.2), extrude=0.01, bevel=0.012, loc=(0, 0, 0.1), smoothpts=False, parent=e)
    lathe([(0, 0.2, S), (0.09, 0.19), (0.12, 0.15), (0.13, 0.1, S)], g, parent=e)
    for i in range(16):
        a = i * math.pi / 8
        ball(0.022, plain('#fff', emit='#fff1c8', es=2), (0.495 * math.cos(a), 0.495 * math.sin(a), 0.135), parent=e)
    return e


def heart(c, loc, rot, scale, parent=None, depth=0.1, bev=0.09):
    e = empty(loc, rot, scale)
    if parent:
        e.parent = parent
    curve(
        [[(0, -0.42, 1), (-0.4, -0.02), (-0.44, 0.26), (-0.22, 0.42), (0, 0.26, 1), (0.22, 0.42), (0.44, 0.26), (0.4, -0.02)]],
        enamel(c, rough=0.2),
        extrude=depth,
        bevel=bev,
        parent=e,
    )
    return e


def rounded(w, h, r, n=6):
    p = []
    for cx, cy, a0 in ((w / 2 - r, h / 2 - r, 0), (-w / 2 + r, h / 2 - r, 90), (-w / 2 + r, -h / 2 + r, 180), (w / 2 - r, -h / 2 + r, 270)):
        for i in range(n + 1):
            a = (a0 + 90 * i / n) * D
            p.append((cx + r * math.cos(a), cy + r * math.sin(a)))
    return p
