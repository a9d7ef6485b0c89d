#!/bin/sh
# Compiles through ccache, so that what one checkout has compiled serves all others.
for argument; do
  case $argument in
  *.gch)
    rm -f "$argument"         # it would be told apart by the one that it replaces
    export CCACHE_COMMENTS=1  # GCC compares each of its headers with the file, comments and all
    ;;
  esac
done
root=${0%/cmake/*}
export CCACHE_SLOPPINESS=pch_defines,time_macros
export CCACHE_BASEDIR="$root" CCACHE_NOHASHDIR=1
export CCACHE_INODECACHE=1  # or each file would read a hundred megabytes of precompiled headers first
exec ccache "$@"
