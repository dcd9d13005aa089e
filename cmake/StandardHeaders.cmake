# Each file begins with the precompiled standard headers. In the build for every day, all copies of this tree use the
# same precompiled file, so that they also share the compiler's cache. Other builds have their own.
option(SHARE_PRECOMPILED "Keep the precompiled standard headers outside the build folder" OFF)

function(standard_headers target)
  set(places -fmacro-prefix-map=${CMAKE_SOURCE_DIR}/=)  # failed tests then name files by their path in the tree
  if(NOT SHARE_PRECOMPILED)
    target_precompile_headers(${target} PRIVATE cmake/standard.h ${ARGN})
    target_compile_options(${target} PRIVATE ${places})
    return()
  endif()
  get_directory_property(options COMPILE_OPTIONS)
  separate_arguments(flags UNIX_COMMAND "${CMAKE_CXX_FLAGS} -std=c++20")
  list(APPEND flags ${options} ${DEPENDENCIES_CFLAGS_OTHER} -Xclang -fno-pch-timestamp -fpch-instantiate-templates)
  file(READ cmake/standard.h text)
  foreach(header ${ARGN})
    string(APPEND text "#include ${header}\n")
    list(APPEND flags -DGTEST_HAS_PTHREAD=1)  # as gtest's own package sets it
  endforeach()
  string(SHA1 name "${text}${flags}${CMAKE_CXX_COMPILER_VERSION}")
  set(folder "$ENV{HOME}/.cache/standard_headers/${name}")
  if(NOT EXISTS ${folder}/all.pch)
    file(WRITE ${folder}/all.h "${text}")
    string(RANDOM part)  # another copy may be configured at the same time
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${flags} -x c++-header ${folder}/all.h -o ${folder}/${part}
                    COMMAND_ERROR_IS_FATAL ANY)
    file(RENAME ${folder}/${part} ${folder}/all.pch)
  endif()
  target_compile_options(${target} PRIVATE "SHELL:-Xclang -fno-pch-timestamp -include-pch ${folder}/all.pch"
                         ${places})
endfunction()
