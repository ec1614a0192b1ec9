#!/bin/bash
# Lists the sources whose names fit a pattern, each followed by a null character: tools/list_sources.sh '*.py'
# It does without git, because a downloaded archive has no repository, and git refuses one that belongs to somebody else.
cd "$(dirname "$0")/.." || exit
find . \( -path ./build -o -path ./.git \) -prune -o -type f -name "$1" -print0
