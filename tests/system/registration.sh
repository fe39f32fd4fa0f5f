# regsvr32 writes what a frame application looks for, and regsvr32 /u leaves the registry as it was.
. "$(dirname "$0")/../../cmake/session.sh"
folder=Z:${1//\//\\}

fork_prefix registration  # the other tests go on in the session's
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

# check LIBRARY INTERFACE...: the expected lines are written, and no other interfaces than its own: the others belong
# to the frame application. Afterwards nothing is left behind, and nothing is missing.
check()
{
    echo "$1"
    quiet regsvr32 /s "$folder\\$1"
    take registered
    quiet regsvr32 /s /u "$folder\\$1"
    take after

    for line in "${expected[@]}"; do
        grep -qixF "$line" registered || { echo "Not registered: $line"; exit 1; }
    done
    LC_ALL=C comm -13 before registered | sed -n 's/^\[Interface\\{[^}]*}\] @=//p' | diff - <(printf '"%s"\n' "${@:2}")
    diff before after
}

take before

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
check Qerit_FF_DTM.dll IDataAccess IDTMCore

class='{712110BF-BB4F-4DB5-AA6F-E9DC63F0EC9F}'
application='{5D07F493-9667-448E-8F35-D802DFACBFBA}'
types='{586D4623-2126-4CD2-BF92-F2EBFF203A81}'
expected=(
    "[AppID\\Qerit_FF_ZODOvovid.DLL] \"AppID\"=\"$application\""
    "[Qerit_FF_ZODOvovid.UICtrl.1\\CLSID] @=\"$class\""
    "[CLSID\\$class] @=\"Qerit_FF_ZODOvovid.UICtrl Class\""
    "[CLSID\\$class\\Control]"
    "[CLSID\\$class\\MiscStatus\\1] @=\"131473\""
    "[CLSID\\$class\\ToolboxBitmap32] @=\"${folder//\\/\\\\}\\\\Qerit_FF_ZODOvovid.dll, 102\""
    "[CLSID\\$class\\TypeLib] @=\"$types\""
    "[TypeLib\\$types\\1.0] @=\"Qerit_FF_ZODOvovid 1.0 Type Library\""
)
check Qerit_FF_ZODOvovid.dll IUICtrl
