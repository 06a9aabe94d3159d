# The data classes that schema/ describes. tools/schema/generate.py turns all descriptions into C++ in one run;
# files that did not change are left alone, so nothing that includes them is compiled again.

file(GLOB_RECURSE HOUSE_SCHEMAS CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}
  ${CMAKE_SOURCE_DIR}/schema/*.schema ${CMAKE_SOURCE_DIR}/tests/*.schema ${CMAKE_SOURCE_DIR}/fuzz/*.schema
  ${CMAKE_SOURCE_DIR}/benchmarks/*.schema)
file(GLOB schema_tools CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/schema/*.py)

foreach(file ${HOUSE_SCHEMAS})
  string(REGEX REPLACE "^schema/" "" path ${file})
  foreach(ending h io.h cpp codec.cpp)
    list(APPEND schema_output ${HOUSE_GENERATED}/${path}.${ending})
  endforeach()
  # The header with the lists of all schemas in the library.
  if(NOT path MATCHES "^(tests|fuzz|benchmarks)/" AND path MATCHES "^([^/]+/[^/]+)/")
    list(APPEND schema_output ${HOUSE_GENERATED}/${CMAKE_MATCH_1}/All.schema.h)
  endif()
endforeach()
list(REMOVE_DUPLICATES schema_output)
# When a step fails, ninja prints its whole command and all of its outputs above the reason. So the step that can fail
# has a single output, and its command names no schema. All other outputs belong to a second step, which does nothing.
set(schema_list ${CMAKE_BINARY_DIR}/schemas.txt)
string(JOIN "\n" schema_lines ${HOUSE_SCHEMAS})
file(CONFIGURE OUTPUT ${schema_list} CONTENT "${schema_lines}\n")
set(schema_written ${HOUSE_GENERATED}/schemas-written)
add_custom_command(OUTPUT ${schema_written} VERBATIM
  COMMAND Python3::Interpreter tools/schema/generate.py ${HOUSE_GENERATED} @${schema_list}
  COMMAND ${CMAKE_COMMAND} -E touch ${schema_written}
  WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
  DEPENDS ${schema_list} ${HOUSE_SCHEMAS} ${schema_tools}
  COMMENT "Writing the data classes")
add_custom_command(OUTPUT ${schema_output} DEPENDS ${schema_written} VERBATIM COMMAND ${CMAKE_COMMAND} -E true
  COMMENT "Looking which data classes are new")
add_custom_target(schema DEPENDS ${schema_output})

# house_schema(TARGET FOLDER): compiles what the schemas of that folder describe into the target.
function(house_schema target folder)
  foreach(file ${HOUSE_SCHEMAS})
    string(REGEX REPLACE "^schema/" "" path ${file})
    if(path MATCHES "^${folder}/")
      target_sources(${target} PRIVATE ${HOUSE_GENERATED}/${path}.cpp ${HOUSE_GENERATED}/${path}.codec.cpp)
    endif()
  endforeach()
endfunction()
