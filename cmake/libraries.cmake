# The libraries from the system's packages, each as one imported target.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)

function(import_library name)
    pkg_check_modules(${name} REQUIRED IMPORTED_TARGET GLOBAL ${ARGN})
endfunction()

import_library(LUAJIT luajit)
import_library(ZLIB zlib)
import_library(CURL libcurl)
import_library(OPENSSL openssl)
import_library(LIBZIP libzip)
import_library(JSON nlohmann_json)
import_library(SQLITE sqlite3)
