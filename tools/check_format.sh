#!/bin/bash
# Names the sources that their formatter would change.
cd "$(dirname "$0")/.." || exit

# Reads a pattern, and runs the command on every source that fits, several at once.
check() {
  local pattern=$1 files_at_once=$2
  shift 2
  tools/list_sources.sh "$pattern" | xargs -0 -P 8 -n "$files_at_once" "$@"
}

failed=0
if [[ $(clang-format --version) == *" 14."* ]]; then  # each version breaks some lines differently
  check '*.[ch]pp' 40 clang-format --dry-run --Werror || { echo 'To format a file: clang-format -i FILE'; failed=1; }
else
  echo "The C++ sources aren't checked: that takes clang-format 14."
fi
check '*.py' 12 autopep8 --diff --exit-code || { echo 'To format a file: autopep8 -i FILE'; failed=1; }
exit $failed
