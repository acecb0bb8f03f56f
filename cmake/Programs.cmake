set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR})
option(TESTS "Build the tests" OFF)

# Builders that tests, examples and benchmarks share. They speak to the platform layers alone, so that whoever works on
# those needs nothing of the unit.
set(roots src platform tests)
file(GLOB supportSources CONFIGURE_DEPENDS tests/support/*.cpp)
add_layer(support STATIC "${roots}" "${supportSources}" VOVERAD019_platform)

# Objects of their own let a program compile while the libraries still do.
function(add_program name)
  add_library(${name}_objects OBJECT EXCLUDE_FROM_ALL ${ARGN})
  join_neighbours(${name}_objects)
  target_include_directories(${name}_objects PRIVATE ${roots})
  if(PRECOMPILE)
    target_precompile_headers(${name}_objects REUSE_FROM ${PRECOMPILED})
  endif()
  add_executable(${name} $<TARGET_OBJECTS:${name}_objects>)
  target_link_libraries(${name} PRIVATE support)
endfunction()

# One small program for each file of example/.
file(GLOB examples CONFIGURE_DEPENDS example/*.cpp)
foreach(source ${examples})
  get_filename_component(name ${source} NAME_WE)
  add_program(example_${name} ${source})
  target_link_libraries(example_${name} PRIVATE VOVERAD019 support)
  list(APPEND exampleTargets example_${name})
endforeach()
add_custom_target(examples DEPENDS ${exampleTargets})

# The benchmark program: a source file for each subject. All use the same names, and stay by themselves.
file(GLOB benchmarks CONFIGURE_DEPENDS bench/*.cpp)
add_program(benchmarks ${benchmarks})
target_link_libraries(benchmarks PRIVATE VOVERAD019)
set_target_properties(benchmarks PROPERTIES EXCLUDE_FROM_ALL ON)
set_target_properties(benchmarks_objects PROPERTIES UNITY_BUILD OFF)

# One test program for each folder of tests/.
if(TESTS)
  enable_testing()
  find_package(GTest REQUIRED)
  # Tests need no optimisation, which takes a third of their compile time.
  add_compile_options(-O0)
  if(PRECOMPILE)
    use_precompiled(precompiled_for_tests)
  endif()
  include(GoogleTest)
  file(GLOB folders CONFIGURE_DEPENDS LIST_DIRECTORIES true tests/*)
  foreach(folder ${folders})
    get_filename_component(name ${folder} NAME)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    if(name STREQUAL support OR NOT sources)
      continue()
    endif()
    add_program(test_${name} ${sources})
    target_link_libraries(test_${name}_objects PRIVATE GTest::gtest)
    target_link_libraries(test_${name} PRIVATE GTest::gtest_main)
    if(NOT EXISTS ${PROJECT_SOURCE_DIR}/platform/${name} OR name STREQUAL host)
      target_link_libraries(test_${name} PRIVATE VOVERAD019)
    endif()
    gtest_discover_tests(test_${name} TEST_PREFIX ${name}. DISCOVERY_MODE PRE_TEST PROPERTIES TIMEOUT 1800)
  endforeach()

  # Drags again, configured by the second algorithm, in parts that run side by side.
  foreach(part RANGE 7)
    set(name modelling.SecondAlgorithm.${part})
    add_test(NAME ${name} COMMAND test_modelling --gtest_brief=1)
    set(variables TEST_ALGORITHM=2 GTEST_TOTAL_SHARDS=8 GTEST_SHARD_INDEX=${part})
    set_tests_properties(${name} PROPERTIES ENVIRONMENT "${variables}" TIMEOUT 1800)
  endforeach()

  foreach(target ${exampleTargets})
    add_test(NAME ${target} COMMAND ${target})
  endforeach()
  add_test(NAME tools.layers COMMAND ${PROJECT_SOURCE_DIR}/tools/check-layers)
endif()
