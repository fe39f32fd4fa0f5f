# regsvr32 writes what a frame application looks for, and regsvr32 /u leaves the registry as it was.
set -euo pipefail
library=Z:${1//\//\\}\\Qerit_FF_DTM.dll

# The other tests go on in the session's prefix. This one has the same drives and an untouched registry of its own.
session=$WINEPREFIX
export WINEPREFIX=$session/registration
rm -rf "$WINEPREFIX"
mkdir "$WINEPREFIX"
ln -s "$session"/{dosdevices,drive_c,.update-timestamp} "$WINEPREFIX"
cp "$session"/prepared/*.reg "$WINEPREFIX"
trap 'wineserver -k || true' EXIT
cd "$WINEPREFIX"

quiet() { timeout 300 wine "$@" >/dev/null 2>&1 || { echo "$* has failed"; exit 1; }; }

# Writes a line for each key and each value of the classes.
take()
{
    quiet reg export HKCR "$1.export" /y
    iconv -f UTF-16 -t UTF-8 "$1.export" | tr -d '\r' | sed 's/^\[HKEY_CLASSES_ROOT\\/[/' |
        awk '/^\[/ { print key = $0; next } NF { print key, $0 }' | LC_ALL=C sort >"$1"
}

take before
quiet regsvr32 /s "$library"
take registered
quiet regsvr32 /s /u "$library"
take after

class='{14C119ED-56C7-478E-8B4E-62F0F4E335A5}'
application='{C198F822-619B-44CE-89BF-288C950CF3DF}'
types='{0F71FCEE-C0F0-450B-999B-B1ABD1B7A50A}'
expected=(
    "[AppID\\$application] @=\"Merolin500Qerit\""
    "[AppID\\Merolin500Qerit.DLL] \"AppID\"=\"$application\""
    "[Merolin500Qerit.DTMCore.1\\CLSID] @=\"$class\""
    "[Merolin500Qerit.DTMCore\\CurVer] @=\"Merolin500Qerit.DTMCore.1\""
    "[CLSID\\$class] @=\"DTMCore Class\""
    "[CLSID\\$class\\InprocServer32] \"ThreadingModel\"=\"Apartment\""
    "[CLSID\\$class\\Implemented Categories\\{036D1490-387B-11D4-86E1-00E0987270B9}]"
    "[CLSID\\$class\\Implemented Categories\\{036D1491-387B-11D4-86E1-00E0987270B9}]"
    "[CLSID\\$class\\TypeLib] @=\"$types\""
    "[TypeLib\\$types\\1.0] @=\"Qerit_FF_DTM 1.0 Type Library\""
)
for line in "${expected[@]}"; do
    grep -qixF "$line" registered || { echo "Not registered: $line"; exit 1; }
done

echo "No other interfaces than its own two: the others belong to the frame application."
LC_ALL=C comm -13 before registered | sed -n 's/^\[Interface\\{[^}]*}\] @=//p' |
    diff - <(printf '"%s"\n' IDataAccess IDTMCore)

echo "Nothing is left behind, and nothing is missing."
diff before after
