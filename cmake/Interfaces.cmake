# Compiles platform/interfaces/Interfaces.idl to Interfaces.h and the type libraries, in the same folder of the build.

set(idl ${PROJECT_SOURCE_DIR}/platform/interfaces/Interfaces.idl)
set(update_ui ${PROJECT_SOURCE_DIR}/platform/interfaces/UpdateUI.idl)  # a part of it
set(out ${PROJECT_BINARY_DIR}/platform/interfaces)
set(widl x86_64-w64-mingw32-widl -I /usr/include/wine/wine/windows -L /usr/lib/x86_64-linux-gnu/wine/x86_64-windows)
if(CMAKE_SIZEOF_VOID_P EQUAL 4)
    list(APPEND widl --win32)  # else everything builds, and no interface crosses an apartment
endif()
set(libraries Fdt Satellite Qerit_FF_DTM Qerit_FF_ZODOvovid)
list(TRANSFORM libraries PREPEND -D OUTPUT_VARIABLE all)
file(MAKE_DIRECTORY ${out})

add_custom_command(OUTPUT ${out}/Interfaces.h
    COMMAND ${widl} ${all} -h -o ${out}/Interfaces.h ${idl}
    DEPENDS ${idl} ${update_ui} VERBATIM)
target_sources(platform_interfaces PRIVATE ${out}/Interfaces.h)

foreach(library IN LISTS libraries)
    add_custom_command(OUTPUT ${out}/${library}.tlb
        COMMAND ${widl} -D${library} -t -o ${out}/${library}.tlb ${idl}
        DEPENDS ${idl} ${update_ui} VERBATIM)
    list(APPEND tlbs ${out}/${library}.tlb)
endforeach()
add_custom_target(interfaces ALL DEPENDS ${tlbs})

# The proxy for IUpdateUI is C, and so cannot share the precompiled header of its room.
add_custom_command(OUTPUT ${out}/UpdateUI.h ${out}/UpdateUI_p.c
    COMMAND ${widl} -h -o ${out}/UpdateUI.h ${update_ui}
    COMMAND ${widl} -Oif -p -o ${out}/UpdateUI_p.c ${update_ui}
    DEPENDS ${update_ui} VERBATIM)
add_library(update_ui_proxy STATIC platform/interfaces/UpdateUIProxyFactory.c ${out}/UpdateUI.h)
target_link_libraries(update_ui_proxy PUBLIC rpcrt4)
target_link_libraries(platform_interfaces PRIVATE update_ui_proxy)

# The programs carry them as resources, as the DLLs do.
add_library(type_libraries OBJECT bench/TypeLibraries.rc)
set_source_files_properties(bench/TypeLibraries.rc PROPERTIES OBJECT_DEPENDS "${tlbs}")
