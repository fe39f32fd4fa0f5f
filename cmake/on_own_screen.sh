# Runs a test program inside a session, but on a display and in a prefix of its own: no other window takes its focus.
. cmake/session.sh

fork_prefix "$(basename "$1" .exe)${GTEST_SHARD_INDEX-}"
start_display
open_session "$(dirname "$1")"
in_session wine "$@"
