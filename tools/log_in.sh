#!/usr/bin/env bash
# Starts the optimised client as a package has it, and its server, and waits until a player is in his city. ./test ends with it.
set -eu
cd "$(dirname "$0")/.."
data=$(mktemp -d -p "$PWD/build/fast")  # some machines start nothing from /tmp
server= client=
trap '{ kill -KILL $client $server; wait; } 2>/dev/null || true; rm -rf "$data"' EXIT

# On a port of its own, so that an open ./run doesn't matter. The client finds its address in the settings beside it.
build/fast/tests/game_server 0 >"$data/server.txt" 2>&1 &
server=$!
cmake --install build/fast --prefix "$data/game" >/dev/null
ls "$data"/game/res/ui/fonts/{DroidSansFallback,brush}.ttf >/dev/null  # the player's machine may have no fonts
until port=$(grep -o '[0-9]*$' "$data/server.txt") || ! kill -0 $server; do sleep 0.1; done
sed -i "s/:7600/:$port/" "$data/game/res/settings.txt"
# These settings make the client log in by itself.
printf 'LisAutoLogin\t1\nLlastLoginAccount\tplayer\nLlastLoginServer\t1\n' >"$data/settings.store"
CLIENT_DATA=$data SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy "$data/game/client" >"$data/client.txt" 2>&1 &
client=$!
for _ in {1..120}; do
  sleep 1
  kill -0 $server 2>/dev/null && kill -0 $client 2>/dev/null || break
  if grep -rq --exclude-dir=game '模块已打开:MainSceneModule' "$data" && ! grep -rq --exclude-dir=game FAULT "$data"; then
    echo "The optimised client has logged in."
    exit
  fi
done
echo "The optimised client has not come to the city:" >&2
tail -n 20 "$data"/*.txt >&2
exit 1
