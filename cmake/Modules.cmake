# Sources are found by folder, so that a new file needs no edit here.

function(zuriv_sources result folder)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.cpp)
    set(${result} ${sources} PARENT_SCOPE)
endfunction()

set(ZURIV_STANDARD_HEADERS
    <algorithm> <array> <atomic> <chrono> <cmath> <cstdint> <cstring> <deque> <filesystem> <functional> <list> <map>
    <memory> <mutex> <optional> <random> <ranges> <set> <span> <string> <string_view> <unordered_map> <vector>)

# Headers that are compiled once for all modules that are built WITH them. OPTIMISED ones keep their modules quick
# under the sanitizers too.
function(zuriv_precompiled name)
    cmake_parse_arguments(PARSE_ARGV 1 ARG OPTIMISED "" "HEADERS;USES")
    add_library(${name} STATIC EXCLUDE_FROM_ALL ${PROJECT_SOURCE_DIR}/cmake/Empty.cpp)
    target_link_libraries(${name} PRIVATE ${ARG_USES})
    target_precompile_headers(${name} PRIVATE ${ARG_HEADERS})
    set(launcher sh ${PROJECT_SOURCE_DIR}/cmake/anew ${CMAKE_CXX_COMPILER_LAUNCHER})
    set_target_properties(${name} PROPERTIES CXX_COMPILER_LAUNCHER "${launcher}")
    if(ARG_OPTIMISED)
        target_compile_options(${name} PUBLIC $<$<CONFIG:Sanitize>:-O1>)
    endif()
endfunction()

function(zuriv_use_precompiled target headers)
    target_precompile_headers(${target} REUSE_FROM ${headers})
    target_compile_options(${target} PRIVATE $<TARGET_PROPERTY:${headers},INTERFACE_COMPILE_OPTIONS>)
    get_target_property(type ${target} TYPE)
    if(type STREQUAL EXECUTABLE)
        # Headers that were compiled for a library fit only code that is.
        set_target_properties(${target} PROPERTIES POSITION_INDEPENDENT_CODE OFF)
        target_compile_options(${target} PRIVATE -fPIC)
    endif()
endfunction()

# The server takes single files from these, and a batch would bring the drawing code along.
set(ZURIV_UNBATCHED classes platform/mirel2d/base platform/z4/system)

# Compiles neighbours in a folder together, which saves reading the same headers for each. So a file's own names must
# differ from its neighbours'. The batches are small enough for one to be compiled again in seconds.
function(zuriv_batch target)
    set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
    foreach(source ${ARGN})
        cmake_path(GET source PARENT_PATH folder)
        cmake_path(RELATIVE_PATH folder BASE_DIRECTORY ${PROJECT_SOURCE_DIR})
        if(folder IN_LIST ZURIV_UNBATCHED)
            continue()
        endif()
        string(MAKE_C_IDENTIFIER ${folder} folder)
        list(LENGTH seen_in_${folder} earlier)
        list(APPEND seen_in_${folder} ${source})
        math(EXPR batch "${earlier} / 10")
        set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${folder}_${batch})
    endforeach()
endfunction()

# A static library of all sources below a folder, but for a program's main.cpp.
function(zuriv_module name folder)
    cmake_parse_arguments(PARSE_ARGV 2 ARG "" WITH USES)
    zuriv_sources(sources ${folder})
    list(FILTER sources EXCLUDE REGEX /main.cpp$)
    add_library(${name} STATIC ${sources})
    target_link_libraries(${name} PUBLIC ${ARG_USES})
    zuriv_use_precompiled(${name} ${ARG_WITH})
    if(ZURIV_BATCHES AND NOT folder MATCHES "^tests")
        zuriv_batch(${name} ${sources})
    endif()
endfunction()

# Compiles those sources of a module in which something is found with other headers precompiled. The rest neither waits
# for these headers nor is compiled again when they change.
function(zuriv_compile_apart module found_in headers)
    get_target_property(others ${module} SOURCES)
    foreach(source ${others})
        file(STRINGS ${source} found REGEX ${found_in} LIMIT_COUNT 1)
        if(found)
            list(APPEND apart ${source})
        endif()
    endforeach()
    if(NOT apart)
        return()
    endif()
    list(REMOVE_ITEM others ${apart})
    set_target_properties(${module} PROPERTIES SOURCES "${others}")

    set(name ${module}_with_${headers})
    add_library(${name} OBJECT ${apart})
    target_link_libraries(${name} PRIVATE $<TARGET_PROPERTY:${module},LINK_LIBRARIES>)
    target_include_directories(${name} PRIVATE $<TARGET_PROPERTY:${module},INCLUDE_DIRECTORIES>)
    set_target_properties(${name} PROPERTIES UNITY_BUILD ${ZURIV_BATCHES} UNITY_BUILD_MODE GROUP)
    zuriv_use_precompiled(${name} ${headers})
    target_sources(${module} PRIVATE $<TARGET_OBJECTS:${name}>)
endfunction()

# The generated message classes of a folder's schemas. They are large, so they are compiled once and apart, and
# NAME_headers lets others start on the headers meanwhile.
function(zuriv_schema name folder)
    file(GLOB schemas CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.proto)
    set(generated ${PROJECT_BINARY_DIR}/generated)
    file(MAKE_DIRECTORY ${generated})
    # The compiler looks into /usr/local first, where headers of another release may be.
    file(CREATE_LINK ${Protobuf_INCLUDE_DIR}/google ${generated}/google SYMBOLIC)
    foreach(schema ${schemas})
        cmake_path(GET schema STEM stem)
        add_custom_command(OUTPUT ${generated}/${stem}.pb.cc ${generated}/${stem}.pb.h
            COMMAND protobuf::protoc --cpp_out=${generated} -I${PROJECT_SOURCE_DIR}/${folder} ${schema}
            DEPENDS ${schema} VERBATIM)
        list(APPEND sources ${generated}/${stem}.pb.cc)
    endforeach()
    add_custom_target(${name}_sources DEPENDS ${sources})
    add_library(${name}_headers INTERFACE)
    add_dependencies(${name}_headers ${name}_sources)
    target_include_directories(${name}_headers SYSTEM INTERFACE ${generated})

    add_library(${name} STATIC ${sources})
    target_compile_options(${name} PRIVATE -w -g0 -fno-sanitize=undefined)
    target_link_libraries(${name} PUBLIC ${name}_headers protobuf::libprotobuf)
endfunction()

# One program for each source file of a folder; the folder's name builds them all.
function(zuriv_programs folder prefix)
    cmake_parse_arguments(PARSE_ARGV 2 ARG EXCLUDE_FROM_ALL WITH USES)
    file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.cpp)
    add_custom_target(${folder})
    foreach(source ${sources})
        cmake_path(GET source STEM stem)
        add_executable(${prefix}${stem} ${source})
        target_link_libraries(${prefix}${stem} PRIVATE ${ARG_USES})
        if(ARG_WITH)
            zuriv_use_precompiled(${prefix}${stem} ${ARG_WITH})
        endif()
        set_target_properties(${prefix}${stem} PROPERTIES EXCLUDE_FROM_ALL ${ARG_EXCLUDE_FROM_ALL})
        add_dependencies(${folder} ${prefix}${stem})
    endforeach()
endfunction()
