# Compiles platform/interfaces/Interfaces.idl to Interfaces.h and the type libraries, in the same folder of the build.

set(idl ${PROJECT_SOURCE_DIR}/platform/interfaces/Interfaces.idl)
set(out ${PROJECT_BINARY_DIR}/platform/interfaces)
set(widl x86_64-w64-mingw32-widl -I /usr/include/wine/wine/windows -L /usr/lib/x86_64-linux-gnu/wine/x86_64-windows)
set(libraries Fdt Satellite Qerit_FF_DTM Qerit_FF_ZODOvovid)
list(TRANSFORM libraries PREPEND -D OUTPUT_VARIABLE all)
file(MAKE_DIRECTORY ${out})

add_custom_command(OUTPUT ${out}/Interfaces.h
    COMMAND ${widl} ${all} -h -o ${out}/Interfaces.h ${idl}
    DEPENDS ${idl})
target_sources(platform_interfaces PRIVATE ${out}/Interfaces.h)

foreach(library IN LISTS libraries)
    add_custom_command(OUTPUT ${out}/${library}.tlb
        COMMAND ${widl} -D${library} -t -o ${out}/${library}.tlb ${idl}
        DEPENDS ${idl})
    list(APPEND tlbs ${out}/${library}.tlb)
endforeach()
add_custom_target(interfaces ALL DEPENDS ${tlbs})

# The programs carry them as resources, as the DLLs do.
add_library(type_libraries OBJECT platform/interfaces/TypeLibraries.rc)
set_source_files_properties(platform/interfaces/TypeLibraries.rc PROPERTIES OBJECT_DEPENDS "${tlbs}")
