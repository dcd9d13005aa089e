# The programs: name and main file. Each links the houses it needs.
function(program name main)
  if(EXISTS ${CMAKE_SOURCE_DIR}/${main})
    add_executable(${name} ${main})
    set_target_properties(${name} PROPERTIES EXCLUDE_FROM_ALL ON)
    target_link_libraries(${name} PRIVATE ${ARGN})
    standard_headers(${name})
  endif()
endfunction()

program(bench tools/bench.cpp game sandbox engine)
program(shots tools/shots.cpp game sandbox engine)
program(campaign tools/campaign.cpp game sandbox engine)
program(together tools/together.cpp game sandbox engine)
program(storybook game/main.cpp game engine)
program(sandbox_server sandbox/main.cpp sandbox engine)

program(rooms_fuzz sandbox/rooms/rooms_fuzz.cpp sandbox engine)
target_link_options(rooms_fuzz PRIVATE -fsanitize=fuzzer)
