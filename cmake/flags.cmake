set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
endif()

# Single-precision steps have a fixed order: the compiler may not fuse or reorder them.
add_compile_options(-Wall -Wextra -Wno-missing-field-initializers -ffp-contract=off)
# Nobody replaces the shared library's functions from outside, so they may be inlined.
add_compile_options(-fno-semantic-interposition)
if(CMAKE_BUILD_TYPE STREQUAL Release)
    # Optimised, the compiler takes its own library's texts and variants for faulty.
    add_compile_options(-Wno-restrict -Wno-maybe-uninitialized -Wno-dangling-pointer -Wno-stringop-overflow)
endif()
add_link_options(-Wl,--no-undefined)

find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

option(GAME_UNITS "Compile the sources of each directory as one unit" ON)
if(GAME_UNITS)
    add_compile_options(-Wno-subobject-linkage) # it takes an included source for a header
endif()

option(GAME_SANITIZE "Build with AddressSanitizer and UndefinedBehaviorSanitizer" OFF)
if(GAME_SANITIZE)
    # Without the costly checks that find little here, a full build stays short.
    set(sanitizers -fsanitize=address,undefined -fno-sanitize=null,alignment,vptr,object-size)
    add_compile_options(-O1 -g1 -fno-omit-frame-pointer ${sanitizers} -fno-sanitize-recover=undefined
        -Wno-maybe-uninitialized) # the checks confuse it: it warns of std::regex
    add_link_options(${sanitizers})
    add_compile_options(-Werror)
    set(GAME_TEST_OPTIONS -O0) # optimising a test takes longer than it saves
endif()
