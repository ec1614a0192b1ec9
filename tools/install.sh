#!/bin/bash
# Installs the Debian packages that are missing: tools/install.sh PACKAGE...
set -euo pipefail

known=$(dpkg-query -W -f '${Package} ${db:Status-Status}\n' "$@" 2>/dev/null || true)  # fails when one isn't known
missing=$(awk '$2 == "installed" {print $1}' <<<"$known" | sort -u | comm -13 - <(printf '%s\n' "$@" | sort -u))
[ -n "$missing" ] || exit 0
missing=${missing//$'\n'/ }
if ! command -v apt-get >/dev/null; then
  echo "This system has no apt-get. Install what these Debian packages contain, if it's missing: $missing" >&2
  exit 0  # all of it may be there
fi

as_root=()
if [ "$(id -u)" != 0 ]; then
  as_root=(sudo)
  if ! command -v sudo >/dev/null || ! sudo -p "[sudo] password for %p, to install packages: " true; then
    echo "Packages are missing. Run as root: apt-get update; apt-get install --no-install-recommends $missing" >&2
    exit 1
  fi
fi

# Automatic updates hold apt's locks for minutes. Its own option to wait covers dpkg's lock only, not those of its lists
# and downloads.
apt_get() {
  local errors deadline=$((SECONDS + 600))
  until errors=$("${as_root[@]}" env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get -qq "$@" 2>&1 >/dev/null); do
    if [ $SECONDS -ge $deadline ] || ! grep -q "Could not get lock" <<<"$errors"; then
      echo "$errors" >&2
      [[ $errors != *"remove is disabled"* ]] || echo "Some of these packages would replace packages of yours." \
        "To see which, and to decide, run as root: apt-get install --no-install-recommends $missing" >&2
      return 1
    fi
    [ -n "${has_told:-}" ] || echo "Another program is installing packages. Waiting for it to finish ..."
    has_told=yes
    sleep 3
  done
}

echo "Installing: $missing"
apt_get update --error-on=any || echo "Going on with the other package sources ..." >&2
# shellcheck disable=SC2086  # one word a package
apt_get install -y --no-remove --no-install-recommends $missing
