#!/bin/bash
# Installs what is missing and builds: tools/build.sh PRESET [TARGET...]. The scripts in the root folder call it.
set -euo pipefail
cd "$(dirname "$0")/.."
preset=$1
shift

# shellcheck disable=SC2046  # one word a package
tools/install.sh $(grep -v '^#' tools/packages.txt)
[ -f "build/$preset/build.ninja" ] || cmake --preset "$preset" >/dev/null
if [ $# = 0 ]; then
  cmake --build --preset "$preset"
elif [ -t 1 ]; then  # a program is to follow: leave its output alone on the screen
  cmake --build --preset "$preset" --target "$@"
  printf '\e[A\e[K'
else
  cmake --build --preset "$preset" --target "$@" -- --quiet
fi
