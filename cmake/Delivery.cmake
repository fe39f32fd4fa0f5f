# The target "delivery" makes the archive that is installed beside a frame application of 64 or of 32 bits.

math(EXPR bits "8 * ${CMAKE_SIZEOF_VOID_P}")
set(folder Qerit500_FF_DTM-${bits}bit)
set(archive ${PROJECT_BINARY_DIR}/delivery/Qerit500_FF_DTM-${PROJECT_VERSION}-${bits}bit.zip)

# A Windows of 64 bits has its programs of 32 bits in SysWOW64.
set(regsvr32 [[%windir%\System32\regsvr32]])
if(bits EQUAL 32)
    set(regsvr32 [[%windir%\SysWOW64\regsvr32]])
    set(remark "\n   On a Windows of 32 bits, type System32 in place of SysWOW64.\n")
endif()
if(MANUFACTURER_ID STREQUAL 7E0500)
    set(warning [[

These numbers are placeholders: no real positioner has them. Whoever builds the DTM has to enter the real ones;
its README says where.
]])
endif()

set(CMAKE_INSTALL_MESSAGE NEVER)
configure_file(delivery/Install.txt Install.txt @ONLY NEWLINE_STYLE CRLF)
install(TARGETS Qerit_FF_DTM Qerit_FF_ZODOvovid icon_library RUNTIME DESTINATION .)
install(FILES ${PROJECT_BINARY_DIR}/Install.txt DESTINATION .)

set(data ${CMAKE_RUNTIME_OUTPUT_DIRECTORY})
file(GLOB files RELATIVE ${PROJECT_SOURCE_DIR} CONFIGURE_DEPENDS XML/*)
list(TRANSFORM files PREPEND ${data}/)
install(FILES ${files} DESTINATION XML)
install(FILES ${data}/NLS/Language.xml DESTINATION NLS)

# "--config" only keeps the installation quiet.
add_custom_command(OUTPUT ${archive}
    COMMAND ${CMAKE_COMMAND} -E rm -rf delivery  # an archive of another version too
    COMMAND ${CMAKE_COMMAND} --install . --config Release --strip --prefix delivery/${folder}
    COMMAND bash ${PROJECT_SOURCE_DIR}/delivery/check.sh ${CMAKE_OBJDUMP} delivery/${folder}
    COMMAND ${CMAKE_COMMAND} -E chdir delivery ${CMAKE_COMMAND} -E tar cf ${archive} --format=zip ${folder}
    DEPENDS Qerit_FF_DTM Qerit_FF_ZODOvovid icon_library ${files} ${data}/NLS/Language.xml
            ${PROJECT_BINARY_DIR}/Install.txt delivery/check.sh
            ${PROJECT_BINARY_DIR}/cmake_install.cmake  # notices a deleted file
    VERBATIM)
add_custom_target(delivery DEPENDS ${archive})
add_dependencies(control_test delivery)  # which also installs it
