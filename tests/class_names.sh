#!/bin/sh
# Do two files have a class of one name, each in its unnamed namespace? To a dynamic_cast they are the same with Clang and
# GNU's library, and it hands out the wrong one. (Structs without virtual functions may share names.)
twice=$(nm -C "$1" | sed -n 's/.* vtable for \((anonymous namespace)::[^<[]*\)$/\1/p' | sort | uniq -d)
[ -z "$twice" ] && exit
echo "Two files have a class of this name. Please give one of them another:" "$twice"
exit 1
