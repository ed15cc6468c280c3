"""What the robot scribbles over the picture of a diary page: words, marks and frames.

They are files of their own (resources/diary puts them in place), not resources of a language. Each
keeps to the rim and leaves the middle of the picture free. Marks have a white edge, like stickers,
so that they show on any photo.
"""

import math
import random

from look import at, circle, path, rect, text

W, H = 212, 165
WHITE, DARK = "#FFFFFF", "#2B3440"
RED, PINK, ORANGE, YELLOW = "#EE5A5A", "#F78FB3", "#F59A3C", "#FFD23F"
GREEN, TEAL, BLUE, VIOLET = "#58B86A", "#2FB4BD", "#5B9BE8", "#A283E0"
GAY = [RED, ORANGE, YELLOW, GREEN, TEAL, BLUE, VIOLET, PINK]


def put(x, y, shapes, scale=1.0, turn=0):
    return f'<g transform="translate({x:.1f} {y:.1f}) rotate({turn}) scale({scale:.3f})">{shapes}</g>'


def polar(radius, degrees):
    angle = math.radians(degrees)
    return f"{radius * math.sin(angle):.2f} {-radius * math.cos(angle):.2f}"


def disc(x, y, r):
    return f"M{x - r} {y} a{r} {r} 0 1 0 {2 * r} 0 a{r} {r} 0 1 0 {-2 * r} 0 Z "


# --- motifs: around 0, 0, with a radius of about 10 ---------------------------------------------

def sticker(d, color):
    return path(d, WHITE, WHITE, 3.2) + path(d, color, color, 0.6)


def crayon(d, color, width=2.4):
    return path(d, stroke=WHITE, width=width + 2.6) + path(d, stroke=color, width=width)


def spikes(count, outer, inner):
    return "M" + " L".join(polar(inner if i % 2 else outer, i * 180 / count)
                           for i in range(2 * count)) + " Z"


def smile(color=DARK):
    return (circle(-2.2, -0.8, 0.75, color) + circle(2.2, -0.8, 0.75, color) +
            path("M-2 1.8 Q0 3.8 2 1.8", stroke=color, width=0.7))


def star(color):
    return sticker(spikes(5, 10, 4.9), color)


def heart(color):
    return (sticker("M0 9 C-15 -1 -7 -13 0 -4.5 C7 -13 15 -1 0 9 Z", color) +
            path("M-6 -3 Q-5.5 -5 -3.8 -4.8", stroke=WHITE, width=1, opacity=0.8))


def balloon(color):
    return (crayon("M0 9 q-3 5 0 9 t0 9", DARK, 0.6) +
            sticker("M0 8 C-11 1 -8 -10 0 -10 C8 -10 11 1 0 8 l1.5 2 h-3 Z", color) +
            path("M-4.5 -3 Q-4 -6.5 -1.5 -7", stroke=WHITE, width=1, opacity=0.8))


def sun(color):
    rays = " ".join(f"M{polar(8, a)} L{polar(11, a)}" for a in range(0, 360, 30))
    return crayon(rays, color, 1.3) + sticker(disc(0, 0, 5.8), color) + smile()


def moon(color):
    return (sticker("M2 -10 A10 10 0 1 0 10 4 A8.3 8.3 0 0 1 2 -10 Z", color) +
            path("M-7 0 q1.5 1.6 3 0", stroke=DARK, width=0.7))


def petal(color):
    return sticker("M0 9 C-8 3 -7 -6 -2.5 -9 L0 -6 L2.5 -9 C7 -6 8 3 0 9 Z", color)


def flower(color):
    leaves = "".join(disc(*map(float, polar(5.6, a).split()), 4) for a in range(0, 360, 72))
    return sticker(leaves, color) + circle(0, 0, 3.3, ORANGE if color == YELLOW else YELLOW)


def clover(color):
    leaf = "M0 0 C-9 -5 -4 -12 0 -7.5 C4 -12 9 -5 0 0 Z"
    turns = range(45, 360, 90)
    return (crayon("M0 0 q0 8 4 13", color, 1.2) +
            "".join(put(0, 0, path(leaf, WHITE, WHITE, 3), turn=a) for a in turns) +
            "".join(put(0, 0, path(leaf, color, WHITE, 0.4), turn=a) for a in turns))


def sparkle(color):
    return sticker("M0 -11 Q1.5 -1.5 9 0 Q1.5 1.5 0 11 Q-1.5 1.5 -9 0 Q-1.5 -1.5 0 -11 Z", color)


def bolt(color):
    return sticker("M3 -11 L-6 2 H-1 L-3 11 L6 -2.5 H1 Z", color)


def burst(color):
    return crayon(" ".join(f"M{polar(5, a)} L{polar(12, a)}" for a in (-42, 0, 42)), color, 2)


def swirl(color):
    return crayon("M" + " L".join(polar(a / 90, a) for a in range(0, 900, 15)), color, 1.5)


def paw(color):
    return sticker("M0 -1 C5 -1 9 8 4 8 Q0 6.5 -4 8 C-9 8 -5 -1 0 -1 Z " + disc(-7.5, -2.5, 2.1) +
                   disc(-2.9, -6.5, 2.3) + disc(2.9, -6.5, 2.3) + disc(7.5, -2.5, 2.1), color)


def note(color):
    return sticker(disc(-5, 7, 3) + disc(6, 5, 3) + "M-3.2 7 H-2 V-4 L7.8 -6 V5 H9 V-10 L-3.2 -7.5 Z",
                   color)


def exclamation(color):
    return sticker("M-3 -11 H3 L1.3 3 H-1.3 Z " + disc(0, 8.5, 2.1), color)


def tree(color):
    return (sticker("M0 -10 L6 -2 H3 L9 7 H1.5 V10 H-1.5 V7 H-9 L-3 -2 H-6 Z", color) +
            circle(-2.5, 4, 1.1, RED) + circle(3, 3, 1.1, YELLOW) + put(0, -10, star(YELLOW), 0.3))


def cake(color):
    candles = "".join(crayon(f"M{x} -1 V-5", TEAL, 1.2) + sticker(disc(x, -8.5, 1.1), YELLOW)
                      for x in (-5, 0, 5))
    return (candles + sticker("M-9 -1 H9 V9 H-9 Z", color) +
            path("M-9 2 q2.25 3 4.5 0 t4.5 0 t4.5 0 t4.5 0", stroke=WHITE, width=1.4))


# --- where they go: x, y, scale, turn ------------------------------------------------------------

CORNERS = [(22, 22, 1.5, -12), (48, 14, 0.8, 15), (14, 50, 0.7, 8),
           (190, 143, 1.5, 10), (163, 151, 0.8, -15), (198, 114, 0.7, -8)]
GARLAND = [(18 + 29.3 * i, 14 + 5 * (i % 2), 1.05 - 0.3 * (i % 2), 24 * (i % 2) - 12) for i in range(7)]
MEADOW = [(x, H - y, scale, turn) for x, y, scale, turn in GARLAND]
AROUND = [(17, 18, 1.1, -15), (78, 12, 0.7, 20), (140, 13, 0.9, -8), (196, 19, 1.0, 18),
          (200, 78, 0.7, -20), (194, 146, 1.2, 10), (132, 153, 0.7, 25), (70, 152, 0.9, -12),
          (17, 145, 1.0, 14), (12, 84, 0.7, -25)]
SIDES = [(18, 24, 1.3, -8), (14, 72, 1.0, 6), (20, 120, 1.2, -5),
         (195, 32, 1.2, 8), (198, 82, 1.0, -6), (192, 126, 1.3, 5)]
CLUSTER = [(187, 24, 1.7, 12), (158, 15, 0.9, -14), (197, 56, 0.9, 20)]
BIG = [(32, 31, 2.6, -12), (196, 149, 0.9, 15)]
TRAIL = [(16 + 30 * i, 153 - 9 * (i % 2) - 0.6 * i * i, 0.85, 80 - 5 * i) for i in range(7)]


def mirrored(places):
    return [(W - x, y, scale, -turn) for x, y, scale, turn in places]


def marks(places, motif, *colors):
    return "".join(put(x, y, motif(colors[i % len(colors)]), scale, turn)
                   for i, (x, y, scale, turn) in enumerate(places))


def words(x, y, line, size, color, turn=0):
    """The renderer draws no outline of text: copies around it make the white edge."""
    edge = "".join(text(*map(float, polar(2.4, a).split()), line, size, WHITE, "middle", True)
                   for a in range(0, 360, 24))
    return put(x, y, edge + text(0, 0, line, size, color, "middle", True), turn=turn)


# --- frames ---------------------------------------------------------------------------------------

def border(color, width, radius=0, inset=0):
    """From `inset` inwards; the opening has round corners."""
    i, r = inset + width, radius
    w, h = W - 2 * i - 2 * r, H - 2 * i - 2 * r
    return (f'<path fill="{color}" fill-rule="evenodd" d="M{inset} {inset} H{W - inset} V{H - inset} '
            f'H{inset} Z M{i + r} {i} h{w} q{r} 0 {r} {r} v{h} q0 {r} {-r} {r} h{-w} q{-r} 0 {-r} {-r} '
            f'v{-h} q0 {-r} {r} {-r} Z"/>')


def rim(inset, across, down):
    """Evenly along the four sides, the corners included."""
    xs = [inset + (W - 2 * inset) * i / across for i in range(across + 1)]
    ys = [inset + (H - 2 * inset) * i / down for i in range(down + 1)]
    return ([(x, ys[0]) for x in xs] + [(xs[-1], y) for y in ys[1:]] +
            [(x, ys[-1]) for x in xs[-2::-1]] + [(xs[0], y) for y in ys[-2:0:-1]])


def in_corners(shapes):
    """What is drawn for the top left corner, in all four."""
    return "".join(f'<g transform="translate({W * (sx < 0)} {H * (sy < 0)}) scale({sx} {sy})">{shapes}</g>'
                   for sx in (1, -1) for sy in (1, -1))


def wood():
    grain = path("M16 3.5 q30 2 60 0 M40 8 q30 -2 66 0 M3.5 18 q2 20 0 44 M8 40 q-2 20 0 42 M0 0 L12 12",
                 stroke="#A06B38", width=0.8)
    return border("#CB9559", 12) + in_corners(grain) + border("#8A5A2E", 1, inset=11)


def logs():
    def log(x, y, w, h):
        return rect(x, y, w, h, 6, "#96633A", stroke="#5E3B1F")
    bark = path("M26 5 h30 M62 9 h28 M5 28 v20 M9 54 v22", stroke="#6F4626")
    end = circle(8, 8, 8, "#E6C38F", stroke="#5E3B1F") + circle(8, 8, 4.5, stroke="#B98B52") + circle(8, 8, 1.4, "#B98B52")
    return (border("#5E3B1F", 6) + log(0, 0, 13, H) + log(W - 13, 0, 13, H) + log(0, 0, W, 13) +
            log(0, H - 13, W, 13) + in_corners(bark + end))


def stones():
    draw = random.Random(1)
    greys = ["#B9BEC4", "#A2A9B1", "#CDD0D2", "#B5AEA4"]
    return border("#6E757D", 10) + "".join(
        put(x, y, rect(-8, -7, 16, 14, 5, draw.choice(greys), stroke="#6E757D"), draw.uniform(0.95, 1.1),
            draw.randint(-14, 14)) for x, y in rim(6, 13, 11))


def dotted(ground, *colors):
    return border(ground, 12, 8) + "".join(circle(x, y, 2.8, colors[i % len(colors)])
                                           for i, (x, y) in enumerate(rim(6, 16, 12)))


def metal():
    screw = circle(6.5, 6.5, 3.2, "#E8ECEF", stroke="#6B7682", width=0.8) + path("M4.8 8.2 L8.2 4.8", stroke="#6B7682")
    return (border("#8794A1", 12, 4) + border("#DCE2E7", 9, 4, 1) + border("#B9C3CC", 5, 4, 5) +
            in_corners(screw))


def wreath(ground, *colors):
    return border(ground, 8, 8) + marks([(x, y, 0.8 - 0.22 * (i % 2), 25 * i)
                                         for i, (x, y) in enumerate(rim(8, 10, 8))], flower, *colors)


def gothic(ground, gold):
    curl = path("M12 40 C12 26 26 30 23 21 C21 16 15 19 18 22", stroke=gold, width=1.6)
    ornament = (path("M0 0 H44 Q16 12 0 44 Z", ground) + curl +
                f'<g transform="matrix(0 1 1 0 0 0)">{curl}</g>' + at(10, 10, path(spikes(4, 6, 2), gold)))
    return border(ground, 9) + border(gold, 1, inset=4) + in_corners(ornament)


def blocks():
    return border(WHITE, 10) + "".join(
        rect(*place, 0, color) for place, color in
        [((0, 0, 58, 10), TEAL), ((0, 0, 10, 34), TEAL), ((150, 0, 30, 10), YELLOW), ((0, 104, 10, 28), DARK),
         ((W - 72, H - 10, 72, 10), ORANGE), ((W - 10, H - 44, 10, 44), ORANGE), ((W - 10, 36, 10, 22), DARK)])


def snapshot():
    tape = put(14, 13, rect(-24, -6, 48, 12, 0, TEAL, 0.85), turn=-42)
    return border(WHITE, 7) + rect(0, H - 20, W, 20, 0, WHITE) + tape + at(W - 28, H - 26, tape) + marks(
        [(18 + 16 * i, H - 10, 0.45, 80) for i in range(3)], paw, "#B6C1CB")


def film():
    holes = "".join(rect(5 + 15 * i, y, 8, 7, 1.5, "#F4F1E8") for i in range(14) for y in (4, H - 11))
    return border("#1C2026", 4) + rect(0, 0, W, 15, 0, "#1C2026") + rect(0, H - 15, W, 15, 0, "#1C2026") + holes


def television():
    knobs = "".join(circle(x, H - 10, 5, "#F4F1E8", stroke=DARK) + path(f"M{x} {H - 10} l2 -3", stroke=DARK)
                    for x in (172, 190))
    grille = path(" ".join(f"M18 {H - y} h46" for y in (6, 10, 14)), stroke="#8C3B2E", width=1.4)
    return (border("#D9644C", 8, 22) + rect(0, H - 20, W, 20, 0, "#D9644C") +
            path(f"M8 {H - 42} q0 22 22 22 H8 Z M{W - 8} {H - 42} q0 22 -22 22 h22 Z", "#D9644C") +
            rect(7, 7, W - 14, H - 26, 21, stroke=DARK, width=2.5) + knobs + grille)


SCRIBBLES = {
    "HAPPY": words(56, 32, "Happy!", 24, PINK, -8) + marks(CORNERS[3:], heart, PINK, RED),
    "LUCKY": words(154, 152, "Lucky!", 24, GREEN, -6) + marks(CORNERS[:3], clover, GREEN),
    "GOOD": words(160, 31, "Good!", 24, ORANGE, 7) + marks([(22, 143, 1.5, -15)], paw, ORANGE),
    "HAPPY_NEW_YEAR": words(106, 155, "Happy New Year", 21, RED) + marks(GARLAND, sparkle, YELLOW, RED),
    "MERRY_XMAS": (words(106, 25, "Merry Christmas", 20, RED) +
                   marks([(24, 137, 2.1, 0), (190, 142, 1.6, 0)], tree, GREEN)),
    "HAPPY_BIRTHDAY": (words(122, 156, "Happy Birthday", 19, RED) + put(24, 140, cake(PINK), 1.7) +
                       marks([(17, 20, 1.3, -10), (38, 15, 1, 6), (195, 20, 1.3, 10), (174, 15, 1, -6)],
                             balloon, YELLOW, TEAL, PINK, GREEN)),

    "STAR1": marks(CORNERS, star, YELLOW),
    "STAR2": marks(GARLAND, star, *GAY),
    "STAR3": marks(CLUSTER, star, YELLOW, ORANGE),
    "STAR4": marks(AROUND, star, YELLOW, BLUE, PINK),
    "BIG_STAR1": marks(BIG, lambda color: star(color) + smile(), YELLOW),
    "BIG_STAR2": (crayon("M160 20 q-30 -10 -62 -6 M156 29 q-20 -7 -40 -5", YELLOW) +
                  marks(mirrored(BIG), star, ORANGE, YELLOW)),
    "BIG_HART1": marks(BIG, heart, RED, PINK),
    "BIG_HART2": marks([(182, 136, 2.6, 12), (148, 150, 1.1, -14), (18, 17, 0.9, -15)], heart, PINK, RED),
    "HART1": marks(CORNERS, heart, RED, PINK),
    "HART2": marks(AROUND, heart, PINK, RED),
    "HART3": marks(CLUSTER, heart, PINK),
    "HART4": marks(MEADOW, heart, RED, PINK),
    "BALLOON1": marks(SIDES, balloon, RED, YELLOW, BLUE, GREEN, PINK, ORANGE),
    "BALLOON2": marks(GARLAND, balloon, *GAY),
    "BALLOON3": marks(CLUSTER, balloon, RED, YELLOW, BLUE),
    "BALLOON4": marks(mirrored(CLUSTER), balloon, TEAL, PINK, VIOLET),
    "BIG_SUN1": marks(BIG[:1], sun, ORANGE),
    "SUN1": marks([(185, 26, 1.9, 10)], sun, YELLOW) + marks(MEADOW[:3], flower, PINK, WHITE),
    "SUN2": marks([(24, 24, 1.7, -10)], sun, YELLOW),
    "MOON1": marks([(186, 25, 1.8, 0)], moon, YELLOW) + marks(CLUSTER[1:] + [(134, 12, 0.5, 0)], star, YELLOW),
    "MOON2": (marks([(26, 25, 1.8, 0)], moon, YELLOW) + words(164, 34, "z", 14, BLUE, -10) +
              words(177, 28, "z", 19, BLUE, -10) + words(194, 23, "Z", 21, BLUE, -10)),
    "PETAL1": marks([(x, y, scale, 4 * turn) for x, y, scale, turn in AROUND], petal, PINK, "#FBC4D6"),
    "PETAL2": marks([(x, y, scale * 0.8, 4 * turn) for x, y, scale, turn in CORNERS], petal, PINK),
    "PETAL3": marks([(x, y, 0.8, 5 * turn) for x, y, _, turn in mirrored(CORNERS)], petal, YELLOW, ORANGE),
    "FLOWER1": marks(MEADOW, flower, PINK, YELLOW, BLUE, RED),
    "FLOWER2": marks(mirrored(CORNERS), flower, VIOLET, PINK, YELLOW),
    "CLOVER1": marks(MEADOW, clover, GREEN, "#8FD07A"),
    "CLOVER2": marks([(24, 139, 1.7, -10), (50, 150, 0.9, 14)], clover, GREEN, "#8FD07A"),
    "FLASH1": marks(AROUND, sparkle, YELLOW, "#FFF0A8"),
    "FLASH2": marks(mirrored(CORNERS), sparkle, YELLOW, TEAL),
    "FLASH3": marks([(21, 25, 1.7, 5), (42, 17, 1.0, 15), (192, 141, 1.6, 5)], bolt, YELLOW, ORANGE),
    "FLASH4": marks([(38, 38, 2.3, -48), (174, 38, 2.3, 48)], burst, ORANGE),
    "NARUTO1": marks(CLUSTER[:2] + [(22, 143, 1.4, 0)], swirl, PINK, VIOLET),
    "FOOT_PRINT": marks(TRAIL, paw, "#8A5A2E"),
    "NOTE": marks(GARLAND[:3] + MEADOW[4:], note, TEAL, PINK, ORANGE),
    "EXCLAMATION": marks([(176, 25, 1.7, 8), (195, 30, 1.5, 22)], exclamation, RED, ORANGE),

    "WOODY_FRAME": wood(),
    "LOG_FRAME": logs(),
    "STONE_FRAME": stones(),
    "MONO_COLOR_FRAME": border(DARK, 5) + border(WHITE, 6, inset=5) + border(DARK, 1, inset=11),
    "COLD_COLOR_FRAME": dotted("#BFE0F5", WHITE, BLUE),
    "WARM_COLOR_FRAME": dotted("#FFD9A8", ORANGE, RED),
    "METAL_FRAME": metal(),
    "FLOWER_FRAME1": wreath("#FBD9E4", PINK, WHITE),
    "FLOWER_FRAME2": wreath("#BFE3B0", YELLOW, BLUE, WHITE, RED),
    "GOTHIC_FRAME1": gothic("#2A2038", "#F59A3C"),
    "GOTHIC_FRAME2": gothic("#6B1F2E", "#E8C877"),
    "MODAN_FRAME1": blocks(),
    "MODAN_FRAME2": snapshot(),
    "FILM_FRAME1": film(),
    "TV_FRAME1": television(),
}

PICTURES = {name: (W, H, shapes) for name, shapes in SCRIBBLES.items()}
