"""What every toy shares: scene, light, camera, materials and solids, for Blender 3.4 (Cycles, no add-ons)."""

import math
import os
import sys

import bpy
from mathutils import Vector

D = math.pi / 180
GOLD = '#f2b84c'

_words = sys.argv[sys.argv.index('--') + 1 :] if '--' in sys.argv else []
_settings = dict(word.split('=', 1) for word in _words if '=' in word)
OUT = os.path.abspath(_settings.get('out', 'out'))
# How many rays a pixel gets, and how large a picture is beside its full size.
SAMPLES = int(_settings.get('samples', '170'))
SCALE = float(_settings.get('scale', '1'))

PICTURES = {}


def picture(*names):
    """What follows draws the pictures of these names; it is told which."""

    def add(draw):
        for name in names:
            PICTURES[name] = draw
        return draw

    return add


def draw_wanted():
    for name in [word for word in _words if '=' not in word] or PICTURES:
        PICTURES[name](name)
        render(name)


def hexc(h):
    """A colour as the renderer counts it, from #rgb or #rrggbb."""
    h = h.lstrip('#')
    h = ''.join(x * 2 for x in h) if len(h) == 3 else h
    c = [int(h[i : i + 2], 16) / 255 for i in (0, 2, 4)]
    return tuple((x / 12.92 if x <= 0.04045 else ((x + 0.055) / 1.055) ** 2.4) for x in c) + (1,)


def reset(w, h, transparent=True, look='Medium High Contrast', exposure=0.0, vt='Filmic'):
    bpy.ops.wm.read_factory_settings(use_empty=True)
    s = bpy.context.scene
    s.render.engine = 'CYCLES'
    s.cycles.device = 'CPU'
    s.cycles.samples = SAMPLES
    s.cycles.use_adaptive_sampling = True
    s.cycles.adaptive_threshold = 0.012
    s.cycles.use_denoising = False
    s.cycles.max_bounces = 6
    s.cycles.caustics_reflective = False
    s.cycles.caustics_refractive = False
    s.cycles.sample_clamp_indirect = 3
    s.cycles.blur_glossy = 1.0
    s.render.resolution_x = round(w * SCALE)
    s.render.resolution_y = round(h * SCALE)
    s.render.film_transparent = transparent
    s.render.image_settings.file_format = 'PNG'
    s.render.image_settings.color_mode = 'RGBA'
    s.view_settings.view_transform = vt
    s.view_settings.look = look
    s.view_settings.exposure = exposure
    s.render.use_persistent_data = False
    w_ = bpy.data.worlds.new('w')
    s.world = w_
    w_.use_nodes = True
    return s


def world(top='#dfe6ff', bottom='#6b5a86', strength=0.55):
    """The light from all around, from above and from below."""
    nt = bpy.context.scene.world.node_tree
    nt.nodes.clear()
    o = nt.nodes.new('ShaderNodeOutputWorld')
    b = nt.nodes.new('ShaderNodeBackground')
    r = nt.nodes.new('ShaderNodeValToRGB')
    g = nt.nodes.new('ShaderNodeSeparateXYZ')
    t = nt.nodes.new('ShaderNodeTexCoord')
    m = nt.nodes.new('ShaderNodeMapRange')
    m.inputs[1].default_value = -1
    nt.links.new(t.outputs['Generated'], g.inputs[0])
    nt.links.new(g.outputs[2], m.inputs[0])
    nt.links.new(m.outputs[0], r.inputs[0])
    r.color_ramp.elements[0].color = hexc(bottom)
    r.color_ramp.elements[1].color = hexc(top)
    r.color_ramp.elements[0].position = 0.25
    nt.links.new(r.outputs[0], b.inputs[0])
    b.inputs[1].default_value = strength
    nt.links.new(b.outputs[0], o.inputs[0])


def area(loc, target, size, power, color='#ffffff', sy=None):
    """A lamp of some size that shines at a target."""
    l = bpy.data.lights.new('a', 'AREA')
    l.energy = power
    l.size = size
    l.color = hexc(color)[:3]
    if sy:
        l.shape = 'RECTANGLE'
        l.size_y = sy
    o = bpy.data.objects.new('a', l)
    bpy.context.collection.objects.link(o)
    o.location = loc
    d = Vector(target) - Vector(loc)
    o.rotation_euler = d.to_track_quat('-Z', 'Y').to_euler()
    return o


def camera(loc, target, ortho=None, lens=50, shift=(0, 0)):
    """Looks from a place at a target; with `ortho`, so many units wide and without perspective."""
    c = bpy.data.cameras.new('c')
    o = bpy.data.objects.new('c', c)
    bpy.context.collection.objects.link(o)
    o.location = loc
    d = Vector(target) - Vector(loc)
    if abs(d.x) < 1e-6 and abs(d.y) < 1e-6:
        o.rotation_euler = (0, 0, 0)
    else:
        o.rotation_euler = d.to_track_quat('-Z', 'Y').to_euler()
    if ortho:
        c.type = 'ORTHO'
        c.ortho_scale = ortho
    else:
        c.lens = lens
    c.shift_x, c.shift_y = shift
    bpy.context.scene.camera = o
    return o


def render(name):
    s = bpy.context.scene
    s.render.filepath = os.path.join(OUT, name + '.png')
    bpy.ops.render.render(write_still=True)
    print('done', name, flush=True)


# Materials
def base(name):
    """A new material: itself, its nodes, and the one that gives it its surface."""
    m = bpy.data.materials.new(name)
    m.use_nodes = True
    nt = m.node_tree
    return m, nt, nt.nodes['Principled BSDF']


def plain(color, rough=0.35, metal=0, coat=0, coat_r=0.05, spec=0.5, name='m', emit=None, es=1):
    m, nt, p = base(name)
    p.inputs['Base Color'].default_value = hexc(color)
    p.inputs['Roughness'].default_value = rough
    p.inputs['Metallic'].default_value = metal
    p.inputs['Clearcoat'].default_value = coat
    p.inputs['Clearcoat Roughness'].default_value = coat_r
    p.inputs['Specular'].default_value = spec
    if emit:
        p.inputs['Emission'].default_value = hexc(emit)
        p.inputs['Emission Strength'].default_value = es
    return m


def enamel(c, **k):
    return plain(c, rough=k.pop('rough', 0.32), coat=1, coat_r=0.06, **k)


def brass(c='#e8b454', rough=0.24):
    return plain(c, rough=rough, metal=1)


def wood(
    c1, c2, c3=None, grain=0.38, scale=1.0, axis='X', rough=0.42, coat=0.35, stretch=9, bump=0.03, seed=0, coords='Object', contrast=1.0
):
    """Wood with its grain along an axis; two or three tones, the lighter first."""
    m, nt, p = base('wood')
    N = nt.nodes
    L = nt.links
    tc = N.new('ShaderNodeTexCoord')
    mp = N.new('ShaderNodeMapping')
    L.new(tc.outputs[coords], mp.inputs[0])
    s = [scale * stretch] * 3
    s['XYZ'.index(axis)] = scale
    mp.inputs['Scale'].default_value = s
    mp.inputs['Location'].default_value = (seed * 3.7, seed * 1.3, seed * 2.1)
    n1 = N.new('ShaderNodeTexNoise')
    n1.inputs['Scale'].default_value = 1.1
    n1.inputs['Detail'].default_value = 7
    n1.inputs['Roughness'].default_value = 0.62
    n1.inputs['Distortion'].default_value = 0.5
    L.new(mp.outputs[0], n1.inputs[0])
    mp2 = N.new('ShaderNodeMapping')
    L.new(tc.outputs[coords], mp2.inputs[0])
    s2 = [scale * stretch * 7] * 3
    s2['XYZ'.index(axis)] = scale * 1.6
    mp2.inputs['Scale'].default_value = s2
    n2 = N.new('ShaderNodeTexNoise')
    n2.inputs['Scale'].default_value = 1
    n2.inputs['Detail'].default_value = 4
    L.new(mp2.outputs[0], n2.inputs[0])
    r = N.new('ShaderNodeValToRGB')
    e = r.color_ramp.elements
    e[0].position = 0.5 - 0.2 / contrast
    e[1].position = 0.5 + 0.2 / contrast
    e[0].color = hexc(c2)
    e[1].color = hexc(c1)
    if c3:
        x = e.new(0.5)
        x.color = hexc(c3)
    L.new(n1.outputs['Fac'], r.inputs[0])
    mx = N.new('ShaderNodeMixRGB')
    mx.blend_type = 'MULTIPLY'
    mx.inputs[0].default_value = grain
    L.new(r.outputs[0], mx.inputs[1])
    r2 = N.new('ShaderNodeValToRGB')
    r2.color_ramp.elements[0].position = 0.35
    r2.color_ramp.elements[1].position = 0.62
    r2.color_ramp.elements[0].color = (0.35, 0.3, 0.28, 1)
    L.new(n2.outputs['Fac'], r2.inputs[0])
    L.new(r2.outputs[0], mx.inputs[2])
    L.new(mx.outputs[0], p.inputs['Base Color'])
    b = N.new('ShaderNodeBump')
    b.inputs['Strength'].default_value = bump * 4
    b.inputs['Distance'].default_value = 0.02
    L.new(n2.outputs['Fac'], b.inputs['Height'])
    L.new(b.outputs[0], p.inputs['Normal'])
    p.inputs['Roughness'].default_value = rough
    p.inputs['Clearcoat'].default_value = coat
    p.inputs['Clearcoat Roughness'].default_value = 0.12
    return m


def felt(c, c2=None, scale=60, bump=0.5, sheen=0.6):
    m, nt, p = base('felt')
    N = nt.nodes
    L = nt.links
    tc = N.new('ShaderNodeTexCoord')
    n = N.new('ShaderNodeTexNoise')
    n.inputs['Scale'].default_value = scale
    n.inputs['Detail'].default_value = 6
    n.inputs['Roughness'].default_value = 0.8
    L.new(tc.outputs['Object'], n.inputs[0])
    r = N.new('ShaderNodeValToRGB')
    r.color_ramp.elements[0].position = 0.3
    r.color_ramp.elements[1].position = 0.7
    a = hexc(c)
    b_ = hexc(c2) if c2 else tuple(x * 0.62 for x in a[:3]) + (1,)
    r.color_ramp.elements[0].color = b_
    r.color_ramp.elements[1].color = a
    L.new(n.outputs['Fac'], r.inputs[0])
    L.new(r.outputs[0], p.inputs['Base Color'])
    b = N.new('ShaderNodeBump')
    b.inputs['Strength'].default_value = bump
    b.inputs['Distance'].default_value = 0.01
    L.new(n.outputs['Fac'], b.inputs['Height'])
    L.new(b.outputs[0], p.inputs['Normal'])
    p.inputs['Roughness'].default_value = 1
    p.inputs['Specular'].default_value = 0.1
    p.inputs['Sheen'].default_value = sheen
    return m


# Solids
def link(o, mat=None, loc=None, rot=None, scale=None, smooth=False, parent=None):
    bpy.context.collection.objects.link(o)
    if mat:
        o.data.materials.clear()
        o.data.materials.append(mat)
    if loc:
        o.location = loc
    if rot:
        o.rotation_euler = [a * D for a in rot]
    if scale:
        o.scale = scale if hasattr(scale, '__len__') else (scale,) * 3
    if smooth:
        for f in o.data.polygons:
            f.use_smooth = True
    if parent:
        o.parent = parent
    return o


def mesh(v, f, mat=None, **k):
    me = bpy.data.meshes.new('m')
    me.from_pydata(v, [], f)
    me.update()
    return link(bpy.data.objects.new('o', me), mat, **k)


def catmull(pts, n=8):
    """smooth a profile; points are (r,z) or (r,z,'s') for a sharp corner"""
    out = []
    P = [p[:2] for p in pts]
    sharp = [len(p) > 2 for p in pts]
    for i in range(len(P) - 1):
        p1, p2 = P[i], P[i + 1]
        p0 = P[i - 1] if i > 0 and not sharp[i] else p1
        p3 = P[i + 2] if i + 2 < len(P) and not sharp[i + 1] else p2
        for k in range(n):
            t = k / n
            t2 = t * t
            t3 = t2 * t
            out.append(
                tuple(
                    0.5
                    * (
                        (2 * p1[j])
                        + (-p0[j] + p2[j]) * t
                        + (2 * p0[j] - 5 * p1[j] + 4 * p2[j] - p3[j]) * t2
                        + (-p0[j] + 3 * p1[j] - 3 * p2[j] + p3[j]) * t3
                    )
                    for j in (0, 1)
                )
            )
    out.append(P[-1])
    return out


def lathe(pts, mat, segs=96, n=8, **k):
    """Turns a profile of (radius, height) round the upright axis. A third value marks a sharp corner."""
    p = catmull(pts, n)
    v = []
    f = []
    for r, z in p:
        r = max(r, 0)
        for s in range(segs):
            a = 2 * math.pi * s / segs
            v.append((r * math.cos(a), r * math.sin(a), z))
    for i in range(len(p) - 1):
        for s in range(segs):
            a = i * segs + s
            b = i * segs + (s + 1) % segs
            f.append((a, b, b + segs, a + segs))
    o = mesh(v, f, mat, smooth=True, **k)
    o.data.use_auto_smooth = True
    o.data.auto_smooth_angle = 38 * D
    return o


def box(sx, sy, sz, mat, bevel=0.05, segs=5, loc=(0, 0, 0), rot=None, parent=None):
    x, y, z = sx / 2, sy / 2, sz / 2
    v = [(-x, -y, -z), (x, -y, -z), (x, y, -z), (-x, y, -z), (-x, -y, z), (x, -y, z), (x, y, z), (-x, y, z)]
    f = [(0, 3, 2, 1), (4, 5, 6, 7), (0, 1, 5, 4), (1, 2, 6, 5), (2, 3, 7, 6), (3, 0, 4, 7)]
    o = mesh(v, f, mat, loc=loc, rot=rot, parent=parent)
    if bevel:
        m = o.modifiers.new('b', 'BEVEL')
        m.width = bevel
        m.segments = segs
        m.limit_method = 'ANGLE'
        for p in o.data.polygons:
            p.use_smooth = True
        o.data.use_auto_smooth = True
        o.data.auto_smooth_angle = 30 * D
        m.harden_normals = True
    return o


def ball(r, mat, loc=(0, 0, 0), scale=None, parent=None, seg=48):
    v = []
    f = []
    R = seg // 2
    for i in range(R + 1):
        t = math.pi * i / R
        for j in range(seg):
            a = 2 * math.pi * j / seg
            v.append((r * math.sin(t) * math.cos(a), r * math.sin(t) * math.sin(a), r * math.cos(t)))
    for i in range(R):
        for j in range(seg):
            a = i * seg + j
            b = i * seg + (j + 1) % seg
            f.append((a + seg, b + seg, b, a))
    return mesh(v, f, mat, loc=loc, scale=scale, smooth=True, parent=parent)


def cyl(r, h, mat, bevel=0.02, loc=(0, 0, 0), rot=None, parent=None, segs=96, r2=None):
    r2 = r if r2 is None else r2
    b = min(bevel, h / 2.01)
    pts = [(0, -h / 2, 's'), (r - b, -h / 2, 's')]
    for i in range(1, 7):
        a = i / 6 * math.pi / 2
        pts.append((r - b + b * math.sin(a), -h / 2 + b - b * math.cos(a), 's'))
    for i in range(0, 7):
        a = i / 6 * math.pi / 2
        pts.append((r2 - b + b * math.cos(a), h / 2 - b + b * math.sin(a), 's'))
    pts += [(0, h / 2, 's')]
    return lathe(pts, mat, segs=segs, n=1, loc=loc, rot=rot, parent=parent)


def curve(
    polys, mat, extrude=0.1, bevel=0.03, loc=(0, 0, 0), rot=None, parent=None, smoothpts=True, res=6, scale=None, cyclic=True, fill='BOTH'
):
    """A flat shape with thickness. A third value marks a point as a corner."""
    c = bpy.data.curves.new('c', 'CURVE')
    c.dimensions = '2D'
    c.fill_mode = fill
    c.extrude = extrude
    c.bevel_depth = bevel
    c.bevel_resolution = res
    c.resolution_u = 10
    for pts in polys:
        if smoothpts:
            s = c.splines.new('BEZIER')
            s.bezier_points.add(len(pts) - 1)
            for bp, p in zip(s.bezier_points, pts):
                bp.co = (p[0], p[1], 0)
                t = 'VECTOR' if len(p) > 2 else 'AUTO'
                bp.handle_left_type = bp.handle_right_type = t
        else:
            s = c.splines.new('POLY')
            s.points.add(len(pts) - 1)
            for q, p in zip(s.points, pts):
                q.co = (p[0], p[1], 0, 1)
        s.use_cyclic_u = cyclic
    o = bpy.data.objects.new('c', c)
    return link(o, mat, loc=loc, rot=rot, scale=scale, parent=parent)


def circle(r, z=0, n=16):
    """Points on a ring, for a closed tube."""
    return [(r * math.cos(2 * math.pi * k / n), r * math.sin(2 * math.pi * k / n), z) for k in range(n)]


def tube(pts, mat, r=0.03, loc=(0, 0, 0), rot=None, parent=None, cyclic=False, smooth=True):
    """A wire along points."""
    c = bpy.data.curves.new('c', 'CURVE')
    c.dimensions = '3D'
    c.bevel_depth = r
    c.bevel_resolution = 6
    c.resolution_u = 12
    c.use_fill_caps = True
    s = c.splines.new('BEZIER')
    s.bezier_points.add(len(pts) - 1)
    for bp, p in zip(s.bezier_points, pts):
        bp.co = p if len(p) == 3 else (p[0], p[1], 0)
        bp.handle_left_type = bp.handle_right_type = 'AUTO' if smooth else 'VECTOR'
    s.use_cyclic_u = cyclic
    return link(bpy.data.objects.new('t', c), mat, loc=loc, rot=rot, parent=parent)


def empty(loc=(0, 0, 0), rot=(0, 0, 0), scale=1):
    """What holds the parts of a toy together."""
    o = bpy.data.objects.new('e', None)
    bpy.context.collection.objects.link(o)
    o.location = loc
    o.rotation_euler = [a * D for a in rot]
    o.scale = (scale,) * 3
    return o


def cut(o, c):
    """Takes the second solid out of the first."""
    m = o.modifiers.new('c', 'BOOLEAN')
    m.operation = 'DIFFERENCE'
    m.object = c
    m.solver = 'EXACT'
    c.hide_render = True
    c.hide_viewport = True


# Pictures


def stage(c1, c2, w=640, h=512, exposure=0):
    """A ground that bends up into a wall, for the tile of a game."""
    reset(w, h, transparent=False, exposure=exposure)
    world(c1, c2, 0.42)
    v = []
    f = []
    n = 16
    R = 3
    prof = (
        [(-14, 0)]
        + [(2.2, 0)]
        + [(2.2 + R * math.sin(a * math.pi / 2 / n), R - R * math.cos(a * math.pi / 2 / n)) for a in range(1, n + 1)]
        + [(2.2 + R, 16)]
    )
    for y, z in prof:
        v += [(-20, y, z), (20, y, z)]
    for i in range(len(prof) - 1):
        f.append((2 * i, 2 * i + 1, 2 * i + 3, 2 * i + 2))
    mesh(v, f, plain(c1, rough=0.55), smooth=True)


def tile_lights(k=1.0, warm='#fff0d8', cool='#c0c8ff'):
    area((-4, -3.5, 6), (0, 0, 0.6), 2.6, 520 * k, warm)
    area((5, -3, 3), (0, 0, 0.6), 2.5, 90 * k, cool)
    area((2, 4, 4.5), (0, 0, 1), 2, 300 * k, '#ffd0a0')


def shot(el=20, dist=9, target=(0, 0, 0.75), lens=70, az=0):
    """The camera of a tile: how high above the horizon, how far, at what."""
    camera(
        (
            target[0] + dist * math.sin(az * D) * math.cos(el * D),
            target[1] - dist * math.cos(az * D) * math.cos(el * D),
            target[2] + dist * math.sin(el * D),
        ),
        target,
        lens=lens,
    )


def sprite(w=256, h=None):
    """An empty picture for a single toy."""
    reset(w, h or w)
    world('#fffaf2', '#a394d0', 0.95)
    f = mesh([(-9, -9, 0), (9, -9, 0), (9, 9, 0), (-9, 9, 0)], [(0, 1, 2, 3)], plain('#8f82b8', rough=0.9))
    f.visible_camera = False
    f.visible_glossy = False


def toy_lights(k=1):
    area((-2.8, -2.6, 4.2), (0, 0, 0.5), 2, 175 * k, '#fff1dc')
    area((3, -2.4, 1.6), (0, 0, 0.5), 1.6, 45 * k, '#c3caff')
    area((1.4, 3.4, 3), (0, 0, 0.8), 1.5, 110 * k, '#ffd9a8')


def see(ortho, el=20, z=0.5, x=0, az=0):
    """The camera of a single toy: how many units wide, how high above the horizon, at what height."""
    d = 9
    camera(
        (x + d * math.sin(az * D) * math.cos(el * D), -d * math.cos(az * D) * math.cos(el * D), z + d * math.sin(el * D)),
        (x, 0, z),
        ortho=ortho,
    )
