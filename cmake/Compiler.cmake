if(NOT CMAKE_BUILD_TYPE)
    set(CMAKE_BUILD_TYPE Release)
endif()
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)
set(CMAKE_ARCHIVE_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/lib)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON) # a program finds its libraries by whatever name the folder has

# Thin archives only name their objects, so a change to one file does not copy all the others again.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_APPEND "<CMAKE_AR> qT <TARGET> <OBJECTS>")

# Editors look for it in build/, and clangd works out from it how to read a source that is compiled in a batch. Only a
# build with the tests knows all sources.
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(commands ${PROJECT_SOURCE_DIR}/build/compile_commands.json)
if(ZURIV_TESTS OR NOT EXISTS ${commands})
    file(CREATE_LINK ${PROJECT_BINARY_DIR}/compile_commands.json ${commands} SYMBOLIC RESULT ignored)
endif()

set(CMAKE_CXX_FLAGS_RELEASE "-O2 -DNDEBUG -fno-semantic-interposition")
set(CMAKE_CXX_FLAGS_SANITIZE
    "-O0 -g1 -fsanitize=address,undefined -fno-sanitize-recover=undefined -D_GLIBCXX_ASSERTIONS")
# Where the kernel spreads addresses widely, a program that may lie anywhere gets in the way of the sanitizer's memory.
set(CMAKE_EXE_LINKER_FLAGS_SANITIZE -no-pie)
if(CMAKE_BUILD_TYPE STREQUAL Sanitize)
    include(CheckCXXSourceRuns)
    unset(ADDRESS_SANITIZER_RUNS CACHE) # it may have failed for another reason, such as a full disk
    set(CMAKE_REQUIRED_FLAGS "-fsanitize=address -no-pie")
    check_cxx_source_runs("int main() {}" ADDRESS_SANITIZER_RUNS)
    unset(CMAKE_REQUIRED_FLAGS)
    if(NOT ADDRESS_SANITIZER_RUNS) # Some small machines' kernels give a program too few addresses.
        string(REPLACE address, "" CMAKE_CXX_FLAGS_SANITIZE "${CMAKE_CXX_FLAGS_SANITIZE}")
        message(STATUS "The address sanitizer does not run here: the tests are built without it")
    endif()
endif()

# GCC 12 reports overlapping copies inside std::string that do not exist.
add_compile_options(-pthread -Wall -Wextra $<$<CXX_COMPILER_ID:GNU>:-Wno-restrict>)

# scripts/build comes through a link when the folder's name means something to the tools. The compiler would look up the
# real name of our generated headers, and Ninja would then misread its lists of headers and compile all again.
file(REAL_PATH ${PROJECT_SOURCE_DIR} real_folder)
if(NOT real_folder STREQUAL PROJECT_SOURCE_DIR)
    add_compile_options($<$<CXX_COMPILER_ID:GNU>:-fno-canonical-system-headers>)
endif()

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER
        env CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
    add_compile_options($<$<CXX_COMPILER_ID:GNU>:-fpch-preprocess>
                        "$<$<CXX_COMPILER_ID:Clang>:SHELL:-Xclang -fno-pch-timestamp>")
endif()

# The large programs of the tests take the usual linker four times as long.
add_link_options($<$<CONFIG:Sanitize>:-fuse-ld=lld> LINKER:--as-needed)
