"""Makes chinese.ttf.br anew: what interfaces are written with, out of Debian's fonts-noto-cjk and fonts-noto-core.

Needs python3-fonttools, python3-brotli and unicode-data.
"""
import bz2
import io
import os

import brotli
from fontTools.fontBuilder import FontBuilder
from fontTools.pens.cu2quPen import Cu2QuPen
from fontTools.pens.transformPen import TransformPen
from fontTools.pens.ttGlyphPen import TTGlyphPen
from fontTools.ttLib import TTCollection, TTFont

FONTS = "/usr/share/fonts/"
UNITS = 512  # an em; finer outlines are not seen, and take a fifth more room


def listed(table, field):
    """One property of all Chinese characters."""
    with bz2.open(f"/usr/share/unicode/Unihan_{table}.txt.bz2", "rt") as lines:
        rows = (line.rstrip("\n").split("\t") for line in lines)
        return {int(row[0][2:], 16): row[2].split() for row in rows if len(row) > 2 and row[1] == field}


def wanted():
    """GB 2312, today's standard characters, the traditional forms of the usual ones, and signs."""
    pairs = (bytes([row, column]).decode("gb2312", "ignore") for row in range(0xA1, 0xF8) for column in range(0xA1, 0xFF))
    found = {ord(character) for character in pairs if character}
    ranks = {character: int(place[0].split(":")[1]) for character, place in listed("OtherMappings", "kTGH").items()}
    found |= set(ranks)
    for character, forms in listed("Variants", "kTraditionalVariant").items():
        if ranks.get(character, 9999) <= 3500:
            found |= {int(form[2:], 16) for form in forms}
    for first, last in ((0x20, 0x7E), (0xA0, 0xFF), (0x2010, 0x2044), (0x2190, 0x21FF), (0x2460, 0x27BF), (0xFF01, 0xFF5E)):
        found |= set(range(first, last + 1))
    return found | set(map(ord, "€™⌂⌨囧"))


def drawing(glyphs, name, scale):
    pen = TTGlyphPen(None)
    glyphs[name].draw(TransformPen(Cu2QuPen(pen, 0.6, reverse_direction=True), (scale, 0, 0, scale, 0, 0)))
    return pen.glyph()


def main():
    chinese = next(
        font
        for font in TTCollection(FONTS + "opentype/noto/NotoSansCJK-Regular.ttc").fonts
        if font["name"].getDebugName(1) == "Noto Sans CJK SC"
    )
    signs = [TTFont(f"{FONTS}truetype/noto/NotoSansSymbols{part}-Regular.ttf") for part in ("", "2")]
    sources = [(font, font.getBestCmap(), font.getGlyphSet(), UNITS / font["head"].unitsPerEm) for font in (chinese, *signs)]
    glyphs, widths, characters = {}, {}, {}

    def add(name, font, source, outlines, scale):
        glyphs[name] = drawing(outlines, source, scale)
        widths[name] = round(font["hmtx"][source][0] * scale)

    add(".notdef", chinese, ".notdef", sources[0][2], sources[0][3])
    for character in sorted(wanted()):
        for font, names, outlines, scale in sources:
            if character in names:
                characters[character] = f"u{character:x}"
                add(characters[character], font, names[character], outlines, scale)
                break

    line = {"ascent": round(1.069 * UNITS), "descent": round(-0.293 * UNITS)}  # as high as those of the engine's own font
    made = FontBuilder(UNITS, isTTF=True)
    made.setupGlyphOrder(list(glyphs))
    made.setupCharacterMap(characters)
    made.setupGlyf(glyphs)
    made.setupHorizontalMetrics({name: (width, glyphs[name].xMin if glyphs[name].numberOfContours else 0) for name, width in widths.items()})
    made.setupHorizontalHeader(**line)
    names = chinese["name"]
    made.setupNameTable(
        {
            "copyright": names.getDebugName(0),
            "familyName": "Noto Sans SC",
            "styleName": "Regular",
            "trademark": names.getDebugName(7),
            "licenseDescription": names.getDebugName(13),
            "licenseInfoURL": "https://openfontlicense.org",
        }
    )
    made.setupOS2(sTypoAscender=line["ascent"], sTypoDescender=line["descent"], usWinAscent=line["ascent"], usWinDescent=-line["descent"])
    made.setupPost(keepGlyphNames=False)
    file = io.BytesIO()
    made.save(file)
    with open(os.path.join(os.path.dirname(os.path.abspath(__file__)), "chinese.ttf.br"), "wb") as out:
        out.write(brotli.compress(file.getvalue(), quality=11, lgwin=24))
    print(f"{len(characters)} characters")


main()
