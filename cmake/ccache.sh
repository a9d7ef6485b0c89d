#!/bin/sh
# Compiles through ccache, so that what one checkout has compiled serves all others.
# A precompiled header would be told apart by the one that it replaces.
for argument; do
  case $argument in *.gch) rm -f "$argument" ;; esac
done
root=${0%/cmake/*}
export CCACHE_SLOPPINESS=pch_defines,time_macros
export CCACHE_BASEDIR="$root" CCACHE_NOHASHDIR=1
export CCACHE_INODECACHE=1  # or each file would read a hundred megabytes of precompiled headers first
exec ccache "$@"
