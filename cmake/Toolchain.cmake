set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_OPTIMIZE_DEPENDENCIES ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <LINK_FLAGS> <OBJECTS>")

# Designated initialisers leave members at their defaults on purpose. When optimising, g++ 12 raises the other three
# inside the standard library's own strings and optionals. Warnings are errors in CI alone: a later compiler has new
# ones, for which a newcomer's build must not fail.
add_compile_options(-Wall -Wextra $<$<BOOL:$ENV{CI}>:-Werror> -Wno-missing-field-initializers -fPIC
                    $<$<CONFIG:Release>:-Wno-restrict> $<$<CONFIG:Release>:-Wno-maybe-uninitialized>
                    $<$<CONFIG:Release>:-Wno-array-bounds>)
add_link_options(-fuse-ld=mold)

find_program(CCACHE ccache)
if(CCACHE)
    # Relative paths let several clones share one cache.
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1
        CCACHE_INODECACHE=1 CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
endif()

find_package(Qt6 6.4 REQUIRED COMPONENTS Core Gui Widgets PrintSupport Network Test)
# Its other definitions hold the path of the clone, which would defeat the shared cache.
set_target_properties(Qt6::Test PROPERTIES INTERFACE_COMPILE_DEFINITIONS QT_TESTLIB_LIB)
find_package(GTest REQUIRED)
find_package(PkgConfig REQUIRED)
pkg_check_modules(LIBRARIES REQUIRED IMPORTED_TARGET libpq libxml-2.0 xmlsec1-openssl openssl libcurl libzip zlib)

# Three precompiled headers serve the whole tree: for rules, for forms and for tests.
function(pdv_precompiled name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "HEADERS;LIBRARIES")
    file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/${name}.cpp CONTENT "")
    add_library(${name} OBJECT ${CMAKE_BINARY_DIR}/${name}.cpp)
    target_link_libraries(${name} PRIVATE PkgConfig::LIBRARIES ${arg_LIBRARIES})
    target_precompile_headers(${name} PRIVATE <algorithm> <chrono> <functional> <map> <memory> <optional> <ranges>
                              <set> <span> <variant> <vector> ${arg_HEADERS})
endfunction()

pdv_precompiled(pch_rules HEADERS <QtCore/QtCore> LIBRARIES Qt6::Gui)
pdv_precompiled(pch_forms HEADERS <QtWidgets/QtWidgets> LIBRARIES Qt6::Widgets Qt6::PrintSupport)
pdv_precompiled(pch_tests HEADERS <QtWidgets/QtWidgets> <QtTest/QTest> <gmock/gmock.h>
                LIBRARIES Qt6::Widgets Qt6::PrintSupport Qt6::Test GTest::gmock)
