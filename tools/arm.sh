#!/usr/bin/env bash
# Builds everything for the processor of phones, 64-bit ARM, and runs the tests by emulation, which takes some ten times
# longer. Takes ctest's options:
#     sudo tools/arm.sh -R test_
# The programs lie in build/arm. With QEMU_LD_PREFIX=build/arm_root they start like this machine's own, also the client.
# Needs the packages debootstrap and qemu-user-static.
. "$(dirname "$0")/build.sh"
export QEMU_LD_PREFIX=$PWD/build/arm_root CMAKE_TOOLCHAIN_FILE=$PWD/cmake/Arm.cmake

if [ ! -f "$QEMU_LD_PREFIX/complete" ]; then
  rm -rf "$QEMU_LD_PREFIX"
  libraries=$(sed -n '/clang/d; s/ |.*//; /^lib\|-dev$/p' tools/packages.txt)
  debootstrap --arch=arm64 --foreign --variant=minbase --include="libstdc++-12-dev,${libraries//$'\n'/,}" bookworm \
    "$QEMU_LD_PREFIX"
  cd "$QEMU_LD_PREFIX"
  # The packages are only unpacked: to install them by emulation would take many minutes.
  for package in var/cache/apt/archives/*.deb; do
    dpkg-deb --fsys-tarfile "$package" | tar -x --keep-directory-symlink
    rm "$package"
  done
  # The linker would follow absolute links to this machine's own libraries.
  find usr/lib -lname '/*' -printf '%p %l\n' | while read -r link target; do ln -sfnr ".$target" "$link"; done
  touch complete
  cd - >/dev/null
fi

build arm
ctest --test-dir build/arm --output-on-failure --progress -j "$(nproc)" --timeout 9000 "$@"
