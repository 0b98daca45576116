# One library target a folder, named after the folder; with it the folder's tests and benchmarks.

find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)

# game_library(USES folder... PUBLIC library... PRIVATE library... PROTOS file...)
#   USES: the folders of this repository whose headers may be included.
#   PUBLIC, PRIVATE: packaged libraries, by CMake target or pkg-config name (pkg:sdl2).
#   PROTOS: message schemas; `schema/a.proto` gives the header "src/<folder>/schema/a.pb.h".
function(game_library)
    cmake_parse_arguments(FOLDER "" "" "USES;PUBLIC;PRIVATE;PROTOS" ${ARGN})
    get_filename_component(name ${CMAKE_CURRENT_SOURCE_DIR} NAME)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
    if(FOLDER_PROTOS)
        _game_messages(sources ${FOLDER_PROTOS})
        list(APPEND FOLDER_PUBLIC pkg:protobuf-lite)
    endif()

    if(sources)
        add_library(${name} STATIC ${sources})
        _game_packages(private ${FOLDER_PRIVATE})
        _game_packages(public ${FOLDER_PUBLIC})
        target_link_libraries(${name} PUBLIC ${FOLDER_USES} ${public} PRIVATE ${private})
        target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR})
        target_include_directories(${name} SYSTEM PUBLIC ${CMAKE_BINARY_DIR}/generated)
        set_property(GLOBAL APPEND PROPERTY GAME_LIBRARIES ${name})
        set_property(GLOBAL APPEND PROPERTY GAME_PACKAGES ${public} ${private})
    else()
        add_library(${name} INTERFACE)
        target_link_libraries(${name} INTERFACE ${FOLDER_USES})
    endif()

    _game_program(test_${name} tests/${name} ${name} GTest::gmock GTest::gtest_main)
    _game_program(bench_${name} bench/${name} ${name} GTest::gtest benchmark::benchmark_main)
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
    endforeach()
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
        target_link_libraries(${target} PRIVATE ${ARGN})
        target_compile_definitions(${target} PRIVATE SOURCE_FOLDER="${PROJECT_SOURCE_DIR}" BUILD_FOLDER="${CMAKE_BINARY_DIR}")
        set_target_properties(${target} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/programs)
    endif()
endfunction()
