# Sourced by the commands in the project's root: installs what is missing, then configures and builds.
# prepare [target]. With TW_CI set, the format is checked and warnings are errors.
set -e
cd "$(dirname "$0")"

as_root() {
    if [ "$(id -u)" -eq 0 ]; then "$@"; else sudo "$@"; fi
}

install_missing() {
    missing=$(grep -v '^#' tools/packages.txt | while read -r package; do
        dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || echo "$package"
    done)
    [ -n "$missing" ] || return 0
    echo "Installing:" $missing
    as_root apt-get update -qq
    as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null
}

prepare() {
    install_missing
    [ -z "${TW_CI:-}" ] || tools/format --check
    if [ ! -f build/release/build.ninja ] || [ -n "${TW_CI:-}" ]; then
        echo "Configuring ..."
        if [ -n "${TW_CI:-}" ]; then preset=ci; else preset=release; fi
        cmake --preset "$preset" >/dev/null
    fi
    echo "Building ..."
    # A terminal shows how far the build has come, in one line; a log is spared the thousand lines.
    if [ -t 1 ]; then
        NINJA_STATUS='%p (%f of %t, %es) ' ninja -C build/release "$@"
    else
        ninja -C build/release --quiet "$@"
    fi
}
