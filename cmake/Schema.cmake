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
  # What all schemas of a library list together.
  if(path MATCHES "^([^/]+/[^/]+)/" AND NOT path MATCHES "^(tests|fuzz|benchmarks)/")
    list(APPEND schema_output ${HOUSE_GENERATED}/${CMAKE_MATCH_1}/All.schema.h)
  endif()
endforeach()
list(REMOVE_DUPLICATES schema_output)
add_custom_command(OUTPUT ${schema_output}
  COMMAND Python3::Interpreter ${CMAKE_SOURCE_DIR}/tools/schema/generate.py ${HOUSE_GENERATED} ${HOUSE_SCHEMAS}
  WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
  DEPENDS ${HOUSE_SCHEMAS} ${schema_tools}
  COMMENT "Writing the data classes")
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
