# What the compiler links by itself.
execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-file-name=libstdc++.so
  OUTPUT_VARIABLE STANDARD_LIBRARY OUTPUT_STRIP_TRAILING_WHITESPACE)
file(REAL_PATH ${STANDARD_LIBRARY} STANDARD_LIBRARY)

# add_written_library(NAME KIND ROOTS SOURCES [TARGETS...]): a library of sources that include from the roots and use
# the targets. What it needs and nobody defines yet is stood in for by a generated source, whose functions end the
# program with their name.
function(add_written_library name kind roots sources)
  add_library(${name}_objects OBJECT ${sources})
  target_include_directories(${name}_objects PRIVATE ${roots})
  if(PRECOMPILE)
    target_precompile_headers(${name}_objects REUSE_FROM ${PRECOMPILED})
  endif()

  set(list ${CMAKE_BINARY_DIR}/${name}_objects.txt)
  set(standIns ${CMAKE_BINARY_DIR}/${name}_unwritten.cpp)
  list(TRANSFORM ARGN REPLACE "(.+)" "$<TARGET_FILE:\\1>" OUTPUT_VARIABLE linked)
  file(GENERATE OUTPUT ${list} CONTENT "$<JOIN:$<TARGET_OBJECTS:${name}_objects>,\n>\n")
  add_custom_command(OUTPUT ${standIns}
    COMMAND ${CMAKE_SOURCE_DIR}/tools/unwritten write ${standIns} ${list} ${STANDARD_LIBRARY} ${linked}
    DEPENDS ${CMAKE_SOURCE_DIR}/tools/unwritten ${list} $<TARGET_OBJECTS:${name}_objects> ${linked}
    COMMENT "Naming what ${name} still lacks" VERBATIM)
  set_source_files_properties(${standIns} PROPERTIES COMPILE_OPTIONS "-fno-sanitize=all;-w"
    INCLUDE_DIRECTORIES ${CMAKE_SOURCE_DIR}/platform SKIP_PRECOMPILE_HEADERS ON)

  add_library(${name} ${kind} $<TARGET_OBJECTS:${name}_objects> ${standIns})
  target_link_libraries(${name} PUBLIC ${ARGN})
endfunction()

# Every header under a folder must compile alone: the target all_verify_interface_header_sets does that.
function(verify_headers folder roots)
  file(GLOB_RECURSE headers CONFIGURE_DEPENDS ${folder}/*.h)
  add_library(${folder}_headers INTERFACE)
  target_sources(${folder}_headers INTERFACE FILE_SET HEADERS BASE_DIRS ${folder} FILES ${headers})
  target_include_directories(${folder}_headers INTERFACE ${roots})
  target_compile_options(${folder}_headers INTERFACE -O0 -g0 -fno-sanitize=all)
  set_target_properties(${folder}_headers PROPERTIES VERIFY_INTERFACE_HEADER_SETS ON)
endfunction()
