#!/bin/sh
# Compiles through ccache, so that what one checkout has compiled serves all others.
root=${0%/cmake/*}
export CCACHE_SLOPPINESS=pch_defines,time_macros
export CCACHE_BASEDIR="$root" CCACHE_NOHASHDIR=1
export CCACHE_DEPEND=1      # or each file that is new to it would be read twice
export CCACHE_PCH_EXTSUM=1  # a precompiled header names its folder: what it was made of tells it apart

dependencies=
for argument; do
  shift
  argument=${argument#"$PWD/"}
  set -- "$@" "$argument"
  case $argument in
  *.pch.d) dependencies=$argument ;;
  esac
done
[ "$dependencies" ] || exec ccache "$@"
"$@" || exit
sed 's/^[^ ]*: //; s/\\$//' "$dependencies" | xargs cat | git hash-object --stdin >"${dependencies%.d}.sum"
