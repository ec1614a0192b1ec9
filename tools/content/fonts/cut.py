"""Instances and subsets the UI fonts: tools/content/fonts/cut.py NAME writes content/ui/fonts/NAME.

The four static instances of Archivo come from its variable font (archivo/ holds the npm package
@fontsource-variable/archivo 5.3.0, whose licence reserves no name); tabular figures become the
default. Missing glyphs come from Noto, of which only the characters stay that players and tables
use."""
import os
import sys
import tempfile

os.environ['SOURCE_DATE_EPOCH'] = '1700000000'  # the same bytes in every run
from fontTools import merge, subset
from fontTools.ttLib import TTFont
from fontTools.varLib import instancer

HERE = os.path.dirname(os.path.abspath(__file__))
OUT = os.path.join(HERE, '../../../content/ui/fonts/')
NOTO = '/usr/share/fonts/truetype/noto/NotoSans%s.ttf'
EASTERN = '/usr/share/fonts/opentype/noto/NotoSansCJK-%s.ttc'
# The font in the collection whose shared characters have the forms of mainland China.
SIMPLIFIED = 2

# Axes of the variable font: weight, width.
ARCHIVO = {'Title': (800, 125), 'Button': (700, 115), 'Text': (500, 100), 'Value': (750, 100)}
SCRIPTS = {
    'World': ('', [(0x2000, 0x206f), (0x20a0, 0x20bf), (0x370, 0x52f),
                   (0x2190, 0x2193)]),  # Greek, Cyrillic, signs
    'Arabic': ('Arabic', [(0x600, 0x6ff), (0x750, 0x77f), (0xfb50, 0xfdff), (0xfe70, 0xfeff)]),
    'Devanagari': ('Devanagari', [(0x900, 0x97f), (0x200c, 0x200d)]),
    'Hebrew': ('Hebrew', [(0x590, 0x5ff)]),
    'Thai': ('Thai', [(0xe00, 0xe7f)]),
}


def cut_archivo(name, path):
    weight, width = ARCHIVO[name]
    folder = tempfile.mkdtemp()
    parts = []
    for script in ('latin', 'latin-ext', 'vietnamese'):
        font = TTFont(f'{HERE}/archivo/archivo-{script}-standard-normal.woff2')
        font = instancer.instantiateVariableFont(font, {'wght': weight, 'wdth': width})
        font.flavor = None
        if script == 'latin':
            use_equal_figures(font)
        for table in ('GSUB', 'GDEF', 'STAT', 'DSIG', 'MVAR'):
            if table in font:
                del font[table]
        parts.append(f'{folder}/{script}.ttf')
        font.save(parts[-1])
    font = merge.Merger().merge(parts)
    names = {1: 'TessavinUI ' + name, 4: 'TessavinUI ' + name, 6: 'TessavinUI-' + name,
             16: 'TessavinUI ' + name}
    for record in font['name'].names:
        record.string = names.get(record.nameID, record.toUnicode())
    font.save(path)


def use_equal_figures(font):
    features = font['GSUB'].table
    swap = {}
    for record in features.FeatureList.FeatureRecord:
        for index in record.Feature.LookupListIndex if record.FeatureTag == 'tnum' else []:
            for table in features.LookupList.Lookup[index].SubTable:
                swap.update(getattr(getattr(table, 'ExtSubTable', table), 'mapping', {}))
    for table in font['cmap'].tables:
        if table.isUnicode():
            table.cmap = {code: swap.get(glyph, glyph) for code, glyph in table.cmap.items()}


def charset(encoding, rows):
    """All characters of the rows of a double-byte standard."""
    found = set()
    for high in rows:
        for low in range(0xa1, 0xff):
            try:
                found.add(ord(bytes([high, low]).decode(encoding)))
            except UnicodeDecodeError:
                pass
    return found


def eastern(is_bold):
    """Common Chinese, kana and Korean; the bold one, which titles use,
    has the common half of the Chinese."""
    codes = (charset('gb2312', range(0xa1, 0xd8 if is_bold else 0xf8)) | set(range(0x3000, 0x3100))
             | set(range(0xff00, 0xfff0)))
    if not is_bold:
        codes |= charset('euc_jp', range(0xb0, 0xd0)) | charset('euc_kr', range(0xb0, 0xc9))
    return {code for code in codes if code >= 0x2e80}


def cut_noto(source, codes, path, number=-1):
    options = subset.Options()
    options.hinting = False
    options.notdef_outline = True
    options.name_IDs = [0, 1, 2, 13, 14]
    if number >= 0:
        options.layout_features = []
    font = (subset.load_font(source, options, lazy=False) if number < 0
            else TTFont(source, fontNumber=number, lazy=False))
    cutter = subset.Subsetter(options)
    cutter.populate(unicodes=codes | {0x20})
    cutter.subset(font)
    subset.save_font(font, path, options)


def main(file):
    name, _ = os.path.splitext(file)
    path = OUT + file
    script, _, weight = name.partition('-')
    if name in ARCHIVO:
        cut_archivo(name, path)
    elif script == 'Eastern':
        cut_noto(EASTERN % weight, eastern(weight == 'Bold'), path, SIMPLIFIED)
    else:
        part, ranges = SCRIPTS[script]
        codes = {code for first, last in ranges for code in range(first, last + 1)}
        cut_noto(NOTO % (part + '-' + weight), codes, path)
    font = TTFont(path)
    print(file, os.path.getsize(path), 'bytes,', len(font.getBestCmap()), 'characters')


main(sys.argv[1])
