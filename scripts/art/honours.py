"""What stands for a place in a ranking: cups in three metals, the wreath round the winner's face, the shields of the leagues."""

from gifts_kit import *
from gifts_little import bow
from toys import crown, die, pawn, qmark, trophy

METALS = {
    'silver': (plain, dict(color='#dde4f3', rough=0.2, metal=1), '#3d63d8'),
    'bronze': (plain, dict(color='#e08a4c', rough=0.24, metal=1), '#a3325c'),
}


def recast(metal, foot):
    """The golden trophy in another metal, on another foot."""
    foot = enamel(foot)
    for o in [o for o in bpy.context.scene.objects if solid(o)]:
        of = o.data.materials[0].node_tree.nodes['Principled BSDF'].inputs
        if of['Metallic'].default_value == 1:
            o.data.materials[0] = metal
        elif of['Base Color'].default_value[0] < 0.5:
            o.data.materials[0] = foot


@picture('cup-silver', 'cup-bronze')
def draw_cup(name):
    sprite(288)
    make, how, foot = METALS[name[4:]]
    trophy()
    recast(make(**how), foot)
    toy_lights(1.1)
    see(1.32, 12, 0.55)


@picture('cup-quiz', 'cup-ludo')
def draw_game_cup(name):
    sprite(384)
    if name == 'cup-quiz':
        qmark('#ff3fa4', (-0.4, -0.3, 0), (0, -10, 12), 0.52)
    else:
        pawn('#f0392e', loc=(-0.42, -0.24, 0), scale=0.5)
        die(loc=(0.46, -0.42, 0), rot=(0, 0, 28), scale=0.3)
    for o in bpy.context.scene.objects:
        # Mirrored in the cup, they would be stains.
        o.visible_glossy = False
    trophy((0.1, 0.2, 0))
    toy_lights(1.1)
    see(1.46, 12, 0.55)


@picture('wreath')
def draw_wreath(_):
    """The opening is 61 % of the picture; a face fills it."""
    sprite(512)
    leaves = [brass(c, 0.2) for c in ('#ffcb57', '#ffb52e')]
    for s in (-1, 1):
        tube([(s * 0.385 * math.sin(a * D), 0, 0.5 - 0.385 * math.cos(a * D)) for a in range(4, 150, 12)], leaves[1], 0.012)
        for i in range(11):
            a = 14 + i * 13.2
            # The outer leaf, and the smaller one towards the face; each leans a little away from the stem.
            for k, out, lean in ((1, 0.012, a - 30), (0.78, -0.012, a + 16)):
                r = 0.385 + out
                at = (s * r * math.sin(a * D), -0.02 - 0.024 * (out > 0), 0.5 - r * math.cos(a * D))
                turn = -lean if s > 0 else 180 + lean
                petal(leaves[(i + (out > 0)) % 2], (0.18 - 0.0045 * i) * k, 0.11 * k, 0.03, 0.3, 0.012, 0.8, at, (90, turn, 0))
    bow((0, -0.1, 0.1), '#7b3fe4', 0.34)
    toy_lights(1.15)
    see(1.03, 0, 0.5)


# The rim from its lower to its upper edge, the enamel likewise, and the stone.
SHIELD = {
    'bronze': (('#8a3f16', '#e08a4c', '#ffd0a0'), ('#6a2342', '#c9566f'), ('#8a3d10', '#ff9d52', '#ffe6c8')),
    'silver': (('#7d8cb4', '#dbe3f5', '#ffffff'), ('#24408f', '#6f9bf2'), ('#5d78b8', '#c3d6f7', '#ffffff')),
    'gold': (('#b8690e', '#ffc038', '#ffdc7a'), ('#8a1248', '#f04a74'), ('#c46e00', '#ffc53d', '#fff6cf')),
    'emerald': (('#b8690e', '#ffc846', '#ffe08a'), ('#04513a', '#1cb681'), EMERALD),
    'legend': (('#c06a10', '#ffcc50', '#ffe596'), ('#2b138f', '#9b57ff'), ('#8a1fd8', '#ff6ad5', '#ffe3ff')),
}


def crest(w, h):
    """A shield round the middle."""
    side = [(0.5, 1.04), (1, 1), (0.98, -0.1), (0.66, -0.72)]
    right = [(x * w, y * h) for x, y in side]
    return [(0, h * 1.18), *right, (0, -h * 1.18), *((-x, y) for x, y in reversed(right))]


@picture(*(f'league-{tier}' for tier in SHIELD))
def draw_league(name):
    tier = name[7:]
    rim, ground, colours = SHIELD[tier]
    step = list(SHIELD).index(tier)

    def build():
        metal = fade(*rim, axis='Y', low=-0.56, high=0.56, rough=0.2, metal=0.75, coat=0.5)
        knob = brass(rim[1], 0.18)
        if step >= 2:
            # Wings, one feather more with each tier.
            for s in (-1, 1):
                for k in range(step + 1):
                    up_by = 34 - 20 * k
                    turn = (90, -up_by if s > 0 else 180 + up_by, 0)
                    petal(knob, 0.46 - 0.05 * k, 0.17, 0.04, 0.25, 0.02, 0.7, (s * 0.3, 0.06 + 0.02 * k, 0.2 - 0.14 * k), turn)
        up(crest(0.46, 0.46), metal, 0.06, 0.035)
        up(crest(0.37, 0.37), fade(*ground, axis='Y', low=-0.4, high=0.4, rough=0.2, coat=1), 0.02, 0.012, (0, -0.08, 0))
        stone(colours, (0, -0.13, 0.03), 0.19, (90, 0, 0), flat=0.5)
        ring(0.2, knob, 0.022, (0, -0.12, 0.03), (90, 0, 0))
        for k in range(step + 1):
            x = (k - step / 2) * 0.1
            ball(0.032, knob, (x, -0.12, -0.27 + abs(x) * 0.5), scale=(1, 0.6, 1))
        if tier == 'legend':
            crown((0, -0.02, 0.52), (8, 0, 18), 0.5)

    still_life(build, 4, -10, 0.97, 1.05)
