# shellcheck shell=bash
# What ./play, ./check and ./bench share. They run in the project's root with "set -eu".

# The last words of a command that failed.
fail() {
    echo "$(basename "$0"): $*" >&2
    exit 1
}

installed() {
    [ "$(dpkg-query -W -f='${db:Status-Status}' "$1" 2>/dev/null)" = installed ]
}

# need FILE...: installs the Debian packages that the files list, one a line before any "#". Asks nothing, and
# touches neither apt nor the network when all are there.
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
        # Somebody at a terminal can give his password.
        root="sudo -n"
        if [ -t 0 ]; then root=sudo; fi
        $root true || fail "only root can install what is missing:$missing"
    fi
    local apt="$root env DEBIAN_FRONTEND=noninteractive apt-get -q -o DPkg::Lock::Timeout=600"
    $apt update </dev/null || echo "The package lists could not be renewed; trying with the old ones." >&2
    # One unknown name makes apt refuse all. Then each is tried alone, so that the end names those at fault.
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

# want FILE: the same for packages without which only some of the game is missing. It tries once, and nothing
# fails when they cannot be had.
want() {
    local tried
    tried=build/tried-$(basename "$1")
    if cmp -s "$1" "$tried"; then return; fi
    (need "$1") || echo "The game starts without them."
    # By root they would keep the owner of this folder from building in it.
    as_owner mkdir -p build
    as_owner cp "$1" "$tried"
}

# As many jobs as there are cores, but none without 1.5 GB of free memory. JOBS=n overrides.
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

# Root, as by "sudo ./play", builds as the one whose folder this is: he could not build over files of root.
as_owner() {
    local owner
    owner=$(stat -c %U .)
    if [ "$(id -u)" != 0 ] || [ "$owner" = root ] || [ "$owner" = UNKNOWN ]; then
        "$@"
    else
        runuser -u "$owner" -- env HOME="$(getent passwd "$owner" | cut -d: -f6)" "$@"
    fi
}

# build KIND TARGET...: builds in build/KIND, which is "release" or the name of a sanitizer set.
build() {
    local kind=$1 sanitize=$1
    shift
    if [ "$kind" = release ]; then sanitize=""; fi
    if [ ! -f "build/$kind/build.ninja" ]; then
        as_owner cmake -S . -B "build/$kind" -G Ninja -DSANITIZE="$sanitize" ||
            fail "the build could not be set up"
    fi
    as_owner cmake --build "build/$kind" -j "$(jobs_that_fit)" --target "$@" || fail "the build failed"
}
