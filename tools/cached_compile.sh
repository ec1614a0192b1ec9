#!/bin/bash
# The compiler launcher: tools/cached_compile.sh COMPILER ARGUMENTS... runs ccache so that all checkouts share one cache.
export CCACHE_BASEDIR=${0%/tools/*} CCACHE_NOHASHDIR=1
export CCACHE_DEPEND=1  # a miss costs no run of the preprocessor, which takes a sixth of the compiler's time
export CCACHE_PCH_EXTSUM=1 CCACHE_SLOPPINESS=pch_defines,time_macros
export HOME=${HOME-~}  # without it, ccache fails for a user number that has no account
# Many CI systems build with an account that has no home folder, where the cache usually is.
cache=$(ccache --get-config cache_dir)
if ! mkdir -p "$cache" 2>/dev/null || [ ! -w "$cache" ]; then export CCACHE_DIR=$PWD/ccache; fi

options=()
for argument in "$@"; do
  [ "$argument" = -o ] && break
  options+=("$argument")
done
output=${*:${#options[@]}+2:1}
[[ $output == *.gch ]] || exec ccache "$@"

# A precompiled header has hundreds of megabytes, and other bytes at each build. So it isn't cached, and the sources
# that use it are cached by the checksum of its preprocessed text.
set -e -o pipefail
rm -f "$output"  # or the preprocessor would use the old one, and the checksum would never change
"${options[@]}" -E -P -dD "${@: -1}" | sha1sum >"$output.sum"
exec "$@"
