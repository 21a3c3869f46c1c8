# Sources are found by folder, so that a new file needs no edit here.

function(zuriv_sources result folder)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.cpp)
    set(${result} ${sources} PARENT_SCOPE)
endfunction()

set(ZURIV_PRECOMPILED
    <algorithm> <array> <atomic> <chrono> <cmath> <cstdint> <cstring> <deque> <filesystem> <functional> <map>
    <memory> <mutex> <optional> <span> <string> <string_view> <unordered_map> <vector>)

# A static library of all sources below a folder.
function(zuriv_module name folder)
    cmake_parse_arguments(PARSE_ARGV 2 ARG "" "" USES)
    zuriv_sources(sources ${folder})
    add_library(${name} STATIC ${sources})
    target_link_libraries(${name} PUBLIC ${ARG_USES})
    if(name STREQUAL mirel2d)
        target_precompile_headers(${name} PRIVATE ${ZURIV_PRECOMPILED})
    else()
        target_precompile_headers(${name} REUSE_FROM mirel2d)
    endif()
endfunction()

# The generated message classes of a folder's schemas. They are large, so they are compiled once and apart.
function(zuriv_schema name folder)
    file(GLOB schemas CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.proto)
    set(generated ${PROJECT_BINARY_DIR}/generated)
    file(MAKE_DIRECTORY ${generated})
    add_library(${name} STATIC ${PROJECT_SOURCE_DIR}/cmake/Empty.cpp)
    foreach(schema ${schemas})
        cmake_path(GET schema STEM stem)
        add_custom_command(OUTPUT ${generated}/${stem}.pb.cc ${generated}/${stem}.pb.h
            COMMAND protobuf::protoc --cpp_out=${generated} -I${PROJECT_SOURCE_DIR}/${folder} ${schema}
            DEPENDS ${schema})
        target_sources(${name} PRIVATE ${generated}/${stem}.pb.cc)
    endforeach()
    target_compile_options(${name} PRIVATE -w -g0 -fno-sanitize=undefined)
    target_include_directories(${name} SYSTEM PUBLIC ${generated})
    target_link_libraries(${name} PUBLIC protobuf::libprotobuf)
endfunction()

# One program for each source file of a folder; the folder's name builds them all.
function(zuriv_programs folder prefix)
    cmake_parse_arguments(PARSE_ARGV 2 ARG EXCLUDE_FROM_ALL "" USES)
    file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.cpp)
    add_custom_target(${folder})
    foreach(source ${sources})
        cmake_path(GET source STEM stem)
        add_executable(${prefix}${stem} ${source})
        target_link_libraries(${prefix}${stem} PRIVATE ${ARG_USES})
        set_target_properties(${prefix}${stem} PROPERTIES EXCLUDE_FROM_ALL ${ARG_EXCLUDE_FROM_ALL})
        add_dependencies(${folder} ${prefix}${stem})
    endforeach()
endfunction()

# One test program for each subfolder. Every test runs in a process of its own: the game is made of singletons.
function(zuriv_test_suites folder)
    include(GoogleTest)
    add_executable(precompiled_tests EXCLUDE_FROM_ALL ${PROJECT_SOURCE_DIR}/cmake/Empty.cpp)
    target_link_libraries(precompiled_tests PRIVATE test_support GTest::gmock_main)
    target_precompile_headers(precompiled_tests PRIVATE ${ZURIV_PRECOMPILED} <gmock/gmock.h> <gtest/gtest.h>)

    file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/${folder}
         ${PROJECT_SOURCE_DIR}/${folder}/*.cpp)
    list(TRANSFORM files REPLACE "/.*" "" OUTPUT_VARIABLE suites)
    list(REMOVE_DUPLICATES suites)
    list(REMOVE_ITEM suites support)
    foreach(suite ${suites})
        zuriv_sources(sources ${folder}/${suite})
        add_executable(test_${suite} ${sources})
        target_link_libraries(test_${suite} PRIVATE test_support GTest::gmock_main)
        target_precompile_headers(test_${suite} REUSE_FROM precompiled_tests)
        gtest_discover_tests(test_${suite} TEST_PREFIX ${suite}. DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60
                             NO_PRETTY_VALUES PROPERTIES LABELS test_${suite} TIMEOUT 300)
    endforeach()
endfunction()
