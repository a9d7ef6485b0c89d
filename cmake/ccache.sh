#!/bin/sh
# Compiles through ccache, so that what one checkout has compiled serves all others.
root=${0%/cmake/*}
export CCACHE_SLOPPINESS=pch_defines,time_macros
export CCACHE_BASEDIR="$root" CCACHE_NOHASHDIR=1
export CCACHE_DEPEND=1      # or ccache would preprocess each new file once more
export CCACHE_PCH_EXTSUM=1  # compares what precompiled headers were made of (.sum, below): they contain their folder
[ -w "${HOME:-/none}" ] || export CCACHE_DIR="${CCACHE_DIR:-$root/build/ccache}"

# Dependency files escape special characters in the folder's name. Then ccache doesn't recognise it, and ninja can't
# read an apostrophe: in such a folder all paths are relative.
up=
case $root in *[!A-Za-z0-9/_.+-]*) up=$(realpath --relative-to=. "$root") ;; esac

dependencies=
for argument; do
  shift
  argument=${argument#"$PWD/"}
  [ "$up" ] && case $argument in
  "$root/"*) argument=$up/${argument#"$root/"} ;;
  "-I$root/"*) argument=-I$up/${argument#"-I$root/"} ;;
  esac
  set -- "$@" "$argument"
  case $argument in
  *.pch.d) dependencies=$argument ;;
  esac
done
[ "$dependencies" ] || exec ccache "$@"
"$@" || exit
sed "s/^[^ ]*: //; s/\\\\\$//; s/['\"]/\\\\&/g" "$dependencies" | xargs cat | cksum >"${dependencies%.d}.sum"
