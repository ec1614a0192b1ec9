#!/bin/bash
# A car as the menus show it, with few colours so that the file stays small: cars.sh NAME
set -euo pipefail
./lab cars "$1" --menu
pngquant --quality 70-92 --speed 1 --strip --force --ext .png "content/cars/$1/preview.png"
