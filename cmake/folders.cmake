# One library target a folder, named after the folder; with it the folder's tests and benchmarks.

find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)

# By name: gRPC's pkg-config file takes ten seconds to read, and its CMake target brings the full Protocol Buffers runtime.
set(GAME_GRPC grpc++ grpc gpr absl_synchronization pkg:protobuf-lite)

# game_library(USES folder... FACE header... PUBLIC library... PRIVATE library... PROTOS file... SERVICES file...)
#   USES: the folders of this repository whose headers may be included.
#   FACE: the headers that other folders of this repository include, as "core/start.h" or "core/*.h". No others are open to
#       them, except to tests and benchmarks.
#   PUBLIC, PRIVATE: packaged libraries, by CMake target or pkg-config name (pkg:sdl2).
#   PROTOS: message schemas; `schema/a.proto` gives the header "src/<folder>/schema/a.pb.h".
#   SERVICES: the same for schemas with gRPC services, which also give "src/<folder>/schema/a.grpc.pb.h".
function(game_library)
    cmake_parse_arguments(FOLDER "" "" "USES;FACE;PUBLIC;PRIVATE;PROTOS;SERVICES" ${ARGN})
    get_filename_component(folder ${CMAKE_CURRENT_SOURCE_DIR} NAME)
    # CMake keeps the word "debug" for itself, so that folder's library is called debug_tools.
    string(REGEX REPLACE "^debug$" debug_tools name ${folder})
    list(TRANSFORM FOLDER_USES REPLACE "^debug$" debug_tools)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
    _game_units(sources)
    if(FOLDER_PROTOS)
        _game_messages(sources ${FOLDER_PROTOS})
        list(APPEND FOLDER_PUBLIC pkg:protobuf-lite)
    elseif(FOLDER_SERVICES)
        _game_services(sources ${FOLDER_SERVICES})
        list(APPEND FOLDER_PUBLIC ${GAME_GRPC})
    endif()

    if(sources)
        add_library(${name} STATIC ${sources})
        _game_packages(private ${FOLDER_PRIVATE})
        _game_packages(public ${FOLDER_PUBLIC})
        target_link_libraries(${name} PUBLIC ${FOLDER_USES} ${public} PRIVATE ${private})
        target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR})
        target_include_directories(${name} SYSTEM PUBLIC ${CMAKE_BINARY_DIR}/generated)
        if(FOLDER_PROTOS OR FOLDER_SERVICES)
            add_dependencies(${name} ${name}_messages)
        endif()
        set_property(GLOBAL APPEND PROPERTY GAME_LIBRARIES ${name})
        set_property(GLOBAL APPEND PROPERTY GAME_PACKAGES ${public} ${private})
    else()
        add_library(${name} INTERFACE)
        target_link_libraries(${name} INTERFACE ${FOLDER_USES})
    endif()

    _game_program(test_${folder} tests/${folder} test_support ${name} GTest::gmock GTest::gtest_main)
    _game_program(bench_${folder} bench/${folder} test_support ${name} GTest::gtest benchmark::benchmark_main)
endfunction()

# The whole game in one shared library, as a host loads it.
function(game_shared_library)
    get_property(libraries GLOBAL PROPERTY GAME_LIBRARIES)
    get_property(packages GLOBAL PROPERTY GAME_PACKAGES)
    list(TRANSFORM libraries REPLACE "(.+)" "$<TARGET_OBJECTS:\\1>" OUTPUT_VARIABLE objects)
    add_library(game SHARED ${objects})
    set_target_properties(game PROPERTIES LINKER_LANGUAGE CXX)
    target_link_libraries(game PRIVATE ${packages})
    target_include_directories(game PUBLIC ${PROJECT_SOURCE_DIR})
endfunction()

# The fixtures in tests/support, compiled once. A program takes from this archive only those that it uses.
function(game_test_support)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tests/support/*.cpp)
    file(GLOB from_host CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/app/screen_reader.cpp ${PROJECT_SOURCE_DIR}/app/samples/*.cpp)
    list(APPEND sources ${from_host} ${PROJECT_SOURCE_DIR}/app/host/heap.cpp)
    foreach(name board_steps dead_end_search scripted_player)
        list(APPEND sources ${PROJECT_SOURCE_DIR}/app/script/${name}.cpp)
    endforeach()
    add_library(test_support STATIC EXCLUDE_FROM_ALL ${sources})
    target_include_directories(test_support PUBLIC ${PROJECT_SOURCE_DIR})
    target_include_directories(test_support SYSTEM PUBLIC ${CMAKE_BINARY_DIR}/generated ${JNI_INCLUDE_DIRS})
    set_source_files_properties(${sources} PROPERTIES COMPILE_OPTIONS "${GAME_TEST_OPTIONS}")
    target_compile_definitions(test_support PRIVATE SOURCE_FOLDER="${PROJECT_SOURCE_DIR}" BUILD_FOLDER="${CMAKE_BINARY_DIR}")
    add_dependencies(test_support quendo_messages)
endfunction()

# Replaces the sources of each directory by one file that includes them all, which about halves the time of a build.
# File-local names must therefore differ within a directory.
function(_game_units result)
    if(NOT GAME_UNITS)
        return()
    endif()
    set(units)
    foreach(source ${${result}})
        file(RELATIVE_PATH source ${PROJECT_SOURCE_DIR} ${source})
        get_filename_component(directory ${source} DIRECTORY)
        string(MAKE_C_IDENTIFIER ${directory} unit)
        string(APPEND text_${unit} "#include \"${source}\"\n")
        list(APPEND units ${unit})
    endforeach()
    list(REMOVE_DUPLICATES units)
    set(files)
    foreach(unit ${units})
        file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/units/${unit}.cpp CONTENT "${text_${unit}}" @ONLY)
        list(APPEND files ${CMAKE_BINARY_DIR}/units/${unit}.cpp)
    endforeach()
    set(${result} ${files} PARENT_SCOPE)
endfunction()

function(_game_messages result)
    set(files ${${result}})
    set(generated ${CMAKE_BINARY_DIR}/generated)
    file(RELATIVE_PATH folder ${PROJECT_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
    foreach(proto ${ARGN})
        string(REGEX REPLACE "\\.proto$" ".pb" output ${generated}/${folder}/${proto})
        add_custom_command(
            OUTPUT ${output}.cc ${output}.h
            COMMAND ${CMAKE_COMMAND} -E make_directory ${generated}
            COMMAND protoc --cpp_out=${generated} -I${PROJECT_SOURCE_DIR} ${folder}/${proto}
            WORKING_DIRECTORY ${PROJECT_SOURCE_DIR}
            DEPENDS ${proto}
        )
        list(APPEND files ${output}.cc)
        list(APPEND headers ${output}.h)
    endforeach()
    add_custom_target(${name}_messages DEPENDS ${headers})
    set(${result} ${files} PARENT_SCOPE)
endfunction()

# All messages are compiled as one file and all stubs as another, which takes half the time.
function(_game_services result)
    find_program(GRPC_PLUGIN grpc_cpp_plugin REQUIRED)
    set(generated ${CMAKE_BINARY_DIR}/generated)
    file(RELATIVE_PATH folder ${PROJECT_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
    list(TRANSFORM ARGN PREPEND ${folder}/ OUTPUT_VARIABLE protos)
    set(files ${${result}})
    foreach(kind pb grpc.pb)
        list(TRANSFORM protos REPLACE "(.+)\\.proto$" "${generated}/\\1.${kind}.cc" OUTPUT_VARIABLE sources)
        list(TRANSFORM sources REPLACE "cc$" h OUTPUT_VARIABLE headers)
        list(APPEND outputs ${sources} ${headers})
        list(TRANSFORM protos REPLACE "(.+)\\.proto$" "#include \"\\1.${kind}.cc\"\n" OUTPUT_VARIABLE lines)
        string(JOIN "" text ${lines})
        file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/units/${name}.${kind}.cpp CONTENT "${text}" @ONLY)
        list(APPEND files ${CMAKE_BINARY_DIR}/units/${name}.${kind}.cpp)
    endforeach()
    add_custom_command(
        OUTPUT ${outputs}
        COMMAND ${CMAKE_COMMAND} -E make_directory ${generated}
        COMMAND protoc --cpp_out=${generated} --grpc_out=${generated} --plugin=protoc-gen-grpc=${GRPC_PLUGIN} -I. ${protos}
        WORKING_DIRECTORY ${PROJECT_SOURCE_DIR}
        DEPENDS ${ARGN}
    )
    add_custom_target(${name}_messages DEPENDS ${outputs})
    set(${result} ${files} PARENT_SCOPE)
endfunction()

function(_game_packages result)
    set(targets)
    foreach(package ${ARGN})
        if(package MATCHES "^pkg:(.+)$")
            string(MAKE_C_IDENTIFIER ${CMAKE_MATCH_1} id)
            pkg_check_modules(${id} REQUIRED IMPORTED_TARGET GLOBAL ${CMAKE_MATCH_1})
            list(APPEND targets PkgConfig::${id})
        else()
            list(APPEND targets ${package})
        endif()
    endforeach()
    set(${result} ${targets} PARENT_SCOPE)
endfunction()

function(_game_program target folder)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.cpp)
    if(sources)
        add_executable(${target} ${sources})
        # The standard library comes first, or its templates would pull unrelated fixtures out of test_support.
        target_link_libraries(${target} PRIVATE stdc++ ${ARGN})
        if(target MATCHES "^test_")
            set_source_files_properties(${sources} PROPERTIES COMPILE_OPTIONS "${GAME_TEST_OPTIONS}")
            set_property(GLOBAL APPEND PROPERTY GAME_TESTS ${target})
        else()
            set_target_properties(${target} PROPERTIES EXCLUDE_FROM_ALL ON)
        endif()
        target_compile_definitions(${target} PRIVATE SOURCE_FOLDER="${PROJECT_SOURCE_DIR}" BUILD_FOLDER="${CMAKE_BINARY_DIR}")
        set_target_properties(${target} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/programs)
    endif()
endfunction()
