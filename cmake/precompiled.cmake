# The headers of libraries that most files include are compiled once. Ours never are: a file says
# what it touches.
#
# CMake's own precompiled headers hold the build folder's path, and ccache would then serve no other
# clone. These are made of the system's files alone, so they are the same in every clone.

function(add_precompiled name)
    if(NOT CMAKE_CXX_COMPILER_ID STREQUAL Clang)
        return()
    endif()
    set(file ${CMAKE_BINARY_DIR}/${name}.pch)
    string(TOUPPER "CMAKE_CXX_FLAGS_${CMAKE_BUILD_TYPE}" flags_of_type)
    separate_arguments(flags UNIX_COMMAND "${CMAKE_CXX_FLAGS} ${${flags_of_type}}")
    get_directory_property(options COMPILE_OPTIONS)
    get_directory_property(definitions COMPILE_DEFINITIONS)
    list(APPEND definitions GTEST_HAS_PTHREAD=1)
    list(TRANSFORM definitions PREPEND -D)
    list(TRANSFORM ARGN PREPEND --include= OUTPUT_VARIABLE includes)
    add_custom_command(OUTPUT ${file} DEPFILE ${file}.d
        COMMAND ${CMAKE_CXX_COMPILER} ${flags} ${options} ${definitions} -std=c++20
            -fpch-instantiate-templates -Xclang -fno-pch-timestamp -MD -MF ${file}.d
            ${includes} -x c++-header ${LUAJIT_INCLUDEDIR}/luaconf.h -o ${file}
        VERBATIM)
    add_custom_target(${name} DEPENDS ${file})
endfunction()

function(use_precompiled target name)
    if(TARGET ${name})
        set(file ${CMAKE_BINARY_DIR}/${name}.pch)
        get_target_property(sources ${target} SOURCES)
        set_source_files_properties(${sources} PROPERTIES OBJECT_DEPENDS ${file})
        target_compile_options(${target} PRIVATE "SHELL:-include-pch ${file}")
        add_dependencies(${target} ${name})
    endif()
endfunction()

set(common_headers
    algorithm array chrono cmath coroutine deque filesystem fstream functional map memory mutex
    optional set span stdexcept string string_view thread tuple unordered_map unordered_set variant
    vector glm/gtc/quaternion.hpp glm/mat4x4.hpp glm/vec2.hpp glm/vec3.hpp glm/vec4.hpp
    nlohmann/json.hpp)
add_precompiled(library_headers ${common_headers})
