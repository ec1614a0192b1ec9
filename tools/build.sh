#!/bin/bash
# Installs what is missing and builds: tools/build.sh PRESET [TARGET...]. The scripts in the root folder call it.
set -euo pipefail
cd "$(dirname "$0")/.."
preset=$1
shift

# Automatic updates hold apt's locks for minutes. Its own option to wait covers dpkg's lock only, not those of its lists
# and downloads.
apt_get() {
  local root errors deadline=$((SECONDS + 600))
  root=$([ "$(id -u)" = 0 ] || echo sudo)
  until errors=$($root env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get -qq "$@" 2>&1 >/dev/null); do
    if [ $SECONDS -ge $deadline ] || ! grep -q "Could not get lock" <<<"$errors"; then
      echo "$errors" >&2
      return 1
    fi
    [ -n "${has_told:-}" ] || echo "Another program is installing packages. Waiting for it to finish ..."
    has_told=yes
    sleep 3
  done
}

wanted=$(grep -v '^#' tools/packages.txt; echo "${ALSO_INSTALL:-}")
# shellcheck disable=SC2086  # one word a package
known=$(dpkg-query -W -f '${Package} ${db:Status-Status}\n' $wanted 2>/dev/null || true)  # fails when one isn't known
missing=$(awk '$2 == "installed" {print $1}' <<<"$known" | sort -u | comm -13 - <(sort -u <<<"$wanted"))
if [ -n "$missing" ]; then
  echo "Installing: $(xargs <<<"$missing")"
  apt_get update
  # shellcheck disable=SC2086
  apt_get install -y --no-install-recommends $missing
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
