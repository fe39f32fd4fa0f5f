set(CMAKE_SYSTEM_NAME Windows)
set(PROCESSOR x86_64 CACHE STRING "x86_64, or i686 for frame applications of 32 bits")
set(CMAKE_TRY_COMPILE_PLATFORM_VARIABLES PROCESSOR)
set(CMAKE_SYSTEM_PROCESSOR ${PROCESSOR})

# The "posix" compilers bring std::thread and std::mutex.
set(CMAKE_C_COMPILER ${PROCESSOR}-w64-mingw32-gcc-posix)
set(CMAKE_CXX_COMPILER ${PROCESSOR}-w64-mingw32-g++-posix)
set(CMAKE_RC_COMPILER ${PROCESSOR}-w64-mingw32-windres)

set(CMAKE_FIND_ROOT_PATH /usr/${PROCESSOR}-w64-mingw32)
set(CMAKE_FIND_ROOT_PATH_MODE_PROGRAM NEVER)
set(CMAKE_FIND_ROOT_PATH_MODE_LIBRARY ONLY)
set(CMAKE_FIND_ROOT_PATH_MODE_INCLUDE ONLY)

# Programs and DLLs carry their runtime: there is nothing to install beside them.
set(CMAKE_EXE_LINKER_FLAGS_INIT -static)
set(CMAKE_SHARED_LINKER_FLAGS_INIT -static)

set(CMAKE_CROSSCOMPILING_EMULATOR wine)
