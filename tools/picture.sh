#!/usr/bin/env bash
# Makes docs/game.jpg anew, which the README shows: city, map, battle and a screen, as tests/scenarios/shared/readme.txt
# plays them.
set -eu
cd "$(dirname "$0")/.."
if ! command -v montage >/dev/null; then
  as_admin=$([ "$(id -u)" = 0 ] || echo sudo)
  $as_admin apt-get install -y -qq --no-install-recommends imagemagick >&2
fi
shots=$(mktemp -d)
trap 'rm -rf "$shots"' EXIT
PLAY_SHOTS=$shots ./play tests/scenarios/shared/readme.txt
montage "$shots"/readme[1-4].png -tile 4x1 -geometry 400x+6+0 -background white -quality 88 docs/game.jpg
