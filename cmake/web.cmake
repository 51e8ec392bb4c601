# The target js-asmjs: a program becomes a web page. emcc compiles and links it, and brings the C library along.
find_program(emcc emcc)
if(NOT emcc)
  return()
endif()
message(STATUS "Target js-asmjs: ${emcc}")

set(bin ${prefix}/bin/js-asmjs)
set(lib ${prefix}/lib/js-asmjs)
file(MAKE_DIRECTORY ${bin} ${lib})
configure_file(${CMAKE_SOURCE_DIR}/cmake/emcc.in ${bin}/emcc @ONLY ${executable})
find_program(emar emar)
link_to(${emar} ${bin}/ar)

# What the driver gives emcc, and the page's files that stand behind these names
set(web_folder ${CMAKE_SOURCE_DIR}/src/web)
configure_file(${web_folder}/page.html ${lib}/zq_shell.html COPYONLY)
configure_file(${web_folder}/program.js ${lib}/zq_rtlib.js COPYONLY)
configure_file(${web_folder}/terminal.js ${lib}/termlib_min.js COPYONLY)

zq_build_library(js-asmjs TWIN web COMPILER ${emcc} ARCHIVER ${emar})
