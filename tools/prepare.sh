# Sourced by the commands in the project's root: installs what Debian 12 or 13 lacks, then configures and builds.
# prepare [target]. With TW_TESTS set, the tests are built, too; with TW_CI set, the format is checked and warnings are
# errors.
set -e
cd "$(dirname "$0")"

# Root runs the line quietly: through sudo, or through su where there is none or the user may not use it, as on a Debian
# whose root got a password when it was installed. The line holds no single quotes.
as_root() {
    quietly="export DEBIAN_FRONTEND=noninteractive; { $1; } >/dev/null"
    if [ "$(id -u)" -eq 0 ]; then sh -c "$quietly"; return; fi
    if command -v sudo >/dev/null && sudo true; then sudo sh -c "$quietly"; return; fi
    if [ -t 0 ]; then
        echo "Only root may do that. The password of root, please."
        su - -c "$quietly" && return
    fi
    case " $(id -nG) " in *" sudo "*) ask="sudo sh" ;; *) ask="su -" ;; esac
    printf '%s\n' "Only root may do that. Type this in a terminal, then start again:" "$ask -c '$1'" >&2
    return 1
}

# In one release a package has its own name, in the other it's a part of another one, which provides the name.
install_missing() {
    missing=$(dpkg-query -W -f='${db:Status-Status}, ${Package}, ${Provides}\n' | sed -n 's/^installed, //p' |
        tr ',' '\n' | sed 's/^ *//; s/ .*//' | grep -hvxFf - "$@" | grep -v '^#') || true
    [ -n "$missing" ] || return 0
    missing=$(echo $missing) # in one line
    echo "Installing: $missing"
    as_root "apt-get update && apt-get install -y --no-install-recommends $missing"
}

# Both commands share one build folder. It gets its tests with the first ./test.
configure() {
    if [ -n "${TW_CI:-}" ]; then preset=ci; else preset=release; fi
    if [ -n "${TW_TESTS:-}" ]; then tests=ON; else tests=OFF; fi
    if [ ! -f build/release/build.ninja ] || [ -n "${TW_CI:-}" ] ||
        { [ $tests = ON ] && grep -q '^TW_TESTS:BOOL=OFF' build/release/CMakeCache.txt; }; then
        echo "Configuring ..."
        cmake --preset "$preset" -DTW_TESTS=$tests >/dev/null
    fi
}

prepare() {
    install_missing tools/packages.txt ${TW_TESTS:+tools/packages-test.txt}
    [ -z "${TW_CI:-}" ] || tools/format --check
    configure
    echo "Building ..."
    # A terminal shows how far the build has come, in one line; a log is spared the thousand lines.
    if [ -t 1 ]; then
        NINJA_STATUS='%p (%f of %t, %es) ' ninja -C build/release "$@"
    else
        ninja -C build/release --quiet "$@"
    fi
}
