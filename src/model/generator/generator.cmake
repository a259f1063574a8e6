# Generates the entity classes from the component tables, before any code that needs them is compiled.
set(MODEL ${CMAKE_SOURCE_DIR}/src/model)
set(GENERATED ${CMAKE_BINARY_DIR}/generated/model)

# Built without the game's libraries and the sanitizers, because it runs before anything else is compiled.
add_executable(model_generator ${MODEL}/generator/main.cpp ${MODEL}/generator/table.cpp ${MODEL}/generator/code.cpp
  src/engine/data/text.cpp)
target_include_directories(model_generator PRIVATE src)
target_compile_options(model_generator PRIVATE -include ${CMAKE_SOURCE_DIR}/src/pch.h -fno-sanitize=all)
target_link_options(model_generator PRIVATE -fno-sanitize=all)

# The names of the generated files follow from two lists.
set(made contexts.h contexts.cpp all_contexts.h components.h event_systems.h entity_interfaces.h property_access.h
  game_system_rows.inc entities_1.cpp entities_2.cpp events_1.cpp events_2.cpp
  components/standard.h model.tsv)
file(STRINGS ${MODEL}/components/contexts.list contexts REGEX "^[A-Z]")
foreach(context ${contexts})
  string(REGEX MATCH "^[A-Za-z]+" context ${context})
  string(REGEX REPLACE "([a-z])([A-Z])" "\\1_\\2" context ${context})
  string(TOLOWER ${context} context)
  list(APPEND made ${context}.h events/${context}.h)
endforeach()
file(STRINGS ${MODEL}/components/types.list records REGEX "^(struct|class) ")
foreach(record ${records})
  string(REGEX MATCH "[a-z_]+\\.h" header ${record})
  list(APPEND made components/${header})
endforeach()
list(REMOVE_DUPLICATES made)
list(TRANSFORM made PREPEND ${GENERATED}/)

file(GLOB tables CONFIGURE_DEPENDS ${MODEL}/components/*.table)
set(lists ${MODEL}/components/contexts.list ${MODEL}/components/types.list)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${lists})
add_custom_command(OUTPUT ${made}
  COMMAND model_generator ${MODEL} ${GENERATED}
  DEPENDS model_generator ${tables} ${lists} ${MODEL}/systems.list
  COMMENT "Generating the entity classes" VERBATIM)
add_custom_target(model_code DEPENDS ${made})

set(MODEL_SOURCES ${made})
list(FILTER MODEL_SOURCES INCLUDE REGEX "\\.cpp$")
