# Everything here comes from the system's packages: see scripts/packages.txt.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(Protobuf REQUIRED)

pkg_check_modules(SDL REQUIRED IMPORTED_TARGET sdl2 SDL2_mixer)
# The mixer passes on feature macros of its own dependencies, which would not fit the precompiled headers.
set_property(TARGET PkgConfig::SDL PROPERTY INTERFACE_COMPILE_OPTIONS "")
pkg_check_modules(GL REQUIRED IMPORTED_TARGET egl glesv2 x11)
pkg_check_modules(PNG REQUIRED IMPORTED_TARGET libpng)
pkg_check_modules(PAINT REQUIRED IMPORTED_TARGET freetype2 cairo glib-2.0 RapidJSON)
pkg_check_modules(FORMATS REQUIRED IMPORTED_TARGET zlib libcjson minizip)
# Alone: beside other modules CMake 3.31 gives its flags in another order from the second run on, and all would be
# compiled again.
pkg_check_modules(DOWNLOADS REQUIRED IMPORTED_TARGET libcurl)
pkg_check_modules(SERVING REQUIRED IMPORTED_TARGET libmicrohttpd sqlite3)
pkg_check_modules(LUA REQUIRED IMPORTED_TARGET lua5.1)
find_library(MBEDCRYPTO_LIBRARY mbedcrypto REQUIRED)
