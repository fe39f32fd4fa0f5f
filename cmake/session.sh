# What ./test, ./run and .ci/run share: the packages, the build, and a Wine session with a display of its own.
# Everything they make stands in BUILD_DIR; sessions with different ones do not see each other.

set -euo pipefail

BUILD_DIR=$(realpath -m "${BUILD_DIR:-build}")
JOBS=$(nproc)

say() { printf -- '-- %s\n' "$*"; }

# install_packages [MORE...]
install_packages()
{
    local packages="cmake ninja-build g++-mingw-w64-x86-64 mingw-w64-tools googletest
        wine wine64 libwine-dev xvfb fonts-liberation fonts-wine python3 python3-pil librsvg2-bin $*"
    local missing
    missing=$(comm -23 <(printf '%s\n' $packages | sort) \
        <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $packages 2>/dev/null | sed -n 's/^installed //p' | sort))
    [ -n "$missing" ] || return 0

    say "Installing" $missing
    local root=
    [ "$(id -u)" = 0 ] || root=sudo
    local apt="$root env DEBIAN_FRONTEND=noninteractive apt-get -qq -o DPkg::Lock::Timeout=600"
    $apt update
    $apt install -y --no-install-recommends $missing </dev/null >/dev/null
}

# build PRESET [TARGET...]: on a terminal one line shows how far it is; only a failure says more.
build()
{
    local tree=$BUILD_DIR/$1 quiet=--quiet
    say "Building $tree"
    # Configured anew also when the folder has been moved.
    [ "$tree/build.ninja" -nt CMakePresets.json ] &&
        grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$tree/CMakeCache.txt" ||
        cmake --fresh --preset "$1" -B "$tree" --log-level=WARNING >/dev/null
    [ ! -t 1 ] || quiet=
    # The load limit leaves room for other builds on the same machine.
    NINJA_STATUS="-- %f of %t: " cmake --build "$tree" --target "${@:2}" -- $quiet -j "$JOBS" -l $((2 * JOBS))
}

# Holds BUILD_DIR for this process; a second one waits, and says for whom.
lock_build_dir()
{
    mkdir -p "$BUILD_DIR"
    exec 9>>"$BUILD_DIR/lock"
    flock -n 9 || { say "Waiting for $(<"$BUILD_DIR/lock"), which holds $BUILD_DIR"; flock 9; }
    echo "$0 (process $$)" >"$BUILD_DIR/lock"
}

# Whether there is a screen that a person may be looking at.
has_display() { [ -n "${DISPLAY-}" ] && timeout 10 setxkbmap -print >/dev/null 2>&1; }

# start_wine PRESET [DISPLAY]: a display, unless one is given, the prefix, and a session that ends with this process.
# The DLLs that have been built are registered.
start_wine()
{
    export LC_ALL=C.UTF-8 WINEPREFIX=$BUILD_DIR/wine WINEDEBUG=-all
    export WINEDLLOVERRIDES="winedbg.exe=d;winemenubuilder.exe=d"  # with its debugger a crash would hang
    start_display
    [ "$WINEPREFIX/prepared" -nt cmake/session.sh ] || prepare_prefix
    export DISPLAY=${2:-$DISPLAY}

    # Wine does not find type libraries below every folder name, so they stand on its own drive.
    cp "$BUILD_DIR/$1/platform/interfaces/"{Fdt,Satellite}.tlb "$WINEPREFIX/drive_c"
    open_session "$BUILD_DIR/$1/bin"
}

start_display()
{
    trap stop_wine EXIT
    coproc exec Xvfb -displayfd 3 -noreset -nolisten tcp -screen 0 1280x1024x24 3>&1 >/dev/null 2>&1 9>&-
    read -r -t 300 DISPLAY <&"${COPROC[0]-}" || { echo "Xvfb does not start." >&2; exit 1; }
    export DISPLAY=:$DISPLAY
}

prepare_prefix()
{
    say "Preparing the Wine prefix"
    rm -rf "$WINEPREFIX"
    # Without these two, Wine asks whether it may download a browser and a .NET runtime.
    WINEDLLOVERRIDES="$WINEDLLOVERRIDES;mscoree=d;mshtml=d" twice quiet wineboot -i
    quiet wine reg add 'HKCU\Software\Wine\X11 Driver' /v Managed /d N /f  # else closing a window takes 2 s
    quiet wine reg add 'HKCU\Software\Wine\AppDefaults\bench_desktop_program.exe\X11 Driver' /v Managed /d Y /f

    # The dialog font, so that texts are as wide as on Windows. The sign for ohms comes from another.
    ln -s /usr/share/wine/fonts/{tahoma,tahomabd,marlett}.ttf "$WINEPREFIX/drive_c/windows/Fonts"
    quiet wine reg add 'HKLM\Software\Microsoft\Windows NT\CurrentVersion\FontLink\SystemLink' /v Tahoma \
        /t REG_MULTI_SZ /d 'LiberationSans-Regular.ttf,Liberation Sans' /f

    # A copy of the registry, in which nothing of ours has ever been. Wine writes it when it ends.
    wineserver -k || true
    quiet wineserver -w
    mkdir "$WINEPREFIX/registry"
    cp "$WINEPREFIX"/*.reg "$WINEPREFIX/registry"
    mv "$WINEPREFIX/registry" "$WINEPREFIX/prepared"
}

# fork_prefix NAME: goes on in a prefix with the session's drives and an untouched registry of its own.
fork_prefix()
{
    local session=$WINEPREFIX
    WINEPREFIX=$session/$1
    rm -rf "$WINEPREFIX"
    mkdir "$WINEPREFIX"
    ln -s "$session"/{dosdevices,drive_c,.update-timestamp} "$WINEPREFIX"
    cp "$session"/prepared/*.reg "$WINEPREFIX"
}

# open_session FOLDER [TYPE-LIBRARY...]: starts Wine, and registers the type libraries, or all that the bench has, and
# the COM servers in that folder of binaries.
open_session()
{
    local libraries=("${@:2}")
    [ $# -gt 1 ] || libraries=('C:\Fdt.tlb' 'C:\Satellite.tlb')

    # Without this program, the first test would start Wine's services and desktop, and ctest would wait for them.
    local answer=
    twice ask_session "$1/bench_session.exe" "${libraries[@]}" || true
    [[ $answer = ready* ]] || { echo "The Wine session does not start. $answer" >&2; exit 1; }

    local server
    for server in "$1"/Qerit*.dll; do
        [ ! -f "$server" ] || register "Z:${server//\//\\}" ||
            { echo "$server cannot be registered." >&2; exit 1; }
    done
}

# register [/u] SERVER: on a busy machine the first try can fail.
register() { quiet wine regsvr32 /s "$@" || quiet wine regsvr32 /s "$@"; }

# Starts the session's program and puts its first line into "answer".
ask_session() { read -r -t 300 answer < <(exec wine "$@" 2>/dev/null 9>&-); }

# Runs a command that starts Wine. On a busy machine that can fail or hang, so it has a second chance.
twice() { "$@" || { wineserver -k || true; "$@"; }; }

stop_wine()
{
    kill $(jobs -p) 2>/dev/null || true
    wineserver -k || true
}

# Runs a command in the session. In the background, so that a signal ends this process at once and the command
# with it: an orphaned ctest would go on and start Wine again.
in_session()
{
    "$@" 9>&- &
    wait $!
}

# Runs a command of Wine that should say nothing and end soon.
quiet() { in_session timeout 300 "$@" >/dev/null 2>&1; }
