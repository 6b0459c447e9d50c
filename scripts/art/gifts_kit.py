"""What gifts and badges share beyond the other toys: soft bodies, petals, cloth, glass, jewels, and a camera that finds its subject."""

import random

from lib import *
from toys import gem, heart, rounded

PX = 288


def portrait(name, el=16, az=-22, fill=0.97, light=1.0, tilt=0):
    """The picture of what the function below builds, whatever its size: it is brought to the middle and to the height of a toy."""

    def add(build):
        @picture('gift-' + name)
        def draw(_):
            still_life(build, el, az, fill, light, tilt)

        return build

    return add


def still_life(build, el, az, fill, light, tilt=0, px=PX):
    sprite(px)
    cycles = bpy.context.scene.cycles
    cycles.max_bounces, cycles.diffuse_bounces, cycles.glossy_bounces = 5, 2, 2
    build()
    if tilt:
        leaning = empty(rot=(0, tilt, 0))
        for o in bpy.context.scene.objects:
            if o.parent is None and o != leaning and (o.type == 'EMPTY' or o.visible_camera):
                o.parent = leaning
    pose(el, az, fill)
    toy_lights(light)


def solid(o):
    return o.type in ('MESH', 'CURVE', 'SURFACE', 'META', 'FONT') and not o.hide_render and o.visible_camera


def pose(el, az, fill):
    """Brings everything to one unit before the camera, and the ground under it."""
    scene = bpy.context.scene
    bpy.context.view_layer.update()
    graph = bpy.context.evaluated_depsgraph_get()
    se, ce, sa, ca = math.sin(el * D), math.cos(el * D), math.sin(az * D), math.cos(az * D)
    axes = [Vector((ca, sa, 0)), Vector((-sa * se, ca * se, ce)), Vector((sa * ce, -ca * ce, se))]  # right, up, towards the eye
    low, high, ground = [1e9] * 3, [-1e9] * 3, 1e9
    for o in [o for o in scene.objects if solid(o)]:
        shape = o.evaluated_get(graph)
        me = shape.to_mesh()
        for v in list(me.vertices)[:: 1 + len(me.vertices) // 3000] if me else []:
            p = o.matrix_world @ v.co
            ground = min(ground, p.z)
            for i, axis in enumerate(axes):
                d = axis.dot(p)
                low[i], high[i] = min(low[i], d), max(high[i], d)
        shape.to_mesh_clear()
    k = 1 / max(high[0] - low[0], high[1] - low[1])
    middle = sum((axis * ((a + b) / 2) for axis, a, b in zip(axes, low, high)), Vector())
    root = empty(tuple(Vector((0, 0, 0.5)) - middle * k), scale=k)
    for o in scene.objects:
        if o.parent is None and o != root and (o.visible_camera or o.type == 'EMPTY'):
            o.parent = root
        elif o.parent is None and o != root:
            o.location.z = k * (ground - middle.z) + 0.5
    see(1 / fill, el, 0.5, az=az)


# Materials


def ramp(nt, stops):
    r = nt.nodes.new('ShaderNodeValToRGB')
    e = r.color_ramp.elements
    e[0].position, e[0].color = stops[0][0], hexc(stops[0][1])
    e[1].position, e[1].color = stops[-1][0], hexc(stops[-1][1])
    for at, c in stops[1:-1]:
        e.new(at).color = hexc(c)
    return r


def coords(nt, kind='Object', scale=(1, 1, 1), loc=(0, 0, 0), rot=(0, 0, 0)):
    t = nt.nodes.new('ShaderNodeTexCoord')
    m = nt.nodes.new('ShaderNodeMapping')
    m.inputs['Scale'].default_value = scale
    m.inputs['Location'].default_value = loc
    m.inputs['Rotation'].default_value = [a * D for a in rot]
    nt.links.new(t.outputs[kind], m.inputs[0])
    return m.outputs[0]


def fade(*colours, axis='Z', low=0, high=1, rough=0.3, coat=0.6, emit=0, metal=0, steps=None):
    """Colours that follow one another along an axis of the thing."""
    m, nt, p = base('fade')
    xyz = nt.nodes.new('ShaderNodeSeparateXYZ')
    nt.links.new(coords(nt), xyz.inputs[0])
    mr = nt.nodes.new('ShaderNodeMapRange')
    mr.inputs[1].default_value, mr.inputs[2].default_value = low, high
    nt.links.new(xyz.outputs['XYZ'.index(axis)], mr.inputs[0])
    at = steps or [i / (len(colours) - 1) for i in range(len(colours))]
    r = ramp(nt, list(zip(at, colours)))
    nt.links.new(mr.outputs[0], r.inputs[0])
    nt.links.new(r.outputs[0], p.inputs['Base Color'])
    if emit:
        nt.links.new(r.outputs[0], p.inputs['Emission'])
        p.inputs['Emission Strength'].default_value = emit
    p.inputs['Roughness'].default_value = rough
    p.inputs['Clearcoat'].default_value = coat
    p.inputs['Metallic'].default_value = metal
    return m


def speckled(ground, spots, scale=12, size=0.32, rough=0.5, coat=0.2, soft=0.04, stretch=(1, 1, 1), seed=0):
    """Round spots on a ground: fur, eggs, seeds, stars."""
    m, nt, p = base('spots')
    v = nt.nodes.new('ShaderNodeTexVoronoi')
    v.inputs['Scale'].default_value = scale
    nt.links.new(coords(nt, scale=stretch, loc=(seed, seed * 2, 0)), v.inputs[0])
    r = ramp(nt, [(size, spots), (size + soft, ground)])
    nt.links.new(v.outputs['Distance'], r.inputs[0])
    nt.links.new(r.outputs[0], p.inputs['Base Color'])
    p.inputs['Roughness'].default_value = rough
    p.inputs['Clearcoat'].default_value = coat
    return m


def cloudy(*colours, scale=3, detail=3, rough=0.3, coat=0.7, emit=0, bump=0, low=0.35, high=0.65, metal=0, twist=0.0, stretch=(1, 1, 1)):
    """Colours that run into each other: marble, planets, the sky."""
    m, nt, p = base('clouds')
    n = nt.nodes.new('ShaderNodeTexNoise')
    n.inputs['Scale'].default_value = scale
    n.inputs['Detail'].default_value = detail
    n.inputs['Distortion'].default_value = twist
    nt.links.new(coords(nt, scale=stretch), n.inputs[0])
    r = ramp(nt, [(low + (high - low) * i / (len(colours) - 1), c) for i, c in enumerate(colours)])
    nt.links.new(n.outputs['Fac'], r.inputs[0])
    nt.links.new(r.outputs[0], p.inputs['Base Color'])
    if emit:
        nt.links.new(r.outputs[0], p.inputs['Emission'])
        p.inputs['Emission Strength'].default_value = emit
    if bump:
        b = nt.nodes.new('ShaderNodeBump')
        b.inputs['Strength'].default_value = bump
        b.inputs['Distance'].default_value = 0.04
        nt.links.new(n.outputs['Fac'], b.inputs['Height'])
        nt.links.new(b.outputs[0], p.inputs['Normal'])
    p.inputs['Roughness'].default_value = rough
    p.inputs['Clearcoat'].default_value = coat
    p.inputs['Metallic'].default_value = metal
    return m


def plush(c, deep=None):
    """Short soft fur."""
    return felt(c, deep or None, scale=26, bump=0.35, sheen=0.9)


def glow(c, strength=2.5):
    return plain(c, emit=c, es=strength)


def glass(c='#cfe6ff', body=0.1, rim=0.75):
    """Clear in the middle and bright at the rim. It shows what is behind it, also on a page."""
    m, nt, p = base('glass')
    N, L = nt.nodes, nt.links
    out = N['Material Output']
    clear = N.new('ShaderNodeBsdfTransparent')
    clear.inputs[0].default_value = (1, 1, 1, 1)
    p.inputs['Base Color'].default_value = hexc(c)
    p.inputs['Emission'].default_value = hexc(c)
    p.inputs['Emission Strength'].default_value = 0.12
    p.inputs['Roughness'].default_value = 0.04
    facing = N.new('ShaderNodeLayerWeight')
    facing.inputs[0].default_value = 0.22
    mr = N.new('ShaderNodeMapRange')
    mr.inputs[3].default_value, mr.inputs[4].default_value = body, rim
    L.new(facing.outputs['Facing'], mr.inputs[0])
    mix = N.new('ShaderNodeMixShader')
    L.new(mr.outputs[0], mix.inputs[0])
    L.new(clear.outputs[0], mix.inputs[1])
    L.new(p.outputs[0], mix.inputs[2])
    # A little of everything around is mirrored in it.
    shine = N.new('ShaderNodeBsdfGlossy')
    shine.inputs['Roughness'].default_value = 0.05
    both = N.new('ShaderNodeMixShader')
    both.inputs[0].default_value = 0.03
    L.new(mix.outputs[0], both.inputs[1])
    L.new(shine.outputs[0], both.inputs[2])
    L.new(both.outputs[0], out.inputs[0])
    return m


def jewel(deep, mid, light, shine=0.35):
    """Each facet has the tone of where it looks: a cut stone without the noise of real glass."""
    m, nt, p = base('jewel')
    g = nt.nodes.new('ShaderNodeNewGeometry')
    dot = nt.nodes.new('ShaderNodeVectorMath')
    dot.operation = 'DOT_PRODUCT'
    dot.inputs[1].default_value = (-0.55, -0.35, 0.75)
    nt.links.new(g.outputs['True Normal'], dot.inputs[0])
    r = ramp(nt, [(0, deep), (0.45, mid), (1, light)])
    nt.links.new(dot.outputs['Value'], r.inputs[0])
    nt.links.new(r.outputs[0], p.inputs['Base Color'])
    nt.links.new(r.outputs[0], p.inputs['Emission'])
    p.inputs['Emission Strength'].default_value = shine
    p.inputs['Roughness'].default_value = 0.06
    p.inputs['Clearcoat'].default_value = 1
    return m


RUBY = ('#8d0630', '#f0285c', '#ffc4d2')
EMERALD = ('#04603c', '#14b870', '#c6ffe2')
SAPPHIRE = ('#1b2fb0', '#3f7bff', '#d9ecff')
AMETHYST = ('#4a1ba8', '#9a5cff', '#ecdcff')
DIAMOND = ('#5aa6e8', '#b6e2ff', '#ffffff')
TURQUOISE = '#19b8c4'


def gold(rough=0.17):
    return brass('#ffc14a', rough)


def silver(rough=0.2):
    return plain('#e4e9f5', rough=rough, metal=1)


# Shapes


def up(points, mat, depth=0.08, bevel=0.03, loc=(0, 0, 0), rot=(0, 0, 0), corners=False, scale=None, parent=None, res=5):
    """A flat shape, given as (x, height), that stands up and faces the camera."""
    polys = points if hasattr(points[0][0], '__len__') else [points]
    return curve(
        polys,
        mat,
        extrude=depth,
        bevel=bevel,
        loc=loc,
        rot=(90 + rot[0], rot[1], rot[2]),
        smoothpts=not corners,
        scale=scale,
        parent=parent,
        res=res,
    )


def star(r, r2, n=5, turn=90):
    p = []
    for i in range(2 * n):
        a = (turn + i * 180 / n) * D
        k = r2 if i % 2 else r
        p.append((k * math.cos(a), k * math.sin(a)))
    return p


def ring(r, mat, t=0.03, loc=(0, 0, 0), rot=None, parent=None):
    return tube(circle(r), mat, t, loc=loc, rot=rot, parent=parent, cyclic=True)


def rod(a, b, mat, r=0.03, parent=None):
    return tube([a, b], mat, r, smooth=False, parent=parent)


def around(n, r, z=0, start=0):
    """Places on a ring, each with its angle in degrees."""
    return [(r * math.cos((start + i * 360 / n) * D), r * math.sin((start + i * 360 / n) * D), z, start + i * 360 / n) for i in range(n)]


def cloth(f, mat, nu=24, nv=24, thick=0.02, loc=(0, 0, 0), rot=None, parent=None, scale=None):
    """A sheet: `f` takes two numbers from 0 to 1 and gives a place."""
    v = [f(i / nu, j / nv) for j in range(nv + 1) for i in range(nu + 1)]
    w = nu + 1
    faces = [(j * w + i, j * w + i + 1, (j + 1) * w + i + 1, (j + 1) * w + i) for j in range(nv) for i in range(nu)]
    o = mesh(v, faces, mat, smooth=True, loc=loc, rot=rot, parent=parent, scale=scale)
    if thick:
        m = o.modifiers.new('t', 'SOLIDIFY')
        m.thickness = thick
        m.offset = 0
        b = o.modifiers.new('b', 'SUBSURF')
        b.levels = b.render_levels = 1
    return o


def petal(mat, length=0.5, width=0.4, curl=0.3, cup=0.25, thick=0.02, point=0.5, loc=(0, 0, 0), rot=None, parent=None, scale=None):
    """It grows along x from its root, bends up by `curl` and is hollow by `cup`. `point`: blunt with less, sharp with more."""

    def f(u, v):
        w = width * (math.sin(math.pi * min(v * 0.94 + 0.03, 1)) ** point) * (0.35 + 0.65 * v**0.5) * (u - 0.5)
        x = length * v
        return (x, w, curl * v * v + cup * (2 * u - 1) ** 2 * width * math.sin(math.pi * v))

    return cloth(f, mat, 10, 14, thick, loc=loc, rot=rot, parent=parent, scale=scale)


def spine(points, radii, close=0.3):
    """Balls along a bent line, for `clay`: a neck, a tail, a leg."""
    if not hasattr(radii, '__len__'):
        radii = [radii] * len(points)
    out = []
    P = [Vector(p) for p in points]
    for i in range(len(P) - 1):
        a, b = P[max(i - 1, 0)], P[min(i + 2, len(P) - 1)]
        steps = max(2, int((P[i + 1] - P[i]).length / (min(radii[i], radii[i + 1]) * close)))
        for s in range(steps + (i == len(P) - 2)):
            t = s / steps
            c = 0.5 * (
                2 * P[i]
                + (P[i + 1] - a) * t
                + (2 * a - 5 * P[i] + 4 * P[i + 1] - b) * t * t
                + (3 * P[i] - a - 3 * P[i + 1] + b) * t**3
            )
            out.append((tuple(c), radii[i] + (radii[i + 1] - radii[i]) * t))
    return out


def clay(parts, mat, detail=0.022, soft=8, loc=(0, 0, 0), rot=None, parent=None, scale=None):
    """One soft body of many balls: (place, radius or radii[, turn])."""
    v = []
    f = []
    seg, rings = 16, 10
    unit = [(0, 0, 1)]
    unit += [
        (
            math.sin(math.pi * i / rings) * math.cos(2 * math.pi * j / seg),
            math.sin(math.pi * i / rings) * math.sin(2 * math.pi * j / seg),
            math.cos(math.pi * i / rings),
        )
        for i in range(1, rings)
        for j in range(seg)
    ] + [(0, 0, -1)]
    from mathutils import Euler

    for place, r, *turn in parts:
        o = len(v)
        r = r if hasattr(r, '__len__') else (r, r, r)
        m = Euler([a * D for a in turn[0]]).to_matrix() if turn else None
        for p in unit:
            q = Vector((p[0] * r[0], p[1] * r[1], p[2] * r[2]))
            v.append(tuple((m @ q if m else q) + Vector(place)))
        last = o + len(unit) - 1
        for j in range(seg):
            k = (j + 1) % seg
            f.append((o, o + 1 + j, o + 1 + k))
            f.append((last, last - seg + k, last - seg + j))
        for i in range(rings - 2):
            for j in range(seg):
                a, b = o + 1 + i * seg + j, o + 1 + i * seg + (j + 1) % seg
                f.append((a, a + seg, b + seg, b))
    body = mesh(v, f, mat, loc=loc, rot=rot, parent=parent, scale=scale)
    m = body.modifiers.new('r', 'REMESH')
    m.mode = 'VOXEL'
    m.voxel_size = detail
    m.use_smooth_shade = True
    if soft:
        s = body.modifiers.new('s', 'SMOOTH')
        s.factor = 0.5
        s.iterations = soft
    return body


def eye(loc, r=0.05, parent=None, look=(-0.25, -0.9, 0.35), c='#1d1426'):
    """A dark bead with a light in it."""
    ball(r, plain(c, rough=0.08, coat=1), loc, parent=parent, seg=24)
    at = Vector(loc) + Vector(look).normalized() * r * 0.82
    ball(r * 0.34, glow('#ffffff', 1.6), tuple(at), parent=parent, seg=12)


def flame(loc, r=0.1, parent=None):
    """A candle's light."""
    shape = [(0, -r, 's'), (r * 0.62, -r * 0.6), (r * 0.7, r * 0.1), (r * 0.3, r * 1.1), (0, r * 2, 's')]
    lathe(shape, fade('#ff7a1a', '#ffd84a', '#fff6c0', low=-r, high=r * 1.6, emit=2.2), segs=32, loc=loc, parent=parent)


def scatter(n, place, seed=1):
    """Calls `place` with so many triples of random numbers."""
    dice = random.Random(seed)
    for _ in range(n):
        place(dice.random(), dice.random(), dice.random())


def sparkle(places, c='#ffc93a', size=0.07):
    """Small four-pointed lights in the air around something precious."""
    for i, p in enumerate(places):
        k = size * (1, 0.7, 0.85)[i % 3]
        up(star(k, k * 0.26, 4), glow(c, 1.3), depth=k * 0.05, bevel=k * 0.08, loc=p, corners=True)


def stone(colours, loc=(0, 0, 0), r=0.08, rot=None, parent=None, flat=0.6):
    """A cut stone that looks along its z."""
    n = 8
    v = [(0.62 * r * math.cos(i * math.pi / 4), 0.62 * r * math.sin(i * math.pi / 4), r * flat) for i in range(n)]
    v += [(r * math.cos((i + 0.5) * math.pi / 4), r * math.sin((i + 0.5) * math.pi / 4), r * flat * 0.35) for i in range(n)]
    v += [(0, 0, -r * flat)]
    f = [tuple(range(n))]
    for i in range(n):
        j = (i + 1) % n
        f += [(i, 8 + i, j), (8 + i, 8 + j, j), (8 + i, 16, 8 + j)]
    return mesh(v, f, jewel(*colours), loc=loc, rot=rot, parent=parent)


def wheel(r, loc, tyre='#2a2538', rim=None, w=0.08, parent=None, rot=(90, 0, 0), hub=0.55):
    e = empty(loc, rot)
    if parent:
        e.parent = parent
    lathe(
        [(r * 0.6, -w / 2, 's'), (r * 0.9, -w / 2), (r, -w / 4), (r, w / 4), (r * 0.9, w / 2), (r * 0.6, w / 2, 's')],
        plain(tyre, rough=0.5),
        segs=48,
        n=4,
        parent=e,
    )
    cyl(r * 0.68, w * 0.86, rim or silver(), 0.012, parent=e, segs=48)
    cyl(r * hub * 0.45, w * 1.1, plain(tyre, rough=0.4), 0.012, parent=e, segs=32)
    return e
