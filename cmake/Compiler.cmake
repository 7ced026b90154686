# How everything is compiled. The simulation's results must match bit for bit between machines and
# compilers: integers wrap, and no floating-point operation is fused, reordered or widened.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

set(ZOL_SANITIZE "" CACHE STRING "Sanitizers to build with, comma separated")
option(ZOL_FUZZ "Build the fuzz targets with libFuzzer" OFF)

# Dev: fast enough to play. Check: quick to compile, readable stacks. (FORCE: project() has made empty entries of the
# build type in use.)
set(CMAKE_C_FLAGS_DEV "-O2 -g1" CACHE STRING "" FORCE)
set(CMAKE_CXX_FLAGS_DEV "-O2 -g1 -D_GLIBCXX_ASSERTIONS" CACHE STRING "" FORCE)
set(CMAKE_C_FLAGS_CHECK "-Og -g1" CACHE STRING "" FORCE)
set(CMAKE_CXX_FLAGS_CHECK "-Og -g1 -D_GLIBCXX_ASSERTIONS" CACHE STRING "" FORCE)
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -DNDEBUG" CACHE STRING "" FORCE)

# A plain char has a sign on some processors and none on phones'. Here it has none anywhere.
add_compile_options(-pthread -fwrapv -funsigned-char -ffp-contract=off -fno-math-errno)
add_compile_options(-Wall -Wextra -Wno-invalid-offsetof -Wno-missing-field-initializers)
# What a new compiler finds keeps nobody from playing: a warning is an error only in ./test, where the project itself is
# checked, and only for compilers that have compiled it without one.
string(REGEX MATCH "^[0-9]+" version "${CMAKE_CXX_COMPILER_VERSION}")
if(CMAKE_BUILD_TYPE STREQUAL "Check" AND "${CMAKE_CXX_COMPILER_ID} ${version}" MATCHES "^GNU (12|14)$")
    add_compile_options(-Werror)
endif()
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
    # These three report code of the standard library when it is inlined.
    add_compile_options(-Wno-maybe-uninitialized $<$<COMPILE_LANGUAGE:CXX>:-Wno-restrict> -Wno-stringop-overflow
                        -Wno-array-bounds -Wno-stringop-overread)
    # From version 13 on it takes each reference that a function with a temporary argument returns for one to that argument.
    add_compile_options($<$<AND:$<COMPILE_LANGUAGE:CXX>,$<VERSION_GREATER_EQUAL:$<CXX_COMPILER_VERSION>,13>>:-Wno-dangling-reference>)
    # The compiler cleans up its memory less often: a tenth faster, for 100 MB more.
    add_compile_options(--param=ggc-min-heapsize=300000)
else()
    # Reports the standard library's own stable_sort.
    add_compile_options(-Wno-deprecated-declarations)
endif()

# Compilations and links take up to a gigabyte each. Many laptops have more cores than gigabytes, and would stand still.
cmake_host_system_information(RESULT free QUERY AVAILABLE_PHYSICAL_MEMORY) # megabytes
math(EXPR at_once "${free} / 1000")
if(at_once EQUAL 0)
    set(at_once 1) # 0 would be no limit
endif()
set_property(GLOBAL PROPERTY JOB_POOLS within_memory=${at_once})
set(CMAKE_JOB_POOL_COMPILE within_memory)
set(CMAKE_JOB_POOL_LINK within_memory)

if(ZOL_SANITIZE)
    add_compile_options(-fsanitize=${ZOL_SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer)
    # Some thirty programs hold most of the game each: what makes them large is left out.
    add_link_options(-fsanitize=${ZOL_SANITIZE} -no-pie -Wl,--compress-debug-sections=zlib)
    if(ZOL_SANITIZE MATCHES "undefined")
        # Signed overflow is defined here (-fwrapv), AddressSanitizer stops at a null pointer by itself. Alignment is
        # checked where bytes are read (zol_check_alignment): both need a record for each use of a pointer.
        add_compile_options(-fno-sanitize=signed-integer-overflow,vptr,null,alignment)
    endif()
endif()

# For a folder that reads bytes of files and messages.
macro(zol_check_alignment)
    if(ZOL_SANITIZE MATCHES "undefined")
        add_compile_options(-fsanitize=alignment)
    endif()
endmacro()

if(ZOL_FUZZ)
    add_compile_options(-fsanitize=fuzzer-no-link)
endif()

find_program(ZOL_CCACHE ccache)
if(ZOL_CCACHE)
    # One cache serves all checkouts: paths below the source folder do not count. What a file includes is read from what
    # the compiler notes, so that an empty cache costs nothing.
    set(base ${CMAKE_SOURCE_DIR})
    if(base MATCHES "[ $]")
        # The compiler notes such a path with escapes, which ccache does not recognise: other checkouts would get it as
        # it is, and watch the headers of this one instead of their own.
        set(base "")
    endif()
    set(launcher ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${base} CCACHE_NOHASHDIR=true CCACHE_DEPEND=true
                 CCACHE_PCH_EXTSUM=true CCACHE_SLOPPINESS=pch_defines,time_macros ${ZOL_CCACHE})
    set(CMAKE_C_COMPILER_LAUNCHER ${launcher})
    set(CMAKE_CXX_COMPILER_LAUNCHER ${launcher})
    # What another checkout has compiled names its files as this one does.
    add_compile_options(-ffile-prefix-map=${CMAKE_SOURCE_DIR}/=)
endif()

find_program(ZOL_MOLD mold)
if(ZOL_MOLD)
    add_link_options(-fuse-ld=mold)
endif()
