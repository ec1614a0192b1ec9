add_custom_target(headers)

# part(engine/physics USES engine/core engine/math LIBS bullet)
#
# Declares one part of the program: a static library made of all sources in its folder, and a test program made of all
# its *_test.cpp. USES names the only parts that it may include; tools/check_borders.py reads the same lines. LIBS are
# libraries that stay hidden in the part's own sources. The target `headers` compiles each of its headers alone.
function(part path)
  cmake_parse_arguments(PART "" "" "USES;LIBS" ${ARGN})
  string(REPLACE "/" "_" name ${path})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${path}/*.cpp)
  file(GLOB_RECURSE schemas CONFIGURE_DEPENDS ${path}/*.proto)
  set(tests ${sources})
  list(FILTER tests INCLUDE REGEX "_test\\.cpp$")
  list(FILTER sources EXCLUDE REGEX "_test\\.cpp$|/Main\\.cpp$")
  if(sources OR schemas)
    add_library(${name} STATIC ${sources})
  else()
    add_library(${name} STATIC ${CMAKE_SOURCE_DIR}/engine/testing/Empty.cpp)  # a part of tests only
  endif()
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR})
  foreach(schema ${schemas})
    file(RELATIVE_PATH schema ${CMAKE_SOURCE_DIR} ${schema})
    string(REGEX REPLACE "\\.proto$" ".pb" output ${GENERATED}/${schema})
    add_custom_command(OUTPUT ${output}.cc ${output}.h
      COMMAND protobuf::protoc --cpp_out=${GENERATED} -I ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/${schema}
      DEPENDS ${CMAKE_SOURCE_DIR}/${schema})
    set_source_files_properties(${output}.cc PROPERTIES COMPILE_OPTIONS -w SKIP_UNITY_BUILD_INCLUSION ON)
    target_sources(${name} PRIVATE ${output}.cc ${output}.h)
  endforeach()
  if(schemas)
    target_include_directories(${name} SYSTEM PUBLIC ${GENERATED})
    target_link_libraries(${name} PUBLIC protobuf::libprotobuf)
  endif()

  string(REPLACE "/" "_" used "${PART_USES}")
  target_link_libraries(${name} PUBLIC ${used} PRIVATE ${PART_LIBS})

  file(GLOB_RECURSE headers CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${path}/*.hpp)
  add_library(${name}_headers OBJECT EXCLUDE_FROM_ALL engine/testing/Empty.cpp)
  foreach(header ${headers})
    file(CONFIGURE OUTPUT alone/${header}.cpp CONTENT "#include \"${header}\"\n")
    target_sources(${name}_headers PRIVATE ${CMAKE_BINARY_DIR}/alone/${header}.cpp)
  endforeach()
  target_link_libraries(${name}_headers PRIVATE ${name} ${PART_LIBS})
  set_target_properties(${name}_headers PROPERTIES UNITY_BUILD OFF EXPORT_COMPILE_COMMANDS OFF)
  add_dependencies(headers ${name}_headers)

  if(tests)
    add_executable(${name}_tests ${tests})
    target_link_libraries(${name}_tests PRIVATE ${name} engine_testing ${PART_LIBS})
    set_target_properties(${name}_tests PROPERTIES UNITY_BUILD OFF)  # tests like to use the same small names
    add_test(NAME ${path} COMMAND ${name}_tests WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    set_tests_properties(${path} PROPERTIES TIMEOUT 900)  # whole races take minutes under the thread sanitizer
  endif()
endfunction()
