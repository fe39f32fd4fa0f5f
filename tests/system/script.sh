# A script creates the DTM and calls it by name. Its own failure is silent, so its last line has to be seen.
set -euo pipefail
cd "$(dirname "$0")"
timeout 300 wine cscript //nologo Client.vbs 2>/dev/null | tr -d '\r' | diff - <(echo "Config is refused")
