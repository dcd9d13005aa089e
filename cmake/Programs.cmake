# The programs: name, main file, and the folders whose code they need.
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
program(raids tools/raids.cpp game sandbox engine)
program(monkey tools/monkey.cpp game sandbox engine)
program(storybook game/main.cpp game engine)
program(sandbox_server sandbox/main.cpp sandbox engine)

program(rooms_fuzz sandbox/rooms/rooms_fuzz.cpp sandbox engine)
target_link_options(rooms_fuzz PRIVATE -fsanitize=fuzzer)

# One test file by itself is built and linked in seconds: -DONE_TEST=game/items/gems/gems_test.cpp, then the target one_test.
set(ONE_TEST "" CACHE STRING "A test file that is built alone, as one_test")
if(ONE_TEST)
  add_executable(one_test EXCLUDE_FROM_ALL ${ONE_TEST} cmake/test_main.cpp)
  standard_headers(one_test <gtest/gtest.h>)
  target_link_libraries(one_test PRIVATE game sandbox engine GTest::gmock GTest::gtest)
endif()
