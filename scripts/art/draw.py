"""Draws the pictures named behind `--`, or all: `blender -b --factory-startup -P scripts/art/draw.py -- coin samples=60 out=DIR`."""

import os
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
import badges, boards, chess, football, gifts_legend, gifts_luxury, gifts_special, gifts_sweet, honours, ludo, missions, promises, tables, things, tiles  # noqa: E401, F401
from lib import draw_wanted

draw_wanted()
