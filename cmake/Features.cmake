# Collects the feature folders of a part (PART/WING/FEATURE), so that a new feature touches no file outside its own folder.
#
# Each folder is one unity group: a new file recompiles only its feature, and the private names of two features can't
# clash. Each folder with tests has a test program (gameplay_race_camera_tests). Each folder with a Register.cpp defines
# a function named after wing and feature (race/camera: RegisterRaceCamera), and the generated RegisterFeatures calls them
# all.
# Self-registering statics wouldn't do: the linker drops them from a static library.
function(add_features name path sources tests test_headers)
  set(root ${CMAKE_SOURCE_DIR}/${path})
  set(features ${sources} ${tests})
  list(FILTER features EXCLUDE REGEX "^${path}/[^/]+$")
  set(misplaced ${features})
  list(FILTER misplaced EXCLUDE REGEX "^${path}/[^/]+/[^/]+/[^/]+$")
  if(misplaced)
    message(FATAL_ERROR "Sources lie in a feature's folder, ${path}/WING/FEATURE; these don't: ${misplaced}")
  endif()
  list(TRANSFORM features REPLACE "^${path}/(.+)/[^/]+$" "\\1")
  list(REMOVE_DUPLICATES features)
  list(SORT features)
  foreach(feature ${features})
    set(own_tests ${tests})
    list(FILTER own_tests INCLUDE REGEX "^${path}/${feature}/")
    if(own_tests)
      add_test_program(${path}/${feature} "${own_tests}" ${test_headers} ${name}_testing)
      string(REPLACE "/" "_" target ${name}/${feature}_tests)
      add_dependencies(${target} packaged)
    endif()

    if(EXISTS ${root}/${feature}/Register.cpp)
      to_pascal_case(${feature} title)
      string(APPEND declarations "void Register${title}(FeatureList& features);\n")
      string(APPEND calls "  Register${title}(features);\n")
    endif()
  endforeach()

  set(list_source ${GENERATED}/${path}/RegisterFeatures.cpp)
  file(CONFIGURE OUTPUT ${list_source} CONTENT [[
namespace ${name} {
class FeatureList;
${declarations}
void RegisterFeatures(FeatureList& features) {
${calls}}
}
]])
  set_source_files_properties(${list_source} PROPERTIES SKIP_PRECOMPILE_HEADERS ON)
  target_sources(${name} PRIVATE ${list_source})
endfunction()

# race/track_objects -> RaceTrackObjects
function(to_pascal_case text result)
  string(REGEX REPLACE "[/_]" ";" words ${text})
  foreach(word ${words})
    string(SUBSTRING ${word} 0 1 initial)
    string(SUBSTRING ${word} 1 -1 rest)
    string(TOUPPER ${initial} initial)
    string(APPEND joined ${initial}${rest})
  endforeach()
  set(${result} ${joined} PARENT_SCOPE)
endfunction()
