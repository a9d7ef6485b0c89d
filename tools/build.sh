# For the commands in the project's root:  build checked|fast TARGET...
# Installs the packages that are missing, then builds into build/checked (with sanitizers) or build/fast (as players get
# it).
set -eu
cd -P "$(dirname "${BASH_SOURCE[0]}")/.."  # without symbolic links, as the build folder names it

# All comes from Debian's packages: programs and libraries of the same names, such as Conda's or what somebody has put
# into /usr/local years ago, don't go with them.
if [ -e /etc/debian_version ]; then
  unset CPATH CPLUS_INCLUDE_PATH LIBRARY_PATH CXXFLAGS LDFLAGS CMAKE_PREFIX_PATH
  PATH=/usr/bin:$PATH
  export LD_LIBRARY_PATH=/usr/lib/$(uname -m)-linux-gnu  # otherwise programs load those in /usr/local/lib first
fi

install_missing() {
  local installed package missing= as_admin=() install
  if ! command -v apt-get >/dev/null; then
    command -v cmake ninja >/dev/null && return
    echo "Only Debian's packages can be installed from here. Please install what tools/packages.txt names." >&2
    exit 1
  fi
  installed=$(dpkg-query -W -f='${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p')
  while read -r package; do
    grep -qxF "${package// | /$'\n'}" <<<"$installed" || missing+="${missing:+, }$package"
  done < <(grep -v '^#' tools/packages.txt)
  [ "$missing" ] || return 0
  echo "Building, running and testing the client needs these Debian packages: $missing" >&2
  if [ "$(id -u)" != 0 ]; then
    echo "Installing them takes the administrator's rights." >&2
    if ! { command -v sudo && sudo true; } >/dev/null; then  # Debian itself lets nobody use it if root has a password
      echo "Please let the administrator install them:  apt-get satisfy --no-install-recommends '$missing'" >&2
      exit 1
    fi
    as_admin=(sudo)
  fi
  "${as_admin[@]}" apt-get update -qq || true  # what a dead source held is seldom needed here
  # Just after the start, a desktop is often installing its updates: that is waited for.
  install=(apt-get satisfy --no-install-recommends -o DPkg::Lock::Timeout=600 "$missing")
  # -qq asks nothing, so it is only used if no package would be removed.
  "${install[@]}" --simulate --no-remove &>/dev/null && install+=(-qq)
  "${as_admin[@]}" env DEBIAN_FRONTEND=noninteractive "${install[@]}" >&2
}

# Debian's headers keep the date of their making, so after an update they may still look older than the last build, and
# ninja takes them for unchanged. So an update of their packages builds everything anew. A package that is new doesn't:
# no build has read its headers yet.
notice_new_headers() {
  local versions known="$1/headers.txt"
  command -v dpkg-query >/dev/null || return 0
  versions=$(dpkg-query -W '*-dev' 'clang*' 2>/dev/null)
  [ "$versions" != "$(cat "$known" 2>/dev/null)" ] || return 0  # another build may be reading the list just now
  if grep -sv '\s$' "$known" | grep -qvxF "$versions"; then  # without a version: not installed
    echo "The system's headers have changed since the last build." >&2
    ninja -C "$1" -t clean >&2
  fi
  echo "$versions" >"$known"
}

build() {
  local folder=build/$1 checked=OFF
  [ "$1" = checked ] && checked=ON
  shift
  install_missing
  # In a copy of the project, a copied build folder would still build the original: it is set up anew.
  [ -f "$folder/build.ninja" ] && grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$folder/CMakeCache.txt" ||
    cmake --fresh -G Ninja -B "$folder" -DCHECKED=$checked >&2
  notice_new_headers "$folder"
  ninja -C "$folder" "$@" >&2
}
