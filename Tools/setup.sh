# Sourced by ./play and ./test: installs what is missing and builds. Debian 12 or newer.

say() { printf '[%s] %s\n' "$(basename "$0")" "$*"; }
die() { say "$*" >&2; exit 1; }
trap 'echo; exit 130' INT  # Ctrl-C ends everything, whatever the running program makes of it

DISK_FULL="the disk is full: make room and start again. The game needs 2 GB, the tests under the sanitizers 6"

PACKAGES="g++ cmake ninja-build pkg-config
    libsdl2-dev libasound2-dev libepoxy-dev libgles-dev libegl-dev libgl1-mesa-dri libglm-dev libbullet-dev
    libfreetype-dev libharfbuzz-dev libfontconfig-dev libcurl4-openssl-dev libssl-dev ca-certificates
    zlib1g-dev libjpeg-dev libpng-dev
    libavcodec-dev libavformat-dev libavutil-dev libswscale-dev libswresample-dev
    libgtest-dev libgmock-dev libbenchmark-dev
    fonts-noto-cjk xfonts-scalable fonts-bebas-neue fonts-inter"

# One ./play or ./test at a time installs and builds in this folder. Whatever runs for it holds the turn as well, so that
# it passes on once all of that has ended, however it did.
take_turn() {
    local fault=0
    exec 9<.
    flock -n 9 2>/dev/null || fault=$?
    [ $fault = 1 ] || return 0  # it is ours, or this disk knows no locks
    say "another ./play or ./test is at work in this folder; waiting for it. The first time takes 5 to 15 minutes"
    flock 9
}
pass_turn() { exec 9<&-; }

# Nothing that runs through this asks a question. What a package starts may run for days, so it gets no hold of the turn.
as_root() {
    set -- env LC_ALL=C DEBIAN_FRONTEND=noninteractive "$@"
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi 9<&-
}

# apt_get ARGUMENT…: waits while another program installs something: many computers begin with updates after they were
# switched on. What apt-get complained about is in $complaints afterwards.
apt_get() {
    local waited=0
    # apt-get closes the descriptor of its progress to the installers, so that can't be their output; and sudo hands on
    # only the usual three. It would also switch the terminal that it reads from, and each line would begin where the last
    # one ended.
    until complaints=$({ as_root sh -c 'exec apt-get -qq "$@" 3>&1 >/dev/null </dev/null' apt-get "$@" | progress >&4; } 2>&1); do
        # Lists that are renewed at that moment look damaged.
        [[ $complaints = *'Could not get lock'* || $complaints = *'cache file is corrupted'* ]] || return 1
        [ $waited -lt 600 ] || die "the other program still isn't done; start again when it is"
        [ $waited -gt 0 ] || say "another program is installing something; waiting for it, 10 minutes at most"
        sleep 5
        waited=$((waited + 5))
    done 4>&1
}

# A line at each tenth of apt's work: "dlstatus:12:34.5:…" while it fetches, "pmstatus:g++:34.5:…" while it installs.
# What goes wrong there ("pmerror:g++:34.5:…") joins the complaints.
progress() {
    local kind name percent what line told=
    # apt-get never leaves a package half installed.
    trap '[[ $told != *installed ]] || say "ending once the packages of this system are in order"' INT
    while IFS=: read -r kind name percent what; do
        case $kind in
            dlstatus) kind=fetched ;;
            pmstatus) kind=installed ;;
            pmerror) echo "$name: $what" >&2; continue ;;
            *) continue ;;
        esac
        line="$((${percent%.*} / 10 * 10)) % $kind"
        [ "$line" = "$told" ] || say "$line"
        told=$line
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
    say "packages to be installed: ${missing[*]}"
    [ ${#missing[@]} -lt 10 ] || say "with all that they need, 300 MB are to be fetched: some minutes"
    if [ "$(id -u)" != 0 ] && ! { command -v sudo >/dev/null && sudo true; }; then
        die "only root may do that. As root, type: apt-get update; apt-get install --no-install-recommends ${missing[*]}"
    fi
    local complaints lists=new
    apt_get update -o APT::Update::Error-Mode=any || lists=old
    as_root dpkg --force-confold --configure -a >/dev/null 2>&1 || true  # where an installation was cut off
    apt_get install -y --fix-broken --no-remove --no-install-recommends -o Dpkg::Options::=--force-confold \
        -o APT::Keep-Downloaded-Packages=false -o APT::Status-Fd=3 "${missing[@]}" && return 0
    case $lists:$complaints in
        *'Failed to fetch'* | old:*'Unable to locate'* | old:*'no installation candidate'*)
            die "the packages can't be fetched. Is there a network? Start again when it is back" ;;
        *'enough free space'* | *'No space left'*) die "$DISK_FULL" ;;
    esac
    printf '%s\n' "$complaints" >&2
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
    if [ -f "$cache" ] && ! [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$cache")" -ef . ]; then
        say "this folder was moved or copied, and what is built knows only the old one"
        rm -rf "build/$preset"
    fi
    if [ -f "build/$preset/build.ninja" ]; then
        say "building what has changed ($preset)"
    else
        say "building ($preset); the first time takes 5 to 15 minutes"
        cmake --preset "$preset" >/dev/null
    fi && cmake --build --preset "$preset" ${1:+--target "$@"} && return 0
    # Not every program that meets a full disk says so, and a large file may fail before the last byte is taken.
    [ "$(df -Pm . | awk 'END { print $4 }')" -ge 200 ] || die "$DISK_FULL"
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
