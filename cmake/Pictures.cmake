# The icons and bitmaps are drawn as SVG. The icon library holds those that the control loads by number.

# pictures(RESOURCE_SCRIPT): makes each FOLDER/NAME.ico or .bmp that the script names from the drawing FOLDER/NAME.svg.
function(pictures script)
    set(render ${PROJECT_SOURCE_DIR}/platform/icons/render.py)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${script})
    file(READ ${script} text)
    string(REGEX MATCHALL "[^\"]+[.](ico|bmp)" names "${text}")

    foreach(name IN LISTS names)
        cmake_path(REPLACE_EXTENSION name svg OUTPUT_VARIABLE drawing)
        add_custom_command(OUTPUT ${PROJECT_BINARY_DIR}/${name}
            COMMAND /usr/bin/python3 ${render} ${PROJECT_SOURCE_DIR}/${drawing} ${name}  # the one that has the packages
            DEPENDS ${drawing} ${render} platform/icons/Parts.svg VERBATIM)
        set_property(SOURCE ${script} APPEND PROPERTY OBJECT_DEPENDS ${PROJECT_BINARY_DIR}/${name})
    endforeach()
endfunction()

pictures(platform/icons/Icons.rc)
pictures(online_ui/common/Pictures.rc)

add_library(icon_library SHARED platform/icons/Icons.rc)
set_target_properties(icon_library PROPERTIES
    OUTPUT_NAME dtmStewardResources_1.2.1 PREFIX "" DEFINE_SYMBOL "" LINKER_LANGUAGE C)
target_link_options(icon_library PRIVATE -nostdlib LINKER:--entry=0)  # no code at all
add_dependencies(servers icon_library)
add_dependencies(online_ui_common icon_library)  # and so every program that shows icons
