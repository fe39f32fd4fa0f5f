# The target of a folder has its name, with "_" between the parts: framework/FF is framework_FF.

add_custom_target(product)  # everything but the bench and the tests

# Sets sources and headers to the files of a folder. New files are noticed at the next build.
function(files_of path)
    file(GLOB sources CONFIGURE_DEPENDS ${path}/*.cpp)
    file(GLOB headers CONFIGURE_DEPENDS ${path}/*.h)
    set(sources ${sources} PARENT_SCOPE)
    set(headers ${headers} PARENT_SCOPE)
endfunction()

# Links a target with the libraries of the rooms in ARGN and gives it what every target needs.
function(equip target)
    string(REPLACE "/" "_" libraries "${ARGN}")
    target_link_libraries(${target} PUBLIC ${libraries})
    target_precompile_headers(${target} REUSE_FROM precompiled)
    add_dependencies(${target} data)
endfunction()

# room(PATH [LINK ROOM...] [TESTS ROOM...]): a library, and one test program where tests/PATH holds sources.
# The rooms after TESTS are linked with the tests only.
function(room path)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "LINK;TESTS")
    string(REPLACE "/" "_" name ${path})

    files_of(${path})
    if(NOT sources)
        set(sources platform/Precompiled.cpp)  # a library needs one
    endif()
    add_library(${name} STATIC ${sources})
    target_sources(${name} PUBLIC FILE_SET HEADERS BASE_DIRS ${PROJECT_SOURCE_DIR} FILES ${headers})
    equip(${name} ${arg_LINK})
    if(NOT path MATCHES "^(bench|tests)/")
        add_dependencies(product ${name})
    endif()

    files_of(tests/${path})
    if(sources)
        file(GLOB resources CONFIGURE_DEPENDS tests/${path}/*.rc)
        add_executable(${name}_test ${sources} ${resources})
        equip(${name}_test ${path} ${arg_TESTS} tests/support type_libraries)
        add_test(NAME ${path} COMMAND ${name}_test WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
        set_tests_properties(${path} PROPERTIES TIMEOUT 900)
    endif()
endfunction()

# program(PATH [LINK ROOM...]): a console program, as soon as its folder holds sources.
function(program path)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "LINK")
    string(REPLACE "/" "_" name ${path})

    files_of(${path})
    if(sources)
        add_executable(${name} ${sources})
        equip(${name} ${arg_LINK} type_libraries)
    endif()
endfunction()
