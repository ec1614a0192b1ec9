#!/bin/bash
# Names the sources that their formatter would change.
cd "$(dirname "$0")/.." || exit

# Reads patterns, and runs the command on every file that fits, several at once.
check() {
  local patterns=$1 files_at_once=$2
  shift 2
  # shellcheck disable=SC2086  # one word a pattern
  git ls-files -co --exclude-standard $patterns | xargs ls -d 2>/dev/null | xargs -P 8 -n "$files_at_once" "$@"
}

failed=0
set -f
if [[ $(clang-format --version) == *" 14."* ]]; then  # each version breaks some lines differently
  check '*.cpp *.hpp' 40 clang-format --dry-run --Werror || { echo 'To format a file: clang-format -i FILE'; failed=1; }
else
  echo "The C++ sources aren't checked: that takes clang-format 14."
fi
check '*.py' 12 autopep8 --diff --exit-code || { echo 'To format a file: autopep8 -i FILE'; failed=1; }
exit $failed
