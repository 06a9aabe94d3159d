# What every library, test and program of the house shares.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)

if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release CACHE STRING "" FORCE)
endif()

# SANITIZE: empty (for players), "address" (all tests) or "thread" (tests that use threads).
set(SANITIZE "" CACHE STRING "Sanitizers to build with: empty, address or thread")
set_property(CACHE SANITIZE PROPERTY STRINGS "" address thread)

find_package(Threads REQUIRED)
find_package(GTest REQUIRED)

add_library(house_options INTERFACE)
target_include_directories(house_options INTERFACE ${CMAKE_SOURCE_DIR})
target_compile_options(house_options INTERFACE -fwrapv -Wall -Wextra -Werror)
target_link_libraries(house_options INTERFACE Threads::Threads)
if(SANITIZE STREQUAL "address")
  set(sanitize_flags -fsanitize=address,undefined,float-cast-overflow -fno-sanitize-recover=all -fno-omit-frame-pointer)
elseif(SANITIZE STREQUAL "thread")
  set(sanitize_flags -fsanitize=thread -fno-omit-frame-pointer)
endif()
target_compile_options(house_options INTERFACE ${sanitize_flags})
target_link_options(house_options INTERFACE ${sanitize_flags})

# house_library(NAME [USES library...]): all sources below the calling folder.
function(house_library name)
  cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
  add_library(${name} STATIC ${sources})
  target_link_libraries(${name} PUBLIC house_options ${ARG_USES})
endfunction()

# house_test(NAME FOLDER [USES library...]): one test program of all sources below FOLDER.
function(house_test name folder)
  cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.cpp)
  if(NOT sources)
    return()
  endif()
  add_executable(${name} ${sources})
  target_link_libraries(${name} PRIVATE ${ARG_USES} house_options GTest::gtest_main GTest::gtest)
  add_test(NAME ${name} COMMAND ${name})
endfunction()
