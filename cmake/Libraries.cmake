# What we take from the system, and how one of our folders becomes a library.

find_package(pugixml REQUIRED)

find_path(OCCT_INCLUDE_DIR TopoDS_Shape.hxx PATH_SUFFIXES opencascade REQUIRED)
add_library(geometry_library INTERFACE)
target_include_directories(geometry_library SYSTEM INTERFACE ${OCCT_INCLUDE_DIR})
target_link_libraries(geometry_library INTERFACE
  TKSTEP TKSTEPBase TKXSBase TKHLR TKBool TKBO TKPrim TKShHealing TKTopAlgo TKGeomAlgo TKBRep TKGeomBase TKG3d
  TKG2d TKMath TKernel)

# Most of the time of a small source goes into the standard headers.
set(PLEKT_STANDARD_HEADERS
  <algorithm> <any> <array> <cmath> <cstdint> <filesystem> <functional> <map> <memory> <numbers> <optional>
  <set> <span> <sstream> <string> <unordered_map> <unordered_set> <variant> <vector>)

# A target that only holds precompiled headers, for others to reuse.
function(plekt_precompiled name)
  file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/empty.cpp CONTENT "")
  add_library(${name} OBJECT ${PROJECT_BINARY_DIR}/empty.cpp)
  target_precompile_headers(${name} PRIVATE ${ARGN})
endfunction()
plekt_precompiled(standard_headers ${PLEKT_STANDARD_HEADERS})

# plekt_library(<name> <folder> [PUBLIC libraries...] [PRIVATE libraries...])
# A shared library of all sources below the folder. Shared, because the linker would drop from an archive the
# sources that only register classes.
function(plekt_library name folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  add_library(${name} SHARED ${sources} ${PROJECT_BINARY_DIR}/empty.cpp)
  set_target_properties(${name} PROPERTIES DEFINE_SYMBOL "")
  target_link_libraries(${name} ${ARGN})
  target_precompile_headers(${name} REUSE_FROM standard_headers)
endfunction()

# plekt_texts(<library> <file>)
# Keeps a copy of the library's file of texts beside it.
function(plekt_texts library file)
  get_filename_component(name ${file} NAME)
  set(copy ${CMAKE_LIBRARY_OUTPUT_DIRECTORY}/${name})
  add_custom_command(OUTPUT ${copy} COMMAND ${CMAKE_COMMAND} -E copy ${PROJECT_SOURCE_DIR}/${file} ${copy}
    DEPENDS ${PROJECT_SOURCE_DIR}/${file})
  add_custom_target(${library}_texts DEPENDS ${copy})
  add_dependencies(${library} ${library}_texts)
endfunction()
