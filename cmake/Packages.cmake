# On Debian the packages' tools and libraries build the game. Those of another package manager may come first in PATH or
# in the user's profile, or an earlier build may have found them.
if(EXISTS /usr/bin/dpkg-query)
    set(CMAKE_PROGRAM_PATH /usr/bin)
    set(CMAKE_FIND_USE_SYSTEM_ENVIRONMENT_PATH OFF)
    set(Protobuf_ROOT /usr)
    unset(ENV{CMAKE_PREFIX_PATH})
    unset(ENV{PKG_CONFIG_PATH})

    set(found_before "CCACHE|CMAKE_MAKE_PROGRAM|GTest_DIR|benchmark_DIR|Protobuf_.*")
    if(NOT "$CACHE{PKG_CONFIG_EXECUTABLE}" STREQUAL /usr/bin/pkg-config) # its answers take a while
        string(APPEND found_before "|PKG_CONFIG_.*|pkgcfg_.*|__pkg_.*")
    endif()
    get_cmake_property(entries CACHE_VARIABLES)
    list(FILTER entries INCLUDE REGEX "^(${found_before})$")
    foreach(entry ${entries})
        unset(${entry} CACHE)
    endforeach()
endif()
