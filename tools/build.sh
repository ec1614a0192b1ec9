#!/bin/bash
# Installs what is missing and builds: tools/build.sh PRESET [TARGET...]. The scripts in the root folder call it.
set -euo pipefail
cd "$(dirname "$0")/.."
preset=$1
shift

# CMake, protoc and ccache take these for patterns, separators or variables.
special='[]#;:"\$*?<>|'$'\n'
if [[ $PWD == *["$special"]* ]]; then
  echo "The game can't be built in $PWD: its path may have none of the characters [ ] # ; : \" \\ \$ * ? < > |" >&2
  exit 1
fi

# `packaged` consists of symbolic links, which USB sticks and many shared folders can't hold.
folder=build/$preset
link=$folder/link.$$
if ! mkdir -p "$folder" || ! ln -s . "$link"; then
  echo "The game can't be built in $PWD: that takes a folder of your own, on a disk with symbolic links." >&2
  exit 1
fi
rm "$link"

# Without apt-get, the user hears only before the first build what is needed.
if command -v apt-get >/dev/null || [ ! -f "$folder/build.ninja" ]; then
  # shellcheck disable=SC2046  # one word a package
  tools/install.sh $(grep -v '^#' tools/packages.txt)
fi

# A build folder holds absolute paths: one that was moved or copied with the project would still build the old place.
cache=$folder/CMakeCache.txt
if [ ! -f "$folder/build.ninja" ] ||
   ! [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$cache")" -ef . ]; then
  mapfile -t options < <(grep -as ^TESSAVIN_ "$cache")
  rm -rf "$folder"/{.ninja*,build.ninja,packaged}  # some ways of copying turn the links in `packaged` into files
  cmake --fresh --preset "$preset" "${options[@]/#/-D}" >/dev/null
fi

export CMAKE_BUILD_PARALLEL_LEVEL=${CMAKE_BUILD_PARALLEL_LEVEL:-$(tools/count_jobs.sh)}

if [ $# = 0 ]; then
  cmake --build --preset "$preset"
elif [ -t 1 ]; then  # a program is to follow: leave its output alone on the screen
  cmake --build --preset "$preset" --target "$@"
  printf '\e[A\e[K'
else
  cmake --build --preset "$preset" --target "$@" -- --quiet
fi
