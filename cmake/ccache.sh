#!/bin/sh
# Compiles through ccache, so that what one checkout has compiled serves all others.
for argument; do
  case $argument in
  *.gch) rm -f "$argument" ;;  # it would be told apart by the one that it replaces
  esac
done
root=${0%/cmake/*}
export CCACHE_SLOPPINESS=pch_defines,time_macros
export CCACHE_BASEDIR="$root" CCACHE_NOHASHDIR=1
export CCACHE_DEPEND=1      # or each file that is new to it would be read twice
export CCACHE_INODECACHE=1  # or each file would read a hundred megabytes of precompiled headers first
exec ccache "$@"
