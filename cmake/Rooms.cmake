# The target of a folder has its name, with "_" between the parts: framework/FF is framework_FF.

add_custom_target(servers)  # the DLLs

# Sets sources to the files of a folder. New files are noticed at the next build.
function(files_of path)
    file(GLOB sources CONFIGURE_DEPENDS ${path}/*.cpp)
    set(sources ${sources} PARENT_SCOPE)
endfunction()

# Links a target with the libraries of the rooms in ARGN and gives it what every target needs.
function(equip target)
    string(REPLACE "/" "_" libraries "${ARGN}")
    target_link_libraries(${target} PUBLIC ${libraries})
    target_precompile_headers(${target} REUSE_FROM precompiled)
endfunction()

# tests(PATH [SHARDS N] [LINK ROOM...]): one test program, as soon as tests/PATH holds sources. A long one shares its
# tests among N runs side by side, and one that links bench/screen has a screen to itself. Each shell script there is a
# test of its own, and is given the folder of the binaries.
function(tests path)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "SHARDS" "LINK")
    string(REPLACE "/" "_" name ${path})

    files_of(tests/${path})
    if(sources)
        file(GLOB resources CONFIGURE_DEPENDS tests/${path}/*.rc)
        add_executable(${name}_test ${sources} ${resources})
        equip(${name}_test ${arg_LINK} tests/support type_libraries)
        set(command ${name}_test)
        if("bench/screen" IN_LIST arg_LINK)
            set(command bash cmake/on_own_screen.sh $<TARGET_FILE:${name}_test>)
        endif()
        if(arg_SHARDS)
            math(EXPR last "${arg_SHARDS} - 1")
            foreach(shard RANGE ${last})
                add_test(NAME ${path}:${shard} COMMAND ${command} WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
                set_tests_properties(${path}:${shard} PROPERTIES TIMEOUT 1800 COST 100
                    ENVIRONMENT "GTEST_TOTAL_SHARDS=${arg_SHARDS};GTEST_SHARD_INDEX=${shard}")
            endforeach()
        else()
            add_test(NAME ${path} COMMAND ${command} WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
            set_tests_properties(${path} PROPERTIES TIMEOUT 1800)
        endif()
    endif()

    file(GLOB scripts CONFIGURE_DEPENDS tests/${path}/*.sh)
    foreach(script IN LISTS scripts)
        cmake_path(GET script STEM subject)
        add_test(NAME ${path}:${subject} COMMAND bash ${script} ${CMAKE_RUNTIME_OUTPUT_DIRECTORY})
        set_tests_properties(${path}:${subject} PROPERTIES TIMEOUT 1800)
    endforeach()
endfunction()

# room(PATH [SHARDS N] [LINK ROOM...] [TESTS ROOM...]): a library and its tests. The rooms after TESTS are linked with
# these only.
function(room path)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "SHARDS" "LINK;TESTS")
    string(REPLACE "/" "_" name ${path})

    files_of(${path})
    if(NOT sources)
        set(sources platform/Precompiled.cpp)  # a library needs one
    endif()
    add_library(${name} STATIC ${sources})
    equip(${name} ${arg_LINK})

    # Nothing refers to a resource, so the linker would leave it in a library.
    file(GLOB resources CONFIGURE_DEPENDS ${path}/*.rc)
    if(resources)
        add_library(${name}_resources OBJECT ${resources})
        target_link_libraries(${name} INTERFACE $<TARGET_OBJECTS:${name}_resources>)
        add_dependencies(${name} ${name}_resources)
    endif()

    tests(${path} SHARDS ${arg_SHARDS} LINK ${path} ${arg_TESTS})
endfunction()

# server(NAME PATH [LINK ROOM...]): the COM server NAME.dll. Its folder holds the entry points, NAME.def and NAME.rc.
function(server name path)
    cmake_parse_arguments(PARSE_ARGV 2 arg "" "" "LINK")

    files_of(${path})
    add_library(${name} SHARED ${sources} ${path}/${name}.def ${path}/${name}.rc)
    equip(${name} ${arg_LINK})
    set_target_properties(${name} PROPERTIES PREFIX "" DEFINE_SYMBOL "")  # a symbol would spoil the precompiled header
    target_link_options(${name} PRIVATE LINKER:--enable-stdcall-fixup)  # plain names in 32 bits too
    add_dependencies(servers ${name})

    set(out ${PROJECT_BINARY_DIR}/platform/interfaces)
    set_source_files_properties(${path}/${name}.rc PROPERTIES
        OBJECT_DEPENDS "${out}/${name}.tlb;${out}/Fdt.tlb;${out}/Satellite.tlb;${PROJECT_BINARY_DIR}/Product.h")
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
