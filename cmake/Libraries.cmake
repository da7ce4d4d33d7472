# Everything the game stands on, gathered in one target.
find_package(PkgConfig REQUIRED)
find_package(ZLIB REQUIRED)
find_package(PNG REQUIRED)
find_package(JPEG REQUIRED)
find_package(CURL REQUIRED)
find_package(Threads REQUIRED)
pkg_check_modules(PLATFORM REQUIRED IMPORTED_TARGET
    sdl2 alsa epoxy bullet freetype2 harfbuzz fontconfig libcrypto
    libavformat libavcodec libavutil libswscale libswresample)

add_library(vantorel_platform INTERFACE)
target_link_libraries(vantorel_platform INTERFACE
    PkgConfig::PLATFORM ZLIB::ZLIB PNG::PNG JPEG::JPEG CURL::libcurl Threads::Threads)
target_include_directories(vantorel_platform INTERFACE ${CMAKE_SOURCE_DIR})
target_compile_definitions(vantorel_platform INTERFACE GLM_FORCE_CTOR_INIT)
