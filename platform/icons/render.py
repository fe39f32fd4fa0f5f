"""render.py DRAWING.svg PICTURE.ico|PICTURE.bmp

The drawings are 16 by 16, with their straight edges on whole pixels. An icon holds that size and its double.
"""

import io
import struct
import subprocess
import sys

from PIL import Image

ICON_SIZES = (16, 32)


def render(drawing, size):
    png = subprocess.check_output(["rsvg-convert", f"--width={size}", f"--height={size}", drawing])
    return Image.open(io.BytesIO(png)).convert("RGBA")


def icon_image(picture):
    """Colours and mask, from the bottom row up. A picture without any opaque pixel is known by its mask alone."""
    size = picture.width
    header = struct.pack("<IiiHH24x", 40, size, 2 * size, 1, 32)
    mask = picture.getchannel("A").point(lambda alpha: alpha == 0, "1")
    mask_row = (size + 31) // 32 * 4
    return header + picture.tobytes("raw", "BGRA", 0, -1) + mask.tobytes("raw", "1", mask_row, -1)


def icon(drawing):
    images = [icon_image(render(drawing, size)) for size in ICON_SIZES]
    directory = struct.pack("<3H", 0, 1, len(images))
    offset = len(directory) + 16 * len(images)
    for size, image in zip(ICON_SIZES, images):
        directory += struct.pack("<4B2H2I", size, size, 0, 0, 1, 32, len(image), offset)
        offset += len(image)
    return directory + b"".join(images)


def bitmap(drawing):
    picture = render(drawing, 16)
    file = io.BytesIO()
    Image.alpha_composite(Image.new("RGBA", picture.size, "white"), picture).convert("RGB").save(file, "BMP")
    return file.getvalue()


if __name__ == "__main__":
    drawing, target = sys.argv[1:]
    content = icon(drawing) if target.endswith(".ico") else bitmap(drawing)
    with open(target, "wb") as file:
        file.write(content)
