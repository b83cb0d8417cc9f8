# Language, warnings and sanitizers, the same for every target.

option(PLEKT_SANITIZE "Build with the address and undefined-behaviour sanitizers" OFF)

if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release CACHE STRING "" FORCE)
endif()
# Once it has inlined std::optional, g++ 12 sees uninitialised members that are not there.
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -Wno-maybe-uninitialized")
set(CMAKE_CXX_FLAGS_DEBUG "-O0 -g")

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)

# Programs, libraries and text files lie side by side: the host finds the module beside itself.
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)

# -fPIC for programs too, so that one precompiled header serves all targets.
add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers -fPIC -fno-semantic-interposition)
# Libraries register classes from static objects: they are needed even when no symbol of theirs is.
add_link_options(-Wl,--no-as-needed)
include_directories(${PROJECT_SOURCE_DIR})

if(PLEKT_SANITIZE)
  # For a report line numbers are enough.
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer -g1)
  add_link_options(-fsanitize=address,undefined)
endif()
