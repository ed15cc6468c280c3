# The first python3 on the PATH may be another one, which sees none of Debian's modules.
set(DEBIAN_PYTHON /usr/bin/python3)

# quillon_test(NAME SOURCES a.cpp ... [LIBS lib ...] [LOCK name] [TIMEOUT s] [LABELS l ...])
# One GoogleTest program and one CTest entry. tests/support gives it main(), a session and a home
# folder of its own. LOCK keeps tests that share a fixed port or the like from running together.
# Labels: "threads" also runs under the thread sanitizer (so nothing of Qt in it), "full" runs
# only with ./test --full. A program that has skipped a test is reported as skipped.
add_custom_target(thread_tests)

function(quillon_test name)
    cmake_parse_arguments(arg "" "LOCK;TIMEOUT" "SOURCES;LIBS;LABELS" ${ARGN})
    if(NOT TARGET test_support)
        add_library(test_support STATIC
            ${CMAKE_SOURCE_DIR}/tests/support/main.cpp
            ${CMAKE_SOURCE_DIR}/tests/support/programs.cpp
            ${CMAKE_SOURCE_DIR}/tests/support/wordpress.cpp)
        set_source_files_properties(${CMAKE_SOURCE_DIR}/tests/support/wordpress.cpp PROPERTIES
            COMPILE_DEFINITIONS WORDPRESS_SCRIPT="${CMAKE_SOURCE_DIR}/tests/support/wordpress.py")
        set_source_files_properties(${CMAKE_SOURCE_DIR}/tests/support/programs.cpp PROPERTIES
            COMPILE_DEFINITIONS UNPACKED_PACKAGES="${CMAKE_SOURCE_DIR}/build/packages")
        target_link_libraries(test_support PUBLIC GTest::gtest GTest::gmock Threads::Threads)
    endif()
    add_executable(${name} ${arg_SOURCES})
    target_link_libraries(${name} PRIVATE ${arg_LIBS} test_support)
    target_compile_options(${name} PRIVATE -O1) # more would take longer than the test runs
    add_test(NAME ${name} COMMAND ${name})
    if("threads" IN_LIST arg_LABELS)
        add_dependencies(thread_tests ${name})
    endif()
    if(NOT arg_TIMEOUT)
        set(arg_TIMEOUT 120)
    endif()
    set_tests_properties(${name} PROPERTIES # by their COST the long ones start first
        TIMEOUT ${arg_TIMEOUT} COST ${arg_TIMEOUT} LABELS "${arg_LABELS}" SKIP_RETURN_CODE 77)
    if(arg_LOCK)
        set_tests_properties(${name} PROPERTIES RESOURCE_LOCK ${arg_LOCK})
    endif()
endfunction()

# quillon_bench(NAME SOURCES a.cpp ... [LIBS lib ...])
# A benchmark that prints ratios (bench/ratio.h). ./test --full runs each once with --brief.
function(quillon_bench name)
    cmake_parse_arguments(arg "" "" "SOURCES;LIBS" ${ARGN})
    add_executable(${name} ${arg_SOURCES})
    target_link_libraries(${name} PRIVATE ${arg_LIBS} Threads::Threads)
    add_test(NAME ${name} COMMAND ${name} --brief)
    set_tests_properties(${name} PROPERTIES LABELS "bench" RUN_SERIAL TRUE TIMEOUT 300)
endfunction()

# quillon_glob(VARIABLE GLOB|GLOB_RECURSE FOLDER PATTERN)
# Files that come or go are noticed by the next build. The folder's name is no pattern, whatever
# it holds.
function(quillon_glob variable mode folder pattern)
    cmake_path(ABSOLUTE_PATH folder NORMALIZE)
    string(REGEX REPLACE "([[*?])" "[\\1]" folder "${folder}")
    cmake_path(APPEND folder ${pattern} OUTPUT_VARIABLE pattern)
    file(${mode} found CONFIGURE_DEPENDS "${pattern}")
    set(${variable} ${found} PARENT_SCOPE)
endfunction()

# quillon_add_subfolders()
# Adds every folder here that has a CMakeLists.txt.
function(quillon_add_subfolders)
    quillon_glob(lists GLOB . */CMakeLists.txt)
    foreach(list IN LISTS lists)
        cmake_path(GET list PARENT_PATH folder)
        add_subdirectory(${folder})
    endforeach()
endfunction()
