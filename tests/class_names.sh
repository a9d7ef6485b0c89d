#!/bin/sh
# class_names.sh PROGRAM...: fails if two files of a program have a class of the same name, each in its unnamed namespace.
# With Clang and GNU's library, a dynamic_cast takes the one for the other. Classes without virtual functions may share
# names.
for program; do
  twice=$(nm -C "$program" | sed -n 's/.* vtable for \((anonymous namespace)::[^<[]*\)$/\1/p' | sort | uniq -d)
  [ -z "$twice" ] && continue
  echo "Two files of ${program##*/} have a class of this name. Please give one of them another:" "$twice"
  exit 1
done
