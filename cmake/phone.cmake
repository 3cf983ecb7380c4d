# The phone's processor and kind of compiler, on the libraries that tools/test_for_phone unpacks.
get_filename_component(root ${CMAKE_CURRENT_LIST_DIR}/../build/phone_root ABSOLUTE)

set(CMAKE_SYSTEM_NAME Linux)
set(CMAKE_SYSTEM_PROCESSOR aarch64)
set(CMAKE_FIND_ROOT_PATH ${root})
set(CMAKE_FIND_ROOT_PATH_MODE_PROGRAM NEVER)
foreach(kind LIBRARY INCLUDE PACKAGE)
    set(CMAKE_FIND_ROOT_PATH_MODE_${kind} ONLY)
endforeach()
set(ENV{PKG_CONFIG_SYSROOT_DIR} ${root})
set(ENV{PKG_CONFIG_LIBDIR} ${root}/usr/lib/aarch64-linux-gnu/pkgconfig:${root}/usr/share/pkgconfig)

# As flags, which precompiled headers get too. Without -O1 long tests fill the emulator's room for
# translated code, and may crash when it begins that anew while other threads run.
set(target "--target=aarch64-linux-gnu --sysroot=${root}")
set(CMAKE_C_COMPILER clang-19)
set(CMAKE_C_FLAGS_INIT ${target})
set(CMAKE_CXX_COMPILER clang++-19)
set(CMAKE_CXX_FLAGS_INIT "${target} -O1 -stdlib++-isystem ${root}/usr/lib/llvm-19/include/c++/v1")
foreach(kind EXE MODULE)
    set(CMAKE_${kind}_LINKER_FLAGS_INIT "-fuse-ld=mold -stdlib=libc++ -Qunused-arguments")
endforeach()

set(CMAKE_CROSSCOMPILING_EMULATOR qemu-aarch64 -L ${root})
