# Sourced by ./play and ./test: installs what is missing and builds. Debian 12 or newer.

say() { printf '[%s] %s\n' "$(basename "$0")" "$*"; }
die() { say "$*" >&2; exit 1; }

PACKAGES="g++ cmake ninja-build ccache pkg-config
    libsdl2-dev libepoxy-dev libgles-dev libegl-dev libgl1-mesa-dri libglm-dev libbullet-dev
    libfreetype-dev libharfbuzz-dev libfontconfig-dev libcurl4-openssl-dev libssl-dev
    zlib1g-dev libjpeg62-turbo-dev libpng-dev
    libavcodec-dev libavformat-dev libavutil-dev libswscale-dev libswresample-dev
    libgtest-dev libgmock-dev libbenchmark-dev
    fonts-noto-cjk xfonts-scalable fonts-bebas-neue fonts-inter"

install_packages() {
    command -v dpkg-query >/dev/null || die "this set-up knows Debian's packages only; please install by hand: $PACKAGES"
    local missing=() name
    for name in $PACKAGES; do
        [ "$(dpkg-query -W -f='${db:Status-Status}' "$name" 2>/dev/null)" = installed ] || missing+=("$name")
    done
    [ ${#missing[@]} -gt 0 ] || return 0
    say "installing ${missing[*]}"
    local root=()
    if [ "$(id -u)" != 0 ]; then
        command -v sudo >/dev/null || die "these packages are missing and there is no sudo: ${missing[*]}"
        root=(sudo)
    fi
    "${root[@]}" apt-get update -qq || die "the package lists can't be read; is there a network?"
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null \
        || die "these packages can't be installed: ${missing[*]}"
}

# build PRESET [cmake argument…] -- [target…]
build() {
    local preset=$1; shift
    local settings=()
    while [ $# -gt 0 ] && [ "$1" != -- ]; do settings+=("$1"); shift; done
    [ $# -gt 0 ] && shift
    say "building ($preset)"
    cmake --preset "$preset" "${settings[@]}" >/dev/null || die "the build can't be set up"
    cmake --build --preset "$preset" ${1:+--target "$@"} || die "the build failed"
}
