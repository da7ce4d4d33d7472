# Sourced by ./play and ./test: installs what is missing and builds. Debian 12 or newer.

say() { printf '[%s] %s\n' "$(basename "$0")" "$*"; }
die() { say "$*" >&2; exit 1; }
trap 'echo; exit 130' INT  # nothing follows Ctrl-C, whatever the program that it ended answers

PACKAGES="g++ cmake ninja-build pkg-config
    libsdl2-dev libepoxy-dev libgles-dev libegl-dev libgl1-mesa-dri libglm-dev libbullet-dev
    libfreetype-dev libharfbuzz-dev libfontconfig-dev libcurl4-openssl-dev libssl-dev ca-certificates
    zlib1g-dev libjpeg-dev libpng-dev
    libavcodec-dev libavformat-dev libavutil-dev libswscale-dev libswresample-dev
    libgtest-dev libgmock-dev libbenchmark-dev
    fonts-noto-cjk xfonts-scalable fonts-bebas-neue fonts-inter"

# apt_get ARGUMENT…: apt-get as root. It waits for other programs that install something: many computers begin with
# updates after they were switched on. Complaints go to build/apt.log.
apt_get() {
    local waited=0
    mkdir -p build
    until $root env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get -qq "$@" 2>build/apt.log | progress; do
        { grep -q 'Could not get lock' build/apt.log && [ $waited -lt 600 ]; } || return 1
        [ $waited -gt 0 ] || say "the system is installing updates; waiting for it, 10 minutes at most"
        sleep 5
        waited=$((waited + 5))
    done
}

# A line at each tenth of apt's work: "dlstatus:12:34.5:…" while it fetches, "pmstatus:g++:34.5:…" while it installs.
progress() {
    local kind percent last= next
    while IFS=: read -r kind _ percent _; do
        case $kind in dlstatus | pmstatus) ;; *) continue ;; esac
        [ "$kind" = "$last" ] || next=10
        last=$kind percent=${percent%.*}
        [ "$percent" -ge "$next" ] || continue
        next=$((percent / 10 * 10 + 10))
        [ $kind = dlstatus ] && say "$percent % fetched" || say "$percent % installed"
    done
}

# install_packages [more…]
install_packages() {
    local wanted="$PACKAGES $*" missing=() name installed
    if ! command -v dpkg-query >/dev/null; then
        # Another Linux calls them otherwise; the build names what it misses.
        compgen -G 'build/*/build.ninja' >/dev/null || say "this isn't Debian; the build needs what is called there:" $wanted
        return 0
    fi
    installed=$(dpkg-query -W -f='${Package} ${db:Status-Status}\n' $wanted 2>/dev/null || true)
    for name in $wanted; do
        grep -qx "$name installed" <<<"$installed" || missing+=("$name")
    done
    [ ${#missing[@]} -gt 0 ] || return 0
    local install="apt-get install -y --no-install-recommends ${missing[*]}" root=
    if [ "$(id -u)" != 0 ]; then
        { command -v sudo >/dev/null && sudo true; } || die "packages are missing. As root, type: apt-get update; $install"
        root=sudo
    fi
    say "installing ${missing[*]}"
    [ ${#missing[@]} -lt 10 ] || say "with all that they need, 300 MB are to be fetched: some minutes"
    local offline='Failed to fetch'
    apt_get update -o APT::Update::Error-Mode=any || offline+='|Unable to locate|no installation candidate'
    # Without a terminal of its own, dpkg hears Ctrl-C, too. What that left half done is repaired the next time.
    $root env DEBIAN_FRONTEND=noninteractive dpkg --configure -a >/dev/null 2>&1 || true
    apt_get install -y --fix-broken --no-install-recommends -o APT::Status-Fd=1 -o Dpkg::Use-Pty=0 "${missing[@]}" &&
        return 0
    if grep -qE "$offline" build/apt.log; then
        die "the packages can't be fetched. Is there a network? Start again when it is back"
    fi
    cat build/apt.log >&2
    die "the packages can't be installed; see above"
}

# The interface's own fonts come as npm packages. Without npm, or without a network, their relatives from Debian do:
# one try of 15 s a day.
fetch_fonts() {
    [ ! -d build/fonts ] || return 0
    command -v npm >/dev/null || return 0
    [ -z "$(find build/fonts.tried -mmin -1440 2>/dev/null)" ] || return 0
    say "fetching the interface's fonts (15 s at most)"
    local folder=build/fonts.new
    rm -rf "$folder"
    mkdir -p "$folder"
    if (cd "$folder" &&
        timeout --foreground -k 1 15 npm pack --silent @fontsource/big-shoulders-display@5 @fontsource/libre-franklin@5 >/dev/null &&
        for package in *.tgz; do
            tar xzf "$package" --strip-components=2 --wildcards 'package/files/*-[5-9]00-normal.woff' || exit 1
            rm "$package"
        done); then
        mv "$folder" build/fonts
    else
        say "the fonts can't be fetched; Debian's take their place"
        rm -rf "$folder"
        touch build/fonts.tried
    fi
}

# build PRESET [target…]
build() {
    local preset=$1 cache=build/$1/CMakeCache.txt; shift
    # A folder that was moved or copied would build what lies where it was set up.
    if [ -f "$cache" ] && ! [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$cache")" -ef . ]; then
        rm -rf "build/$preset"
    fi
    if [ -f "build/$preset/build.ninja" ]; then
        say "building what has changed ($preset)"
    else
        say "building ($preset); the first time takes 5 to 15 minutes"
        cmake --preset "$preset" >/dev/null || die "the build can't be set up; see above for what is missing"
    fi
    cmake --build --preset "$preset" ${1:+--target "$@"} && return 0
    # Not every program that meets a full disk says so, and a large file may fail before the last byte is taken.
    [ "$(df -Pm build | awk 'END { print $4 }')" -ge 200 ] || die "the disk is full: make room for 2 GB and start again"
    die "the build failed; the first error above tells why"
}

# Warnings are kept beside the objects they belong to, whoever built them.
refuse_warnings() {
    local file found=
    while read -r file; do
        [ -e "${file%.warnings}" ] || continue
        cat "$file" >&2
        found=yes
    done < <(find "build/$1" -name '*.warnings')
    [ -z "$found" ] || die "the compiler warns; see above"
}
