# Tests and benchmarks, which share the stage.
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
include(GoogleTest)
enable_testing()

set(headers ${ZURIV_STANDARD_HEADERS} <gmock/gmock.h> <gtest/gtest.h>)
zuriv_precompiled(test_headers HEADERS ${headers} USES GTest::gmock)
zuriv_precompiled(test_message_headers HEADERS ${headers} <CommProtoMSG.pb.h> USES wire_schema_headers GTest::gmock)
set(handles_messages "ProtoMSG|#include .server/")
zuriv_module(test_support tests/support WITH test_headers USES core server GTest::gmock)
zuriv_compile_apart(test_support ${handles_messages} test_message_headers)
add_dependencies(test_support game_data)
set_property(SOURCE tests/support/Stage.cpp PROPERTY COMPILE_DEFINITIONS
             ZURIV_TEST_DATA="${PROJECT_SOURCE_DIR}/tests/data")
set_property(SOURCE tests/support/Picture.cpp PROPERTY COMPILE_DEFINITIONS ZURIV_SHOTS="${PROJECT_BINARY_DIR}/shots")
set_property(SOURCE tests/support/GameProcess.cpp PROPERTY COMPILE_DEFINITIONS
             ZURIV_PROGRAM="${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/zuriv")
set_property(SOURCE tests/app/ServerProgramTest.cpp PROPERTY COMPILE_DEFINITIONS
             ZURIV_SERVER="${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/zuriv_server")
set_property(SOURCE tests/app/BuildScriptTest.cpp PROPERTY COMPILE_DEFINITIONS
             ZURIV_BUILD_SCRIPT="${PROJECT_SOURCE_DIR}/scripts/build")
set_property(SOURCE tests/hostile/PlaceTest.cpp PROPERTY COMPILE_DEFINITIONS
             ZURIV_CLASSES="${PROJECT_SOURCE_DIR}/classes")

# Game, server and stage are one library, which all test programs share. Each would take 300 MB with its own.
add_library(tested SHARED cmake/Empty.cpp)
set_target_properties(tested PROPERTIES
    LINK_LIBRARY_OVERRIDE "WHOLE_ARCHIVE,test_support,server,core,wire_schema,z4,java,login,mirel2d")
target_include_directories(tested INTERFACE classes platform ${PROJECT_SOURCE_DIR})
target_link_libraries(tested PRIVATE test_support INTERFACE
    PkgConfig::SDL PkgConfig::GL PkgConfig::PNG PkgConfig::LUA PkgConfig::PAINT wire_schema_headers
    protobuf::libprotobuf PkgConfig::FORMATS PkgConfig::DOWNLOADS PkgConfig::SERVING)
target_link_options(tested PRIVATE LINKER:-Bsymbolic-functions) # a quarter off each program's start

# One test program for each subfolder. Here every test runs in a process of its own, which uses all cores.
file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/tests ${PROJECT_SOURCE_DIR}/tests/*.cpp)
list(TRANSFORM files REPLACE "/.*" "" OUTPUT_VARIABLE suites)
list(REMOVE_DUPLICATES suites)
list(REMOVE_ITEM suites support)
foreach(suite ${suites})
    zuriv_sources(sources tests/${suite})
    add_executable(test_${suite} ${sources})
    target_link_libraries(test_${suite} PRIVATE tested GTest::gmock_main)
    set_target_properties(test_${suite} PROPERTIES LINK_DEPENDS_NO_SHARED ON)
    zuriv_use_precompiled(test_${suite} test_headers)
    zuriv_compile_apart(test_${suite} ${handles_messages} test_message_headers)
    gtest_discover_tests(test_${suite} TEST_PREFIX ${suite}. DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 1800
                         NO_PRETTY_VALUES PROPERTIES LABELS test_${suite} TIMEOUT 1800)
endforeach()
add_dependencies(test_app zuriv_app zuriv_server)

# By hand a program is run whole. Two of the short ones are here too, shuffled, so that what a test or a game leaves
# behind in the process is noticed.
foreach(suite facade net)
    add_test(NAME ${suite}.whole COMMAND test_${suite} --gtest_shuffle --gtest_random_seed=1)
    set_tests_properties(${suite}.whole PROPERTIES LABELS test_${suite} TIMEOUT 1800)
endforeach()

zuriv_programs(bench bench_ EXCLUDE_FROM_ALL WITH test_message_headers USES test_support benchmark::benchmark_main)
add_dependencies(bench_frame zuriv_app zuriv_server) # which fit together, for whoever plays from this folder
