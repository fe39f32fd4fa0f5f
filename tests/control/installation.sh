# The archive that a customer gets, on a machine that has no other type library than that of FDT: it replaces an older
# copy, works from a folder that it does not change, and leaves nothing behind in the registry.
. "$(dirname "$0")/../../cmake/session.sh"

fork_prefix installation
start_display
mkdir "$WINEPREFIX/frame"  # has nothing of the product beside its programs
ln "$1"/{bench_session,control_test}.exe "$WINEPREFIX/frame"
cd "$WINEPREFIX"

fail() { echo "$1"; exit 1; }

# change_registry FOLDER [/u]: as Install.txt tells it.
change_registry()
{
    local server
    for server in Qerit_FF_DTM.dll Qerit_FF_ZODOvovid.dll; do
        (cd "$1"/*/ && register ${2-} $server) || fail "regsvr32 ${2-} $server fails in $1"
    done
}

open_session frame 'C:\Fdt.tlb'
quiet wine reg export HKCR before /y

for folder in 'older copy' 'Prüfstand 2, Süd'; do
    python3 -m zipfile -e "$1"/../delivery/*.zip "$folder"
    change_registry "$folder"
done
mv 'older copy' removed

in_session wine frame/control_test.exe --gtest_filter='Opening.Works*' | tee output
grep -q '\[  PASSED  ] 2 tests' output || fail "The installed product does not work."
diff -r removed 'Prüfstand 2, Süd'

change_registry 'Prüfstand 2, Süd' /u
quiet wine reg export HKCR after /y
diff -a before after
