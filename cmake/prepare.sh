# Shared by ./play and ./test: installs the packages, then builds.
cd "$(dirname "${BASH_SOURCE[0]}")/.."

say() {
    if [ -t 2 ]; then printf '\033[1m%s\033[0m\n' "$*" >&2; else echo "$*" >&2; fi
}

install_packages() {
    local missing
    missing=$(comm -23 <(grep -v '^#' packages.txt | sort) \
        <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' 2>/dev/null | sed -n 's/^installed //p' | sort))
    [ -n "$missing" ] || return 0
    # shellcheck disable=SC2086
    set -- $missing
    if [ "$(id -u)" != 0 ]; then
        say "These packages are missing. Install them, then start again:"
        echo "sudo apt-get update && sudo apt-get install --no-install-recommends $*" >&2
        exit 1
    fi
    say "Installing $# packages ..."
    apt-get update -qq
    DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "$@" >/dev/null
}

# build PRESET TARGET...
build() {
    local preset=$1
    shift
    if [ ! "build/$preset/build.ninja" -nt CMakePresets.json ]; then
        say "Building; the first time takes some minutes ..."
        cmake --preset "$preset" >"build/$preset.log" 2>&1 || { cat "build/$preset.log" >&2; exit 1; }
    fi
    cmake --build --preset "$preset" --target "$@" >&2
}

mkdir -p build
install_packages
