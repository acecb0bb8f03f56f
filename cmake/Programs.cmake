set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR})

file(GLOB supportSources CONFIGURE_DEPENDS tests/support/*.cpp)
add_library(support STATIC ${supportSources})
target_include_directories(support PUBLIC tests)
target_link_libraries(support PUBLIC VOVERAD019 platform)

# One small program for each file of example/.
file(GLOB examples CONFIGURE_DEPENDS example/*.cpp)
foreach(source ${examples})
  get_filename_component(name ${source} NAME_WE)
  add_executable(example_${name} ${source})
  target_link_libraries(example_${name} PRIVATE support)
  list(APPEND exampleTargets example_${name})
endforeach()
add_custom_target(examples DEPENDS ${exampleTargets})

# The benchmark program: a source file for each subject.
file(GLOB benchmarks CONFIGURE_DEPENDS bench/*.cpp)
add_executable(benchmarks EXCLUDE_FROM_ALL ${benchmarks})
target_link_libraries(benchmarks PRIVATE support)

# One test program for each folder of tests/.
option(TESTS "Build the tests" OFF)
if(TESTS)
  enable_testing()
  find_package(GTest REQUIRED)
  include(GoogleTest)
  file(GLOB folders CONFIGURE_DEPENDS LIST_DIRECTORIES true tests/*)
  foreach(folder ${folders})
    get_filename_component(name ${folder} NAME)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    if(name STREQUAL support OR NOT sources)
      continue()
    endif()
    add_executable(test_${name} ${sources})
    target_link_libraries(test_${name} PRIVATE support GTest::gtest_main)
    gtest_discover_tests(test_${name} TEST_PREFIX ${name}. DISCOVERY_MODE PRE_TEST PROPERTIES TIMEOUT 300)
  endforeach()

  add_test(NAME tools.layers COMMAND ${CMAKE_SOURCE_DIR}/tools/check-layers)
  add_test(NAME tools.unwritten COMMAND ${CMAKE_SOURCE_DIR}/tests/tools/unwritten.sh)
endif()
