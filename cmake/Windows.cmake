# Turns the table of windows, app/windows.txt, into C++. The script checks that each window has a source and a
# component, so it also runs when one of these files comes or goes, but not when one changes.
file(GLOB_RECURSE window_files CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/app/*Wnd.cpp ${CMAKE_SOURCE_DIR}/art/ui/*Wnd.txt)
string(JOIN "\n" window_files ${window_files})
file(CONFIGURE OUTPUT ${HOUSE_GENERATED}/windows.txt CONTENT "${window_files}\n")
set(HOUSE_WINDOW_ROWS ${HOUSE_GENERATED}/app/core/UIRows.cpp)
set(HOUSE_WINDOW_FACTORIES ${HOUSE_GENERATED}/app/game/Windows.cpp)
set(window_output ${HOUSE_GENERATED}/app/core/UITag.h ${HOUSE_GENERATED}/app/core/UILayerTag.h ${HOUSE_WINDOW_ROWS}
  ${HOUSE_GENERATED}/app/ui/Windows.h ${HOUSE_WINDOW_FACTORIES})
add_custom_command(OUTPUT ${window_output} VERBATIM
  COMMAND Python3::Interpreter ${CMAKE_SOURCE_DIR}/tools/build/windows.py ${CMAKE_SOURCE_DIR} ${HOUSE_GENERATED}
  DEPENDS ${CMAKE_SOURCE_DIR}/app/windows.txt ${CMAKE_SOURCE_DIR}/tools/build/windows.py ${HOUSE_GENERATED}/windows.txt
  COMMENT "Writing the table of windows")
add_custom_target(windows DEPENDS ${window_output})
add_dependencies(schema windows)
