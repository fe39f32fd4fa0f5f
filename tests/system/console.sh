# What ./run shows: the values of the right device, and of a wrong one nothing but the DTM's dialog.
set -euo pipefail
program=$1/bench_console.exe

# run EXIT-CODE [FAULT...]
run()
{
    local code=0
    output=$(timeout 300 wine "$program" "${@:2}" 2>&1) || code=$?
    [ "$code" = "$1" ] || fail "./run ${*:2} ends with $code"
}
fail() { printf '%s\n%s\n' "$1" "$output"; exit 1; }
shows() { grep -qE "$1" <<<"$output" || fail "Missing: $1"; }
hides() { ! grep -qE "$1" <<<"$output" || fail "Not to be shown: $1"; }

run 0
shows '^  PD tag +FV-2107$'
shows '^  High cutoff +99.50 % +-19999.00 to 19999.00$'
shows '^  Shut-off count limit  +50000 times +0 to 100000$'
shows 'The project is saved'
hides '##'  # a language key without a text

run 1 WrongDevice
shows 'The DTM opens a dialog'
hides 'High cutoff'

run 2 NoSuchFault
