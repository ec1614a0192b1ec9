#!/bin/bash
# Installs what is missing and builds: tools/build.sh PRESET [TARGET...]. The scripts in the root folder call it.
set -euo pipefail
cd "$(dirname "$0")/.."
preset=$1
shift

wanted=$(grep -v '^#' tools/packages.txt; echo "${ALSO_INSTALL:-}")
# shellcheck disable=SC2086  # one word a package
known=$(dpkg-query -W -f '${Package} ${db:Status-Status}\n' $wanted 2>/dev/null || true)  # fails when one isn't known
missing=$(awk '$2 == "installed" {print $1}' <<<"$known" | sort -u | comm -13 - <(sort -u <<<"$wanted"))
if [ -n "$missing" ]; then
  echo "Installing: $(xargs <<<"$missing")"
  root=$([ "$(id -u)" = 0 ] || echo sudo)
  $root apt-get update -qq
  # shellcheck disable=SC2086
  DEBIAN_FRONTEND=noninteractive $root apt-get install -y -qq --no-install-recommends $missing >/dev/null
fi

[ -f "build/$preset/build.ninja" ] || cmake --preset "$preset" >/dev/null
if [ $# = 0 ]; then
  cmake --build --preset "$preset"
elif [ -t 1 ]; then  # a program is to follow: leave its output alone on the screen
  cmake --build --preset "$preset" --target "$@"
  printf '\e[A\e[K'
else
  cmake --build --preset "$preset" --target "$@" -- --quiet
fi
