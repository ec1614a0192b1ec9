add_custom_target(headers)

# Tests spend far more time in the compiler than running, and what they call is optimised anyway.
set(TEST_COMPILE_OPTIONS -O0)
set(TEST_TIMEOUT 1800)  # seconds; whole races take minutes under a sanitizer
# The longest test programs run as several shards side by side.
set(SHARDED_TESTS tests server gameplay/race/flow gameplay/developer/vehicle_kit)
set(TEST_SHARD_COUNT 4)

# part(engine/physics USES engine/core engine/math LIBS bullet)
#
# Declares one part of the program: a static library made of the sources in its folder, a library NAME_testing made of
# the helpers in its testing/ folder, and a test program NAME_tests made of its *_test.cpp files.
#   USES        the only parts that it may include; tools/check_borders.py reads the same lines
#   TESTS_USE   further parts that its tests may include
#   LIBS        third-party libraries that stay hidden in the part's own sources
#   PRECOMPILE  headers that most of its sources include
#   PRECOMPILED_BY  the part whose precompiled headers serve this one as well; both need the same compile options
#   FEATURES    each subfolder is a feature with its own unity group and test program; see Features.cmake
# With TESSAVIN_HEADER_CHECK, the target `headers` compiles each header alone.
function(part path)
  cmake_parse_arguments(PART "FEATURES" "PRECOMPILED_BY" "USES;TESTS_USE;LIBS;PRECOMPILE" ${ARGN})
  string(REPLACE "/" "_" name ${path})
  string(REPLACE "/" "_" used "${PART_USES}")
  string(REPLACE "/" "_" used_by_tests "${PART_TESTS_USE}")
  list(TRANSFORM PART_PRECOMPILE REPLACE ".+" "<\\0>")  # by include path, so that all checkouts share one cache

  file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${path}/*.cpp)
  set(tests ${sources})
  list(FILTER tests INCLUDE REGEX "_test\\.cpp$")
  list(FILTER sources EXCLUDE REGEX "_test\\.cpp$|/Main\\.cpp$")
  set(helpers ${sources})
  list(FILTER helpers INCLUDE REGEX "^${path}/testing/")
  list(FILTER sources EXCLUDE REGEX "^${path}/testing/")

  add_library(${name} STATIC)
  add_sources(${name} "${sources}" ${PART_FEATURES})
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR})
  target_link_libraries(${name} PUBLIC ${used} PRIVATE ${PART_LIBS})
  set(test_headers engine_testing)  # the target with the precompiled headers of its tests
  if(PART_PRECOMPILED_BY)
    target_precompile_headers(${name} REUSE_FROM ${PART_PRECOMPILED_BY})
    set(test_headers ${PART_PRECOMPILED_BY}_test_headers)
  elseif(PART_PRECOMPILE)
    target_precompile_headers(${name} PRIVATE ${PART_PRECOMPILE})
    set(test_headers ${name}_test_headers)
    add_library(${test_headers} OBJECT engine/testing/Empty.cpp)
    target_link_libraries(${test_headers} PRIVATE ${name} engine_testing)
    target_compile_options(${test_headers} PRIVATE ${TEST_COMPILE_OPTIONS})
    target_precompile_headers(${test_headers} PRIVATE <gmock/gmock.h> ${PART_PRECOMPILE})
  endif()
  add_schemas(${name} ${path})
  if(TESSAVIN_HEADER_CHECK)
    add_header_check(${name} ${path} "${PART_LIBS}")
  endif()

  # Test helpers are never linked into what players get. Those of the used parts come along.
  set(used_helpers ${used} ${used_by_tests})
  list(TRANSFORM used_helpers APPEND _testing)
  if(helpers)
    add_library(${name}_testing STATIC)
    add_sources(${name}_testing "${helpers}" FALSE)
    target_link_libraries(${name}_testing PUBLIC ${name} ${used_helpers} PRIVATE ${PART_LIBS})
  else()
    add_library(${name}_testing INTERFACE)
    target_link_libraries(${name}_testing INTERFACE ${name} ${used_helpers})
  endif()

  if(PART_FEATURES)
    add_features(${name} ${path} "${sources}" "${tests}" ${test_headers})
  elseif(tests)
    add_test_program(${path} "${tests}" ${test_headers} ${name}_testing ${PART_LIBS})
  endif()
endfunction()

# Adds sources to a target. A unity build compiles those of one folder together, in batches unless `whole_folders`. CMake's
# own unity files hold absolute paths, which defeats the compiler cache, and regroup everything when a file is added.
function(add_sources target sources whole_folders)
  set(folders ${sources})
  list(TRANSFORM folders REPLACE "/[^/]+$" "")
  list(REMOVE_DUPLICATES folders)
  foreach(folder ${folders})
    set(batch ${sources})
    list(FILTER batch INCLUDE REGEX "^${folder}/[^/]+$")
    set(batch_size 10)
    if(whole_folders)
      list(LENGTH batch batch_size)
    endif()
    add_batches(${target} Unity/${folder} ${batch_size} "${batch}")
  endforeach()
endfunction()

# Adds sources to a target. A unity build compiles `size` of them together, as files in `folder` of the build folder.
function(add_batches target folder size sources)
  if(NOT TESSAVIN_UNITY_BUILD)
    target_sources(${target} PRIVATE ${sources})
    return()
  endif()
  list(TRANSFORM sources REPLACE ".+" "#include \"\\0\"\n")
  list(LENGTH sources count)
  math(EXPR last "${count} - 1")
  foreach(first RANGE 0 ${last} ${size})
    list(SUBLIST sources ${first} ${size} batch)
    list(JOIN batch "" text)
    file(CONFIGURE OUTPUT ${folder}/${first}.cpp CONTENT "${text}")
    target_sources(${target} PRIVATE ${CMAKE_BINARY_DIR}/${folder}/${first}.cpp)
  endforeach()
endfunction()

# The test program of a folder: engine/ui gives the target engine_ui_tests and the test engine/ui. Its files are built in
# batches, since each spends most of its time on the same templates; so their private names must differ. It shares the
# precompiled headers of the target `precompiled`.
function(add_test_program folder tests precompiled)
  string(REPLACE "/" "_" name ${folder}_tests)
  add_executable(${name})
  add_batches(${name} UnityTests/${folder} 6 "${tests}")
  target_link_libraries(${name} PRIVATE ${ARGN} engine_testing)
  target_compile_options(${name} PRIVATE ${TEST_COMPILE_OPTIONS})
  target_precompile_headers(${name} REUSE_FROM ${precompiled})
  if(NOT folder IN_LIST SHARDED_TESTS)
    add_test(NAME ${folder} COMMAND ${name} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    set_tests_properties(${folder} PROPERTIES TIMEOUT ${TEST_TIMEOUT})
    return()
  endif()
  foreach(shard RANGE 1 ${TEST_SHARD_COUNT})
    math(EXPR index "${shard} - 1")
    add_test(NAME ${folder}/${shard} COMMAND ${name} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    set_tests_properties(${folder}/${shard} PROPERTIES TIMEOUT ${TEST_TIMEOUT} COST 1000  # start first
      ENVIRONMENT "GTEST_TOTAL_SHARDS=${TEST_SHARD_COUNT};GTEST_SHARD_INDEX=${index}")
  endforeach()
endfunction()

# Compiles the protobuf schemas of a part into its library.
function(add_schemas name path)
  file(GLOB_RECURSE schemas CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${path}/*.proto)
  foreach(schema ${schemas})
    string(REGEX REPLACE "\\.proto$" ".pb" output ${GENERATED}/${schema})
    add_custom_command(OUTPUT ${output}.cc ${output}.h
      COMMAND protobuf::protoc --cpp_out=${GENERATED} -I ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/${schema}
      DEPENDS ${CMAKE_SOURCE_DIR}/${schema} VERBATIM)
    set_source_files_properties(${output}.cc PROPERTIES
      COMPILE_OPTIONS -w SKIP_PRECOMPILE_HEADERS ON)
    target_sources(${name} PRIVATE ${output}.cc ${output}.h)
  endforeach()
  if(schemas)
    target_include_directories(${name} SYSTEM PUBLIC ${GENERATED})
    target_link_libraries(${name} PUBLIC protobuf::libprotobuf)
  endif()
endfunction()

# Adds one source file per header of a part to the target `headers`.
function(add_header_check name path libraries)
  file(GLOB_RECURSE headers CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${path}/*.hpp)
  add_library(${name}_headers OBJECT EXCLUDE_FROM_ALL engine/testing/Empty.cpp)
  foreach(header ${headers})
    set(source ${CMAKE_BINARY_DIR}/alone/${header}.cpp)
    if(NOT EXISTS ${source})
      file(WRITE ${source} "#include \"${header}\"\n")
    endif()
    target_sources(${name}_headers PRIVATE ${source})
  endforeach()
  target_link_libraries(${name}_headers PRIVATE ${name} ${libraries})
  set_target_properties(${name}_headers PROPERTIES EXPORT_COMPILE_COMMANDS OFF)
  add_dependencies(headers ${name}_headers)
endfunction()
