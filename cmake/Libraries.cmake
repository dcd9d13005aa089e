# The libraries that the engine uses. Their Debian packages are listed in tools/install.
find_package(PkgConfig REQUIRED)
find_package(GTest REQUIRED)
pkg_check_modules(DEPENDENCIES REQUIRED IMPORTED_TARGET
  sdl2 SDL2_image harfbuzz freetype2 libthai openal sndfile libcurl pugixml libzip openssl sqlite3 libenet)
add_library(libraries INTERFACE)
target_link_libraries(libraries INTERFACE PkgConfig::DEPENDENCIES)
