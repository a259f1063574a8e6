# Makes builds faster. The programs would be the same without it.

# A compiler cache that several checkouts share, and a fast linker, if they are installed.
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
      CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
endif()
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
  # The compiler runs only for seconds, so it need not collect garbage.
  add_compile_options("SHELL:--param ggc-min-heapsize=1000000" -ftrack-macro-expansion=0 -fpch-preprocess)
endif()

# Two checkouts never make the same precompiled header, so the compiler cache compares the sources of the header
# instead. Call this for each target that has its own precompiled header.
file(READ ${CMAKE_SOURCE_DIR}/src/pch.h PCH)
file(READ ${CMAKE_SOURCE_DIR}/src/pch_tests.h PCH_TESTS)
string(SHA256 PCH_SUM "${PCH}${PCH_TESTS}")
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/pch.h ${CMAKE_SOURCE_DIR}/src/pch_tests.h)
function(describe_precompiled_header target)
  foreach(ending gch pch)
    file(WRITE ${CMAKE_BINARY_DIR}/CMakeFiles/${target}.dir/cmake_pch.hxx.${ending}.sum ${PCH_SUM})
  endforeach()
endfunction()

# The compiler spends half of its time on headers, so a first build compiles four files as one. Once one of them has changed,
# all four are compiled alone, so later builds take no longer than without groups. Presets choose this with CMAKE_UNITY_BUILD.
function(compile_in_groups target)
  set(GROUPED_${target} ${ARGN} CACHE STRING "The files of the first build, so that new files do not change the groups")
  set(rest ${GROUPED_${target}})
  while(rest)
    list(SUBLIST rest 0 4 group)
    list(REMOVE_ITEM rest ${group})
    foreach(file ${group})
      if(${file} IS_NEWER_THAN ${CMAKE_PLATFORM_INFO_DIR}/CMakeCXXCompiler.cmake) # a file that the first build writes
        set(group "")
      endif()
    endforeach()
    if(group)
      list(LENGTH rest number)
      set_source_files_properties(${group} PROPERTIES UNITY_GROUP ${number})
      set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${group}) # CMake runs again when a file changes
    endif()
  endwhile()
  set_target_properties(${target} PROPERTIES UNITY_BUILD_MODE GROUP)
  if(CMAKE_UNITY_BUILD AND CMAKE_CXX_COMPILER_ID STREQUAL GNU)
    target_compile_options(${target} PRIVATE -Wno-subobject-linkage) # g++ takes the files of a group for headers
  endif()
endfunction()
