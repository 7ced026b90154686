find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)

# Libraries name their object files instead of holding copies.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <LINK_FLAGS> <OBJECTS>")
set(CMAKE_C_ARCHIVE_CREATE "${CMAKE_CXX_ARCHIVE_CREATE}")

# Adds each folder below `top` that has a CMakeLists.txt of its own, `top` itself excluded.
function(zol_add_folders top)
    file(GLOB_RECURSE lists RELATIVE ${CMAKE_SOURCE_DIR} CONFIGURE_DEPENDS ${top}/CMakeLists.txt ${top}/*/CMakeLists.txt)
    list(SORT lists)
    list(REMOVE_DUPLICATES lists)
    foreach(list IN LISTS lists)
        get_filename_component(folder ${list} DIRECTORY)
        add_subdirectory(${folder})
    endforeach()
endfunction()

# A system library found by pkg-config, as target pkg::<name>: zol_package(sndfile) gives pkg::sndfile.
function(zol_package name)
    if(NOT TARGET pkg::${name})
        pkg_check_modules(${name} REQUIRED IMPORTED_TARGET GLOBAL ${name})
        add_library(pkg::${name} ALIAS PkgConfig::${name})
    endif()
endfunction()

# Files compiled as one read the headers that they share once: a first build takes half the time. The preset `dev` does so,
# all others compile each file by itself. So names must differ within a folder, also in anonymous namespaces: where they
# don't, -DZOL_TOGETHER=1000 tells.
set(ZOL_TOGETHER 1 CACHE STRING "How many .cpp files of a library's folder are compiled as one")

# Replaces the list `sources` by files below `folder` that include ZOL_TOGETHER of them each.
function(zol_join_sources folder)
    set(joined)
    while(sources)
        list(LENGTH joined number)
        set(file ${CMAKE_CURRENT_BINARY_DIR}/${folder}/Part${number}.cpp)
        list(APPEND joined ${file})
        list(SUBLIST sources 0 ${ZOL_TOGETHER} part)
        list(REMOVE_ITEM sources ${part})
        set(text)
        foreach(source IN LISTS part)
            file(RELATIVE_PATH path ${CMAKE_CURRENT_BINARY_DIR}/${folder} ${source}) # the same in all checkouts
            string(APPEND text "#include \"${path}\"\n")
        endforeach()
        file(CONFIGURE OUTPUT ${file} CONTENT "${text}" @ONLY)
    endwhile()
    set(sources ${joined} PARENT_SCOPE)
endfunction()

# The library of one folder: every .cpp in it (and in FOLDERS below it).
#   zol_library(defs USES core)                       may include and link core
#   zol_library(core PACKAGES zlib icu-uc)            system libraries, by pkg-config name
#   zol_library(battle USES ai FOLDERS sim units ai)  several folders that are one library
#   zol_library(ui USES core WHOLE)                   programs get all of it: screens are named by data alone
#   zol_library(localserver_parts WITHOUT Main.cpp)   all but some files
function(zol_library name)
    cmake_parse_arguments(arg "WHOLE" "" "USES;PACKAGES;LIBRARIES;FOLDERS;WITHOUT" ${ARGN})
    set(all)
    foreach(folder IN ITEMS . LISTS arg_FOLDERS)
        file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
        foreach(file IN LISTS arg_WITHOUT)
            list(FILTER sources EXCLUDE REGEX "/${file}$")
        endforeach()
        if(ZOL_TOGETHER GREATER 1)
            zol_join_sources(${folder})
        endif()
        list(APPEND all ${sources})
    endforeach()
    add_library(${name} STATIC ${all})
    target_precompile_headers(${name} REUSE_FROM standard_headers)
    target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src)
    zol_link(${name} PUBLIC "${arg_USES}" "${arg_PACKAGES}" "${arg_LIBRARIES}")
    if(arg_WHOLE)
        target_link_options(${name} INTERFACE
                            "SHELL:-Wl,--whole-archive \"$<TARGET_FILE:${name}>\" -Wl,--no-whole-archive")
    endif()
endfunction()

# A program made of the .cpp files given as SOURCES, or of all in the folder.
function(zol_program name)
    cmake_parse_arguments(arg "" "HEADERS" "USES;PACKAGES;LIBRARIES;SOURCES" ${ARGN})
    if(NOT arg_SOURCES)
        file(GLOB arg_SOURCES CONFIGURE_DEPENDS *.cpp *.h)
    endif()
    add_executable(${name} ${arg_SOURCES})
    if(NOT arg_HEADERS)
        set(arg_HEADERS standard_headers)
    endif()
    target_precompile_headers(${name} REUSE_FROM ${arg_HEADERS})
    set_target_properties(${name} PROPERTIES ENABLE_EXPORTS ON) # call stacks in error reports show names
    target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR}/src)
    zol_link(${name} PRIVATE "${arg_USES}" "${arg_PACKAGES}" "${arg_LIBRARIES}")
endfunction()

# Tests and benches work in the top folder, so that they name files alike in all checkouts and one compiler cache serves all.
add_library(at_top OBJECT ${CMAKE_SOURCE_DIR}/cmake/AtTop.cpp)
target_compile_definitions(at_top PRIVATE ZOL_SOURCE_DIR="${CMAKE_SOURCE_DIR}")

function(zol_at_top program)
    file(RELATIVE_PATH build ${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR})
    file(RELATIVE_PATH assets ${CMAKE_SOURCE_DIR} ${ZOL_ASSETS})
    target_link_libraries(${program} PRIVATE at_top)
    target_include_directories(${program} PRIVATE ${CMAKE_SOURCE_DIR})
    target_compile_definitions(${program} PRIVATE ZOL_SOURCE_DIR="." ZOL_BUILD_DIR="${build}" ZOL_ASSETS="${assets}"
                                                  ZOL_DATA="${assets}/data" ZOL_CONTENT="${assets}/content")
    set_target_properties(${program} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
endfunction()

# The tests of one folder, as program test_<name>; ./test finds and runs it.
function(zol_tests name)
    find_package(GTest REQUIRED)
    zol_program(test_${name} HEADERS test_headers ${ARGN} LIBRARIES GTest::gmock GTest::gtest_main)
    zol_at_top(test_${name})
    add_test(NAME ${name} COMMAND test_${name})
endfunction()

# The benches of one folder, as program bench_<name>; bench/run runs it. See bench/Bench.h.
function(zol_bench name)
    zol_program(bench_${name} ${ARGN} LIBRARIES bench)
    zol_at_top(bench_${name})
    if(NOT TARGET bench_all)
        add_custom_target(bench_all)
    endif()
    add_dependencies(bench_all bench_${name})
endfunction()

# One fuzz target: <name>.cpp defines LLVMFuzzerTestOneInput. Preset fuzz makes the libFuzzer program fuzz_<name> of it
# (started by fuzz/run), all others make test_fuzz_<name>, which runs it over fuzz/corpus/<name>.
function(zol_fuzz name)
    if(ZOL_FUZZ)
        zol_program(fuzz_${name} ${ARGN} SOURCES ${name}.cpp)
        target_link_options(fuzz_${name} PRIVATE -fsanitize=fuzzer)
        target_include_directories(fuzz_${name} PRIVATE ${CMAKE_SOURCE_DIR})
        target_compile_definitions(fuzz_${name} PRIVATE ZOL_SOURCE_DIR="${CMAKE_SOURCE_DIR}")
        set_target_properties(fuzz_${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
    else()
        zol_tests(fuzz_${name} ${ARGN} SOURCES ${name}.cpp Replay.cpp)
        target_compile_definitions(test_fuzz_${name} PRIVATE ZOL_CORPUS="fuzz/corpus/${name}")
    endif()
endfunction()

function(zol_link name scope uses packages libraries)
    foreach(package IN LISTS packages)
        zol_package(${package})
        target_link_libraries(${name} ${scope} pkg::${package})
    endforeach()
    target_link_libraries(${name} ${scope} ${uses} ${libraries} Threads::Threads)
endfunction()
