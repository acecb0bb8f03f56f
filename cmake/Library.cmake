# What the compiler links by itself.
execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-file-name=libstdc++.so
  OUTPUT_VARIABLE STANDARD_LIBRARY OUTPUT_STRIP_TRAILING_WHITESPACE)
file(REAL_PATH ${STANDARD_LIBRARY} STANDARD_LIBRARY)

# A shared library of all sources under a folder. What its objects need and nobody defines yet is
# stood in for by a generated source, whose functions end the program with their name.
function(add_layered_library name folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  file(GLOB_RECURSE headers CONFIGURE_DEPENDS ${folder}/*.h)

  add_library(${name}_objects OBJECT ${sources})
  target_include_directories(${name}_objects PUBLIC ${folder})
  target_sources(${name}_objects PUBLIC FILE_SET HEADERS BASE_DIRS ${folder} FILES ${headers})
  set_target_properties(${name}_objects PROPERTIES VERIFY_INTERFACE_HEADER_SETS ON)

  set(list ${CMAKE_BINARY_DIR}/${name}_objects.txt)
  set(standIns ${CMAKE_BINARY_DIR}/${name}_unwritten.cpp)
  file(GENERATE OUTPUT ${list} CONTENT "$<JOIN:$<TARGET_OBJECTS:${name}_objects>,\n>\n")
  set(linked "$<$<NOT:$<STREQUAL:${name},platform>>:$<TARGET_FILE:platform>>")
  add_custom_command(OUTPUT ${standIns}
    COMMAND ${CMAKE_SOURCE_DIR}/tools/unwritten write ${standIns} ${list} ${STANDARD_LIBRARY} ${linked}
    DEPENDS ${CMAKE_SOURCE_DIR}/tools/unwritten ${list} $<TARGET_OBJECTS:${name}_objects> ${linked}
    COMMENT "Naming what ${name} still lacks" VERBATIM COMMAND_EXPAND_LISTS)
  set_source_files_properties(${standIns} PROPERTIES COMPILE_OPTIONS "-fno-sanitize=all;-w")

  add_library(${name} SHARED $<TARGET_OBJECTS:${name}_objects> ${standIns})
  target_include_directories(${name} PUBLIC ${folder})
endfunction()
