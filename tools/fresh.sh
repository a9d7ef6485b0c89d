#!/usr/bin/env bash
# Follows the README on a new machine with another version of Debian: plays up to the city with ./run, then calls ./test.
#     sudo tools/fresh.sh trixie
# The machine is a folder, build/fresh/trixie, made anew each time. It gets the last commit. A picture of the city lies
# beside it, and what the commands say. Needs the packages debootstrap, xvfb and imagemagick.
set -euo pipefail
cd "$(dirname "$0")/.."
type debootstrap Xvfb import >/dev/null
# What is started and mounted here ends with this command.
[ "${IS_INSIDE:-}" ] || IS_INSIDE=1 exec unshare --mount --pid --fork --kill-child --mount-proc "$0" "$@"

version=$1
root=$PWD/build/fresh/$version
rm -rf "$root" "$root".*  # also what an earlier try has said
mkdir -p "$root"
[ -e "/usr/share/debootstrap/scripts/$version" ] || as=sid  # newer than this machine's debootstrap
debootstrap --variant=minbase --include=sudo,ca-certificates "$version" "$root" "" ${as:-}
for folder in proc sys dev; do mount --rbind /$folder "$root/$folder"; done
chroot "$root" useradd --create-home --shell /bin/bash player
echo 'Acquire::Check-Valid-Until "false";' >"$root/etc/apt/apt.conf.d/old-mirror"  # one may stand still for months
echo 'player ALL=(ALL) NOPASSWD: ALL' >"$root/etc/sudoers.d/player"
git clone --quiet . "$root/home/player/game"
# These settings make the client log in by itself.
data=$root/home/player/.local/share/three-kingdoms
mkdir -p "$data"
printf 'LisAutoLogin\t1\nLlastLoginAccount\tplayer\nLlastLoginServer\t1\n' >"$data/settings.store"
chroot "$root" chown -R player: /home/player

mkdir -p /tmp/.X11-unix "$root/tmp/.X11-unix"
mount --bind /tmp/.X11-unix "$root/tmp/.X11-unix"
exec {number}< <(exec Xvfb -displayfd 1 -screen 0 640x960x24 2>/dev/null)
read -r display <&$number
play() { chroot "$root" su - player -c "cd game && DISPLAY=:$display $1"; }

play ./run >"$root.run.txt" 2>&1 &
run=$!
until grep -rqs '模块已打开:MainSceneModule' "$data"; do
  sleep 1
  kill -0 $run || { tail "$root.run.txt" >&2; exit 1; }
done
sleep 3  # until the clouds are gone
import -display ":$display" -window root "$root.png"
pkill -x client
wait $run || true
echo "./run has come to the city: $root.png"
play ./test 2>&1 | tee "$root.test.txt"
