#!/bin/sh
# Do two files of a program have a class of one name, each in its unnamed namespace? To a dynamic_cast they are the same
# with Clang and GNU's library, and it hands out the wrong one. (Structs without virtual functions may share names.)
for program; do
  twice=$(nm -C "$program" | sed -n 's/.* vtable for \((anonymous namespace)::[^<[]*\)$/\1/p' | sort | uniq -d)
  [ -z "$twice" ] && continue
  echo "Two files of ${program##*/} have a class of this name. Please give one of them another:" "$twice"
  exit 1
done
