# Where CMAKE_UNITY_BUILD is on, eight sources of a folder compile as one, which reads their headers once. So no name
# stands in two unnamed namespaces of one folder.
function(join_neighbours target)
  set_target_properties(${target} PROPERTIES UNITY_BUILD_MODE GROUP)
  get_target_property(sources ${target} SOURCES)
  foreach(source ${sources})
    get_filename_component(folder ${source} DIRECTORY)
    file(RELATIVE_PATH folder ${PROJECT_SOURCE_DIR} ${folder})
    string(MAKE_C_IDENTIFIER "${folder}" folder)
    list(APPEND ${folder} ${source})
    list(LENGTH ${folder} count)
    math(EXPR group "(${count} + 7) / 8")
    set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${folder}_${group})
  endforeach()
endfunction()

# add_layer(NAME KIND ROOTS SOURCES [TARGETS...]): a library of sources that include from the roots and use the targets.
# Its objects compile while the targets still do.
function(add_layer name kind roots sources)
  add_library(${name}_objects OBJECT ${sources})
  join_neighbours(${name}_objects)
  target_include_directories(${name}_objects PRIVATE ${roots})
  if(PRECOMPILE)
    target_precompile_headers(${name}_objects REUSE_FROM ${PRECOMPILED})
  endif()

  add_library(${name} ${kind} $<TARGET_OBJECTS:${name}_objects>)
  target_link_libraries(${name} PUBLIC ${ARGN})
endfunction()
