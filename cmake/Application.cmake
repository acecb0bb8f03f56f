# What an application of its own links, from this tree or installed: VOVERAD019::platform. It loads the unit, which lies
# beside it.
include(CMakePackageConfigHelpers)
include(GNUInstallDirs)

# The headers that it may include.
file(GLOB_RECURSE headers CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/platform platform/host/*.h)
list(APPEND headers kernel/bx.h kernel/bx_records.h kernel/bx_tokens.h)

target_compile_features(VOVERAD019_platform INTERFACE cxx_std_20)
target_include_directories(VOVERAD019_platform SYSTEM INTERFACE
  $<BUILD_INTERFACE:${PROJECT_SOURCE_DIR}/platform> $<INSTALL_INTERFACE:${CMAKE_INSTALL_INCLUDEDIR}/VOVERAD019>)

# Within another project, whoever links the platform also has the unit built. All targets there begin with the name of
# the library: the project may have an `application` or a `platform` of its own.
add_library(VOVERAD019_application INTERFACE)
target_link_libraries(VOVERAD019_application INTERFACE VOVERAD019_platform)
add_dependencies(VOVERAD019_application VOVERAD019)
add_library(VOVERAD019::platform ALIAS VOVERAD019_application)

install(TARGETS VOVERAD019_platform EXPORT VOVERAD019 LIBRARY DESTINATION ${CMAKE_INSTALL_LIBDIR})
install(TARGETS VOVERAD019 LIBRARY DESTINATION ${CMAKE_INSTALL_LIBDIR})
foreach(header ${headers})
  get_filename_component(folder ${header} DIRECTORY)
  install(FILES platform/${header} DESTINATION ${CMAKE_INSTALL_INCLUDEDIR}/VOVERAD019/${folder})
endforeach()

# What its developer reads.
install(FILES README.md DESTINATION ${CMAKE_INSTALL_DOCDIR})
install(FILES docs/hosting.md DESTINATION ${CMAKE_INSTALL_DOCDIR}/docs)
install(DIRECTORY example DESTINATION ${CMAKE_INSTALL_DOCDIR})

set(package ${CMAKE_INSTALL_LIBDIR}/cmake/VOVERAD019)
install(EXPORT VOVERAD019 NAMESPACE VOVERAD019:: FILE VOVERAD019Config.cmake DESTINATION ${package})
write_basic_package_version_file(VOVERAD019ConfigVersion.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${CMAKE_CURRENT_BINARY_DIR}/VOVERAD019ConfigVersion.cmake DESTINATION ${package})
