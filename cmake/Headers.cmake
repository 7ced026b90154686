# The standard library is half of what a small file costs to compile: it is read once for each preset. Only headers that
# no change of ours touches belong here, and files still include what they use.
set(ZOL_HEADERS <algorithm> <array> <charconv> <chrono> <cmath> <cstdint> <deque> <functional> <map> <memory> <optional>
                <ranges> <set> <span> <string> <string_view> <unordered_map> <unordered_set> <utility> <variant> <vector>)

function(zol_headers name)
    add_library(${name} OBJECT ${CMAKE_SOURCE_DIR}/cmake/headers/Empty.cpp)
    target_precompile_headers(${name} PRIVATE ${ARGN})
    # Two compilations of them differ in a few bytes. The compiler's cache goes by this text instead.
    file(CONFIGURE OUTPUT ${CMAKE_CURRENT_BINARY_DIR}/CMakeFiles/${name}.dir/cmake_pch.hxx.gch.sum
         CONTENT "${ARGN} ${CMAKE_CXX_COMPILER_VERSION} ${GTest_VERSION}")
endfunction()

find_package(GTest REQUIRED)
zol_headers(standard_headers ${ZOL_HEADERS})
zol_headers(test_headers ${ZOL_HEADERS} <gmock/gmock.h>)
target_link_libraries(test_headers PRIVATE GTest::gmock)
