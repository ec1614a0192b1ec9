"""Draws the graphs' glyph atlas and the tyre compounds: sprites.py FONT FOLDER."""
import pathlib
import sys

from PIL import Image, ImageDraw, ImageFont

# The same order as kCharMap in gameplay/developer/vehicle_kit/QVC_InspectorGraphic.cpp.
CHARACTERS = (''.join(map(chr, range(ord('!'), ord('~') + 1))).replace('VW', 'WV') +
              'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥ƒáíóúñÑªº¿¬½¼¡«»ßπµ∞±≥≤÷≃°··√² ')
COLUMNS = 20
ROWS = 8
CELL = 53
BASELINE = 42
MAX_GLYPH_WIDTH = 19  # cells overlap: the text advances by only 24 pixels
INK_THRESHOLD = 190  # only pure white counts; thin strokes stay legible when they are scaled down
COMPOUNDS = {'Soft': '#EC2E2B', 'Medium': '#FFDB10', 'Hard': '#F5F3EE'}


def glyph_atlas(font_file):
    font = ImageFont.truetype(font_file, 42)
    atlas = Image.new('L', (COLUMNS * CELL, ROWS * CELL))
    for index, character in enumerate(CHARACTERS):
        glyph = Image.new('L', (CELL, CELL))
        ImageDraw.Draw(glyph).text((CELL / 2, BASELINE), character, 255, font, 'ms')
        if not (box := glyph.getbbox()):
            continue
        glyph = glyph.crop((box[0], 0, box[2], CELL))
        glyph = glyph.resize((min(glyph.width, MAX_GLYPH_WIDTH), CELL))
        atlas.paste(glyph,
                    (index % COLUMNS * CELL + (CELL - glyph.width) // 2, index // COLUMNS * CELL))
    return atlas.point(lambda value: 255 * (value >= INK_THRESHOLD))


def tyre(stripe):
    size = 512
    picture = Image.new('RGBA', (size, size))
    for inset, color in ((0, '#0A0C0F'), (56, stripe), (84, '#0A0C0F'), (130, '#8A939E'),
                         (220, '#21262C')):
        ImageDraw.Draw(picture).ellipse((inset, inset, size - inset, size - inset), color)
    return picture.resize((128, 128), Image.LANCZOS)


if __name__ == '__main__':
    folder = pathlib.Path(sys.argv[2])
    folder.mkdir(parents=True, exist_ok=True)
    glyph_atlas(sys.argv[1]).save(folder / 'Glyphs.png')
    for name, color in COMPOUNDS.items():
        tyre(color).save(folder / f'Tyre{name}.png')
