# What holds for every room: language, warnings, the shared precompiled header, googletest, the data files.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)

set(INSTALL_GTEST OFF CACHE BOOL "" FORCE)
add_subdirectory(/usr/src/googletest ${PROJECT_BINARY_DIR}/googletest EXCLUDE_FROM_ALL)
enable_testing()

add_compile_definitions(UNICODE _UNICODE _WIN32_WINNT=0x0601 STRSAFE_NO_DEPRECATE)
add_compile_options("$<$<COMPILE_LANGUAGE:CXX>:-Wall;-Wextra;-Werror;-fmacro-prefix-map=${PROJECT_SOURCE_DIR}/=>")
if(CMAKE_SIZEOF_VOID_P EQUAL 4)
    # Numbers are rounded as in 64 bits. And GCC 12 folds equal functions into one, also when only one of them takes its
    # arguments off the stack: its caller crashes or loops.
    add_compile_options("$<$<COMPILE_LANGUAGE:CXX>:-msse2;-mfpmath=sse;-fno-ipa-icf>")
endif()
include_directories(${PROJECT_SOURCE_DIR} ${PROJECT_BINARY_DIR})

string(REGEX REPLACE "[0-9A-F]" "#" digits "${MANUFACTURER_ID} ${DEVICE_TYPE}")
if(NOT digits STREQUAL "###### ####")
    message(FATAL_ERROR "MANUFACTURER_ID takes six hexadecimal digits with capitals, DEVICE_TYPE four of them.")
endif()
string(REGEX REPLACE "[/:*?<>|]|[. ]+$" "" MAKER_FOLDER "${MAKER}")  # what Windows takes as a folder's name

string(REPLACE "." "," numbers ${PROJECT_VERSION})
file(CONFIGURE OUTPUT Product.h CONTENT [[
#define VERSION_NUMBERS @numbers@
#define VERSION_TEXT "@PROJECT_VERSION@"
#define MAKER_TEXT "@MAKER@"
#define MAKER_FOLDER "@MAKER_FOLDER@"
#define MANUFACTURER_KEY L"mfr_id_@MANUFACTURER_ID@"
#define DEVICE_IDENTITY {0x@MANUFACTURER_ID@, 0x@DEVICE_TYPE@, @DEVICE_REVISION@, @DD_REVISION@}
]])

add_library(precompiled STATIC platform/Precompiled.cpp)
target_precompile_headers(precompiled PRIVATE platform/Precompiled.h)

# The programs find the data files beside themselves, as the installed libraries do. In the texts "@MAKER@" and the like
# stand for what CMakeLists.txt says of the positioner.
string(REPLACE "&" "&amp;" MAKER_XML "${MAKER}")
math(EXPR MANUFACTURER_ID_DECIMAL 0x${MANUFACTURER_ID})
math(EXPR DEVICE_TYPE_DECIMAL 0x${DEVICE_TYPE})
file(GLOB data RELATIVE ${PROJECT_SOURCE_DIR} CONFIGURE_DEPENDS
    XML/* NLS/*.xml bench/frame/schemas/* bench/positioner/*.txt)
foreach(file IN LISTS data)
    set(how COPYONLY)
    if(file MATCHES "[.](cff|html|txt|xml)$")
        set(how @ONLY)
    endif()
    configure_file(${file} bin/${file} ${how})
endforeach()

set(format find . -path ./build -prune -o -regex ".*[.]\\(cpp\\|h\\)" -print | xargs -P 8 -n 50 clang-format-14)
add_custom_target(format COMMAND ${format} -i WORKING_DIRECTORY ${PROJECT_SOURCE_DIR} VERBATIM)
add_custom_target(check_format COMMAND ${format} --dry-run -Werror WORKING_DIRECTORY ${PROJECT_SOURCE_DIR} VERBATIM)
