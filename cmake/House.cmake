# What every library, program, test and benchmark of the house shares.
#
#   house_library(framework_core USES platform_engine)   in framework/core/CMakeLists.txt
#   house_program(play USES app_core)                    in app/play/CMakeLists.txt
#
# Each takes all sources below its folder, so a new file needs no line in any CMakeLists.txt. Tests and
# benchmarks are found by tests/CMakeLists.txt and benchmarks/CMakeLists.txt. Commands say VERBATIM, so that the folder of
# the project can have any name.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)

# SANITIZE: empty (for players and benchmarks), "address" (all tests) or "thread" (tests that use threads).
set(SANITIZE "" CACHE STRING "Sanitizers to build with: empty, address or thread")
set_property(CACHE SANITIZE PROPERTY STRINGS "" address thread)
if(NOT SANITIZE AND NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release CACHE STRING "" FORCE)
endif()
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -DNDEBUG")

find_package(Threads REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
find_package(Python3 REQUIRED COMPONENTS Interpreter)

# Sources made by the build mirror the tree below this folder, and are included by the same kind of path.
set(HOUSE_GENERATED ${CMAKE_BINARY_DIR}/generated)
file(MAKE_DIRECTORY ${HOUSE_GENERATED})
include(cmake/Schema.cmake)
include(cmake/Windows.cmake)

add_library(house_options INTERFACE)
target_include_directories(house_options INTERFACE ${CMAKE_SOURCE_DIR} ${HOUSE_GENERATED})
# No product and sum are fused into one rounding: the same input gives the same floats in every build.
set(HOUSE_ARITHMETIC -fwrapv -ffp-contract=off)
target_compile_options(house_options INTERFACE ${HOUSE_ARITHMETIC} -Wall -Wextra -Werror)
target_link_libraries(house_options INTERFACE Threads::Threads)
if(SANITIZE STREQUAL "address")
  set(sanitizers -fsanitize=address,undefined,float-cast-overflow -fno-sanitize-recover=all)
elseif(SANITIZE STREQUAL "thread")
  set(sanitizers -fsanitize=thread)
endif()
if(SANITIZE)
  # Without optimization, sanitizers compile twice as fast; -g1 is enough for the lines in their reports. Only the BUSY
  # libraries, in which tests spend most of their time, are optimized: they read all that a client loads, and compute
  # whole battles.
  target_compile_options(house_options INTERFACE
    ${sanitizers} $<IF:$<BOOL:$<TARGET_PROPERTY:BUSY>>,-O1,-O0> -g1 -fno-omit-frame-pointer -fPIC)
  target_compile_definitions(house_options INTERFACE _GLIBCXX_ASSERTIONS)
  target_link_options(house_options INTERFACE ${sanitizers})
else()
  # The table of functions in other libraries is complete at the start, and read-only from then on.
  target_link_options(house_options INTERFACE -Wl,-z,now)
endif()

# The same source gives the same object in every clone, so that ccache serves them all.
file(RELATIVE_PATH upwards ${CMAKE_BINARY_DIR} ${CMAKE_SOURCE_DIR}/)
target_compile_options(house_options INTERFACE
  -ffile-prefix-map=${CMAKE_SOURCE_DIR}/= -ffile-prefix-map=${upwards}= -ffile-compilation-dir=.)
# With CCACHE_DEPEND, ccache takes the compiler's list of headers instead of preprocessing each source by itself.
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_DEPEND=1 CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
    CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_PCH_EXTSUM=1 ${CCACHE})
endif()

# What players start is one file. With sanitizers, a hundred programs share their libraries: each would take most of a
# gigabyte by itself.
set(HOUSE_LIBRARIES STATIC)
if(SANITIZE)
  set(HOUSE_LIBRARIES SHARED)
endif()
# Static libraries name their objects instead of holding them a second time.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <LINK_FLAGS> <OBJECTS>")

# Programs keep the names of their functions, for the call stacks in logs.
set(CMAKE_ENABLE_EXPORTS ON)

# A link uses all cores by itself, and takes the more memory the larger the program.
set_property(GLOBAL PROPERTY JOB_POOLS link=4)
set(CMAKE_JOB_POOL_LINK link)
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

# Headers are parsed once for many sources: the standard ones for all, and those of the house that nearly every file of
# a library includes anyway for that library and its tests, so that a change to one compiles no more than without this.
# The object names the file that was compiled by its full path, and ccache serves it to other clones, so this is a file
# that every machine has: an almost empty header of the system.
set(any_header /usr/include/stdc-predef.h)
set(standard_headers
  algorithm array atomic chrono compare concepts condition_variable coroutine cstddef cstdint cstring exception
  functional initializer_list limits list map memory mutex optional set shared_mutex span stdexcept string
  string_view thread tuple type_traits typeindex unordered_map utility variant vector)

# house_headers(NAME [INCLUDES header...] [USES library...]): the standard headers and INCLUDES, for sources that are
# compiled with the same options.
function(house_headers name)
  cmake_parse_arguments(ARG "" "" "INCLUDES;USES" ${ARGN})
  set_source_files_properties(${any_header} PROPERTIES LANGUAGE CXX)
  add_library(${name}_object OBJECT ${any_header})
  target_link_libraries(${name}_object PRIVATE house_options)
  # Not linked, since nothing has to wait until these are built.
  foreach(used ${ARG_USES})
    target_include_directories(${name}_object PRIVATE $<TARGET_PROPERTY:${used},INTERFACE_INCLUDE_DIRECTORIES>)
    target_compile_definitions(${name}_object PRIVATE $<TARGET_PROPERTY:${used},INTERFACE_COMPILE_DEFINITIONS>)
  endforeach()
  set(includes ${standard_headers} ${ARG_INCLUDES})
  list(TRANSFORM includes PREPEND "SHELL:-include ")
  target_compile_options(${name}_object PRIVATE ${includes}
    -xc++-header -fpch-instantiate-templates "SHELL:-Xclang -fno-pch-timestamp")
  set(object $<TARGET_OBJECTS:${name}_object>)
  set(result ${CMAKE_BINARY_DIR}/${name}.pch)
  set(digest "")
  if(ARG_USES)
    add_dependencies(${name}_object schema)
    set_target_properties(${name}_object PROPERTIES
      CXX_COMPILER_LAUNCHER "${Python3_EXECUTABLE};${CMAKE_SOURCE_DIR}/tools/build/precompile.py;${CMAKE_SOURCE_DIR}")
    set(digest COMMAND ${CMAKE_COMMAND} -E copy ${object}.sum ${result}.sum)
  endif()
  # Targets wait for files like this one before they compile, but not for another target's objects.
  add_custom_command(OUTPUT ${result} DEPENDS ${name}_object ${object} VERBATIM
    COMMAND ${CMAKE_COMMAND} -E copy ${object} ${result} ${digest})
  add_custom_target(${name} DEPENDS ${result})
endfunction()
house_headers(house_headers)
house_headers(house_busy_headers)
set_target_properties(house_busy_headers_object PROPERTIES BUSY ON)
house_headers(house_test_headers INCLUDES gtest/gtest.h)
target_link_libraries(house_test_headers_object PRIVATE GTest::gtest)

function(house_precompiled target headers)
  add_dependencies(${target} ${headers})
  target_compile_options(${target} PRIVATE -include-pch ${CMAKE_BINARY_DIR}/${headers}.pch)
endfunction()

# house_common(TARGET [COMMON header...] [USES library...]): precompiles what nearly all sources of the target include.
function(house_common target)
  cmake_parse_arguments(ARG "" "" "COMMON;USES" ${ARGN})
  get_target_property(is_busy ${target} BUSY)
  if(ARG_COMMON)
    house_headers(${target}_headers INCLUDES ${ARG_COMMON} USES ${ARG_USES})
    set_target_properties(${target}_headers_object PROPERTIES BUSY ${is_busy})
    house_precompiled(${target} ${target}_headers)
  elseif(is_busy AND SANITIZE)
    house_precompiled(${target} house_busy_headers)
  else()
    house_precompiled(${target} house_headers)
  endif()
endfunction()

# A misspelt or later library must not pass as "-lname": the list in CMakeLists.txt goes from the ground up.
function(house_uses target visibility)
  foreach(used ${ARGN})
    if(NOT TARGET ${used})
      message(FATAL_ERROR "${target} uses ${used}, which is no library or stands above it")
    endif()
  endforeach()
  target_link_libraries(${target} ${visibility} house_options ${ARGN})
  # Its sources may include what the schemas describe.
  add_dependencies(${target} schema)
endfunction()

# Writes down who may include whom, for tools/build/floors.py.
function(house_floor target)
  file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  string(JOIN " " line ${folder} ${target} ${ARGN})
  set_property(GLOBAL APPEND_STRING PROPERTY HOUSE_FLOORS "${line}\n")
endfunction()

# Builds without sanitizers compile up to so many sources of a library as one, since most of the time goes into the
# headers that they share. Whoever works with such a build for a while sets it to 1: then each change compiles one file.
set(HOUSE_BATCH 12 CACHE STRING "How many sources are compiled as one")

# house_together(TARGET NAME source...): compiles these sources as one, when there are several. Their paths are from the
# root or from the sources that the build makes, so ccache serves the result to all clones.
function(house_together target name)
  if(ARGC LESS 4)
    return()
  endif()
  list(TRANSFORM ARGN REPLACE "(.+)" "#include \"\\1\"" OUTPUT_VARIABLE includes)
  string(JOIN "\n" includes ${includes})
  set(batch ${CMAKE_BINARY_DIR}/together/${target}_${name}.cpp)
  file(CONFIGURE OUTPUT ${batch} CONTENT "@includes@\n" @ONLY)
  foreach(source ${ARGN})
    set_source_files_properties(${CMAKE_SOURCE_DIR}/${source} ${HOUSE_GENERATED}/${source}
      TARGET_DIRECTORY ${target} PROPERTIES HEADER_FILE_ONLY ON)
  endforeach()
  target_sources(${target} PRIVATE ${batch})
endfunction()

# house_batches(TARGET SIZE): lets the target compile up to SIZE of its sources as one. Called once it has all of them.
function(house_batches target size)
  if(SANITIZE)
    return()
  endif()
  get_target_property(sources ${target} SOURCES)
  set(made "")
  set(line "${target} ${size}")
  foreach(source ${sources})
    cmake_path(IS_PREFIX HOUSE_GENERATED ${source} is_made)
    cmake_path(IS_PREFIX CMAKE_BINARY_DIR ${source} is_empty)
    if(is_made)
      cmake_path(RELATIVE_PATH source BASE_DIRECTORY ${HOUSE_GENERATED})
      list(APPEND made ${source})
    elseif(NOT is_empty)
      cmake_path(RELATIVE_PATH source BASE_DIRECTORY ${CMAKE_SOURCE_DIR})
      string(APPEND line " ${source}")
    endif()
  endforeach()
  set_property(GLOBAL APPEND_STRING PROPERTY HOUSE_BATCHES "${line}\n")
  # What the schemas describe has no helpers whose names could clash.
  list(LENGTH made left)
  while(left GREATER 0)
    list(SUBLIST made 0 ${HOUSE_BATCH} batch)
    house_together(${target} made${left} ${batch})
    list(REMOVE_ITEM made ${batch})
    list(LENGTH made left)
  endwhile()
endfunction()

# house_put_together(): decides which sources go into one batch. Called last. A new helper may have the name of another
# file's. So ninja decides again after each change, before anything else, and starts CMake when batches.cmake is another.
function(house_put_together)
  get_property(lines GLOBAL PROPERTY HOUSE_BATCHES)
  if(lines)
    file(WRITE ${CMAKE_BINARY_DIR}/libraries.txt "${lines}")
    set(batches ${CMAKE_BINARY_DIR}/batches.cmake)
    set(put_together ${Python3_EXECUTABLE} tools/build/together.py ${CMAKE_BINARY_DIR}/libraries.txt ${batches})
    execute_process(COMMAND ${put_together} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMAND_ERROR_IS_FATAL ANY)
    include(${batches})
    add_custom_command(OUTPUT ${batches} COMMAND ${put_together} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} VERBATIM
      DEPENDS ${CMAKE_SOURCE_DIR}/tools/build/together.py DEPFILE ${batches}.d
      COMMENT "Looking which sources fit together")
    add_custom_target(batches DEPENDS ${batches})
  endif()
endfunction()

# house_library(NAME [BUSY] [BATCH size] [FLOORS folder...] [COMMON header...] [USES library...]
#   [TESTED_WITH library...] [TESTS_COMMON header...]): all sources below the calling folder but Main.cpp, which is left
# to a program that is declared behind the library.
# What it uses is visible to those who use it; what it is tested with, to its tests and benchmarks only. COMMON and
# TESTS_COMMON are what nearly all of its sources and its tests include, and are precompiled.
# FLOORS names folders of the library from the ground up: each may include those before it, and none behind it.
function(house_library name)
  cmake_parse_arguments(ARG "BUSY" "BATCH" "FLOORS;COMMON;USES;TESTED_WITH;TESTS_COMMON" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
  list(FILTER sources EXCLUDE REGEX "/Main\\.cpp$")
  if(NOT sources)
    file(CONFIGURE OUTPUT ${CMAKE_CURRENT_BINARY_DIR}/Empty.cpp CONTENT "")
    set(sources ${CMAKE_CURRENT_BINARY_DIR}/Empty.cpp)
  endif()
  add_library(${name} ${HOUSE_LIBRARIES} ${sources})
  set_target_properties(${name} PROPERTIES BUSY ${ARG_BUSY})
  house_common(${name} COMMON ${ARG_COMMON} USES ${ARG_USES})
  house_uses(${name} PUBLIC ${ARG_USES})
  file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  foreach(floor ${ARG_FLOORS})
    string(JOIN " " line ${folder}/${floor} ${name}_${floor} ${ARG_USES})
    set_property(GLOBAL APPEND_STRING PROPERTY HOUSE_FLOORS "${line}\n")
    list(APPEND ARG_USES ${name}_${floor})
  endforeach()
  house_floor(${name} ${ARG_USES})
  set_property(GLOBAL PROPERTY HOUSE_TESTS_COMMON_${name} ${ARG_TESTS_COMMON})
  if(ARG_TESTED_WITH)
    set_property(GLOBAL PROPERTY HOUSE_TESTED_WITH_${name} ${ARG_TESTED_WITH})
    foreach(mirror tests benchmarks)
      string(JOIN " " line ${mirror}/${folder} ${name}_${mirror} ${name} ${ARG_TESTED_WITH})
      set_property(GLOBAL APPEND_STRING PROPERTY HOUSE_FLOORS "${line}\n")
    endforeach()
  endif()
  house_schema(${name} ${folder})
  if(NOT ARG_BATCH OR ARG_BATCH GREATER HOUSE_BATCH)
    set(ARG_BATCH ${HOUSE_BATCH})
  endif()
  house_batches(${name} ${ARG_BATCH})
endfunction()

# house_program(NAME [COMMON header...] [USES library...] [CHECK argument...]): a program of all sources below the
# calling folder, or of Main.cpp alone where the others are a library, which tests can use. With CHECK, ./check runs it
# too, with these arguments; it has to end with exit code 0.
function(house_program name)
  cmake_parse_arguments(ARG "" "" "COMMON;USES;CHECK" ${ARGN})
  file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  string(REPLACE / _ library ${folder})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
  if(TARGET ${library})
    set(sources ${CMAKE_CURRENT_SOURCE_DIR}/Main.cpp)
  endif()
  add_executable(${name} ${sources})
  # In the build folder itself.
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR})
  house_common(${name} COMMON ${ARG_COMMON} USES ${ARG_USES})
  house_uses(${name} PRIVATE ${ARG_USES})
  house_floor(${name} ${ARG_USES})
  house_schema(${name} ${folder})
  house_batches(${name} ${HOUSE_BATCH})
  if(CHECK IN_LIST ARGN AND SANITIZE STREQUAL "address")
    string(JOIN " " line $<TARGET_FILE:${name}> ${folder} ${ARG_CHECK})
    set_property(GLOBAL APPEND_STRING PROPERTY HOUSE_CHECKED_PROGRAMS "${line}\n")
  endif()
endfunction()

# house_tool(NAME [COMMON header...] [USES library...] [CHECK argument...]): a program for people in tools/NAME, which
# tools/run starts in the players' build. It answers to --help there. Builds with sanitizers only contain it with CHECK.
function(house_tool name)
  house_program(${name} ${ARGN})
  file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  if(NOT SANITIZE)
    set_property(GLOBAL APPEND_STRING PROPERTY HOUSE_CHECKED_PROGRAMS "$<TARGET_FILE:${name}> ${folder} --help\n")
  elseif(NOT CHECK IN_LIST ARGN)
    set_target_properties(${name} PROPERTIES EXCLUDE_FROM_ALL ON)
  endif()
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_CURRENT_BINARY_DIR})
endfunction()

# house_test(NAME HEADERS headers SOURCES file... [USES library...]): one GoogleTest program.
function(house_test name)
  cmake_parse_arguments(ARG "" "HEADERS" "SOURCES;USES" ${ARGN})
  add_executable(${name} ${ARG_SOURCES})
  house_precompiled(${name} ${ARG_HEADERS})
  house_uses(${name} PRIVATE ${ARG_USES} GTest::gtest_main GTest::gtest)
endfunction()

# house_bench(NAME SOURCES file... [USES library...]): one Google Benchmark program.
function(house_bench name)
  cmake_parse_arguments(ARG "" "" "SOURCES;USES" ${ARGN})
  add_executable(${name} ${ARG_SOURCES})
  house_precompiled(${name} house_headers)
  house_uses(${name} PRIVATE ${ARG_USES} benchmark::benchmark_main benchmark::benchmark)
endfunction()

# house_fuzz(NAME SOURCES file... [USES library...]): one libFuzzer program.
function(house_fuzz name)
  cmake_parse_arguments(ARG "" "" "SOURCES;USES" ${ARGN})
  add_executable(${name} ${ARG_SOURCES})
  house_precompiled(${name} house_headers)
  house_uses(${name} PRIVATE ${ARG_USES})
  target_link_options(${name} PRIVATE -fsanitize=fuzzer)
endfunction()

# house_four_builds(NAME PROGRAMS SOURCES file... [USES library...]): a program built by both compilers, without and with
# optimisation, for comparisons of what it computes. Sets PROGRAMS to the four. The libraries are those of this build, so
# SOURCES names all that the comparison is about, also what is in them.
function(house_four_builds name programs)
  cmake_parse_arguments(ARG "" "" "SOURCES;USES" ${ARGN})
  foreach(compiler g++-12 clang++-16)
    foreach(level O0 O3)
      set(way ${CMAKE_CURRENT_BINARY_DIR}/${compiler}-${level})
      set(objects "")
      foreach(source ${ARG_SOURCES})
        cmake_path(ABSOLUTE_PATH source BASE_DIRECTORY ${CMAKE_SOURCE_DIR})
        cmake_path(RELATIVE_PATH source BASE_DIRECTORY ${CMAKE_SOURCE_DIR} OUTPUT_VARIABLE place)
        string(REGEX REPLACE "^.*generated/|/" "_" object ${place})
        set(object ${way}/${object}.o)
        file(MAKE_DIRECTORY ${way})
        add_custom_command(OUTPUT ${object} DEPENDS ${source} DEPFILE ${object}.d VERBATIM
          COMMAND ${CMAKE_CXX_COMPILER_LAUNCHER} ${compiler} -std=c++20 -${level} ${HOUSE_ARITHMETIC}
            -I${CMAKE_SOURCE_DIR} -I${HOUSE_GENERATED} -MD -MF ${object}.d -c ${source} -o ${object}
          COMMENT "Compiling ${place} with ${compiler} -${level}")
        list(APPEND objects ${object})
      endforeach()
      set(program ${name}_${compiler}-${level})
      add_executable(${program} ${objects})
      set_target_properties(${program} PROPERTIES
        LINKER_LANGUAGE CXX RUNTIME_OUTPUT_DIRECTORY ${way} OUTPUT_NAME ${name})
      house_uses(${program} PRIVATE ${ARG_USES})
      # Where the libraries define the same, SOURCES come first.
      target_link_options(${program} PRIVATE -Wl,--allow-multiple-definition)
      list(APPEND result ${way}/${name})
    endforeach()
  endforeach()
  set(${programs} ${result} PARENT_SCOPE)
endfunction()

# house_list_checks(): writes tests.txt, which tells tools/build/tests.py what to run: each program with the folder of its
# sources and its arguments. Called last.
function(house_list_checks)
  get_property(programs GLOBAL PROPERTY HOUSE_CHECKED_PROGRAMS)
  file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/tests.txt CONTENT "${programs}")
endfunction()

# house_check_floors(): the build fails on an include that breaks the order of the floors. Called last.
function(house_check_floors)
  get_property(floors GLOBAL PROPERTY HOUSE_FLOORS)
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/floors.txt CONTENT "${floors}")
  add_custom_target(floors ALL VERBATIM
    COMMAND Python3::Interpreter ${CMAKE_SOURCE_DIR}/tools/build/floors.py
      ${CMAKE_SOURCE_DIR} ${HOUSE_GENERATED} ${CMAKE_BINARY_DIR}/floors.txt
    COMMENT "Checking the order of the floors")
  add_dependencies(floors schema)
endfunction()

# house_check_requests(): lists what the modules of the client ask, and who answers, in requests.txt. A request that
# nobody answers fails the build.
function(house_check_requests)
  add_custom_target(requests ALL VERBATIM
    COMMAND Python3::Interpreter ${CMAKE_SOURCE_DIR}/tools/build/requests.py
      ${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR}/requests.txt
    WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
    COMMENT "Looking for requests that nobody answers")
endfunction()
