"""Tileable textures from FFT-filtered noise, in linear colour."""
import numpy as np
from PIL import Image


class Noise:
    """Tileable noise fields; each call draws the next one from the seed."""

    def __init__(self, size, seed):
        self.size = size if isinstance(size, tuple) else (size, size)  # rows, columns
        self.random = np.random.RandomState(seed)

    def band(self, wide, steep=1., fine=(1., 1.)):
        """Spots about so many pixels wide, mean 0, deviation 1. steep: how little coarser shapes
        count; fine: below 1 makes spots longer, down and across."""
        rows, columns = self.size
        y = np.fft.fftfreq(rows)[:, None] / fine[0]
        x = np.fft.rfftfreq(columns)[None, :] / fine[1]
        f = np.hypot(x, y)
        weight = np.exp(-(f * wide) ** 2 * 2) * (f * wide + 1e-3) ** steep
        weight[0, 0] = 0
        white = np.fft.rfft2(self.random.standard_normal(self.size))
        field = np.fft.irfft2(white * weight, self.size)
        return field / field.std()

    def layers(self, widest, count, fall=.5, fine=(1., 1.)):
        """Spots of several widths, each half as wide as the one before."""
        field = sum(fall ** i * self.band(widest / 2 ** i, .5, fine) for i in range(count))
        return field / field.std()


def to_light(srgb):
    srgb = np.asarray(srgb, float)
    return np.where(srgb <= .04045, srgb / 12.92, ((srgb + .055) / 1.055) ** 2.4)


def to_srgb(light):
    light = np.clip(light, 0, 1)
    return np.where(light <= .0031308, light * 12.92, 1.055 * light ** (1 / 2.4) - .055)


def mix(a, b, weight):
    weight = np.clip(np.asarray(weight, float), 0, 1)
    if weight.ndim == 2:
        weight = weight[:, :, None]
    return np.asarray(a, float) * (1 - weight) + np.asarray(b, float) * weight


def smooth(low, high, value):
    t = np.clip((value - low) / (high - low), 0, 1)
    return t * t * (3 - 2 * t)


def grey(light, tint=(1, 1, 1)):
    return np.asarray(light)[:, :, None] * np.asarray(tint, float)


def save(path, light, alpha=None, quality=88):
    """light: rows by columns by 3, linear RGB."""
    pixels = (to_srgb(light) * 255 + .5).astype(np.uint8)
    if alpha is not None:
        pixels = np.dstack([pixels, (np.clip(alpha, 0, 1) * 255 + .5).astype(np.uint8)])
        Image.fromarray(pixels, 'RGBA').save(path, optimize=True)
    elif str(path).endswith('.png'):
        Image.fromarray(pixels).save(path, optimize=True)
    else:
        Image.fromarray(pixels).save(path, quality=quality, subsampling=0)
