#!/bin/bash
# The cars as the menus show them, with few colours so that the files stay small.
set -euo pipefail
./lab cars --menu
pngquant --quality 70-92 --speed 1 --strip --force --ext .png content/cars/*/preview.png
