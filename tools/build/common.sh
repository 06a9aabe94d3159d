# shellcheck shell=bash
# What ./play, ./check and ./bench share. They run in the project's root with "set -eu".

# fail REASON...: ends the command with this reason.
fail() {
    echo "$(basename "$0"): $*" >&2
    exit 1
}

installed() {
    [ "$(dpkg-query -W -f='${db:Status-Status}' "$1" 2>/dev/null)" = installed ]
}

# need FILE...: installs the Debian packages that the files list, one in a line, before any "#". When all are
# installed, it uses neither apt nor the network.
need() {
    local packages missing="" lacking="" package root=""
    command -v dpkg-query >/dev/null || fail "this is no Debian system; install by hand what $* list"
    packages=$(sed 's/#.*//' "$@")
    for package in $packages; do
        installed "$package" || missing="$missing $package"
    done
    [ -n "$missing" ] || return 0

    echo "Installing:$missing"
    if [ "$(id -u)" != 0 ]; then
        # sudo can only ask for a password when there is a terminal.
        root="sudo -n"
        if [ -t 0 ]; then root=sudo; fi
        $root true || fail "only root can install what is missing:$missing"
    fi
    local apt="$root env DEBIAN_FRONTEND=noninteractive apt-get -q -o DPkg::Lock::Timeout=600"
    if [ -z "${renewed:-}" ]; then
        $apt update </dev/null || echo "The package lists could not be renewed; trying with the old ones." >&2
        renewed=yes
    fi
    # With one unknown name, apt installs nothing. Then each package is tried alone, so that the error at the end only
    # names those that cannot be installed.
    # shellcheck disable=SC2086
    $apt install -y --no-install-recommends $missing </dev/null ||
        for package in $missing; do
            $apt install -y --no-install-recommends "$package" </dev/null || true
        done
    for package in $missing; do
        installed "$package" || lacking="$lacking $package"
    done
    [ -z "$lacking" ] || fail "these packages could not be installed:$lacking"
}

# want FILE: installs packages without which the game still works, but lacks something. It only tries once, and does not
# fail when they cannot be installed.
want() {
    local tried
    tried=build/tried-$(basename "$1")
    if cmp -s "$1" "$tried"; then return; fi
    (need "$1") || echo "The game starts without them."
    # If root made these, the owner of this folder could no longer build in it.
    as_owner mkdir -p build
    as_owner cp "$1" "$tried"
}

# Prints how many jobs a build can run at once: one for each core, but not more than one for each 1.5 GB of free memory.
# JOBS=n sets another number.
jobs_that_fit() {
    local cores memory limit
    cores=$(nproc)
    memory=$(awk '/^MemAvailable/ { print int($2 / 1024) }' /proc/meminfo)
    limit=$(cat /sys/fs/cgroup/memory.max 2>/dev/null || echo max)
    if [ "$limit" != max ] && [ $((limit / 1048576)) -lt "$memory" ]; then memory=$((limit / 1048576)); fi
    local fitting=$((memory / 1536))
    if [ "$fitting" -gt "$cores" ]; then fitting=$cores; fi
    if [ "$fitting" -lt 1 ]; then fitting=1; fi
    echo "${JOBS:-$fitting}"
}

home_of() {
    getent passwd "$1" | cut -d: -f6
}

# as_owner COMMAND...: runs the command as the owner of this folder, also under "sudo ./play". The owner could not build
# over files that belong to root.
as_owner() {
    local owner
    owner=$(stat -c %U .)
    if [ "$(id -u)" != 0 ] || [ "$owner" = root ] || [ "$owner" = UNKNOWN ]; then
        "$@"
    else
        runuser -u "$owner" -- env HOME="$(home_of "$owner")" "$@"
    fi
}

# build KIND TARGET...: builds the targets in build/KIND. KIND is "release" or a value of the option SANITIZE.
build() {
    local kind=$1 sanitize=$1
    shift
    if [ "$kind" = release ]; then sanitize=""; fi
    # A build holds the path of this folder, which may have moved since. ccache keeps a new one short.
    local home
    home=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$kind/CMakeCache.txt" 2>/dev/null || true)
    if [ -n "$home" ] && [ ! "$home" -ef . ]; then as_owner rm -rf "build/$kind"; fi
    if [ ! -f "build/$kind/build.ninja" ]; then
        as_owner cmake -S . -B "build/$kind" -G Ninja -DSANITIZE="$sanitize" ||
            fail "the build could not be set up"
    fi
    # ninja does not find headers below such a name again, and takes each source for changed.
    case $PWD in
        *[\"\&\'\*\;\<\>\?\\^\`\|]*)
            echo "With a sign like ' or & in the name of a folder, everything is built again each time. Rename it: $PWD"
            ;;
    esac
    as_owner cmake --build "build/$kind" -j "$(jobs_that_fit)" --target "$@" || fail "the build failed"
}

# ready PROGRAM: installs what PROGRAM needs, and builds it in build/release. Who may not build there gets it as it is.
ready() {
    need tools/build/packages.txt
    if [ -x "build/release/$1" ] && [ ! -w build/release ]; then
        echo "You may not build in $PWD, so this is what $(stat -c %U build/release) has built."
        return
    fi
    want tools/build/packages-wanted.txt
    build release "$(basename "$1")"
}
