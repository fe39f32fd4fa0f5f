#pragma once

// Prints the stack of every crash, also of one that a call from another apartment swallows, and ends the
// process with an error when nobody handles it. With the environment variable PRINT_THROWS set, each C++
// throw prints its stack as well.
void InstallCrashHandler();

// Of all threads but the calling one: where a process hangs.
void PrintAllStacks();

// The number of crashes so far.
long GetCrashCount();
