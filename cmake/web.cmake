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
find_program(emar emar)  # emcc brings it along
file(REMOVE ${bin}/ar)   # it may be a link, and what stands behind it is not ours
configure_file(${CMAKE_SOURCE_DIR}/cmake/emar.in ${bin}/ar @ONLY ${executable})

# What the driver gives emcc, and the page's files that stand behind these names
set(web_folder ${CMAKE_SOURCE_DIR}/src/web)
foreach(script program input text picture keyboard)
  set(file ${web_folder}/page/${script}.js)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${file})
  file(READ ${file} text)
  string(APPEND page_scripts "${text}")
endforeach()
string(REGEX REPLACE "\n *//[^\n]*" "" page_scripts "${page_scripts}")  # comments are for us, not for each page
configure_file(${web_folder}/page/page.html ${lib}/zq_shell.html @ONLY)
set(scripts ${web_folder}/program/program.js ${web_folder}/program/streams.js ${web_folder}/program/end.js)
add_custom_command(OUTPUT ${lib}/zq_rtlib.js
  COMMAND ${CMAKE_COMMAND} -E cat ${scripts} > ${lib}/zq_rtlib.js
  DEPENDS ${scripts} VERBATIM)
add_custom_target(web_scripts ALL DEPENDS ${lib}/zq_rtlib.js)
add_dependencies(runtime web_scripts)
configure_file(${web_folder}/program/terminal.js ${lib}/termlib_min.js COPYONLY)

# THREADCALL asks for it, and JavaScript does its work.
file(WRITE ${lib}/unneeded/libffi.a "!<arch>\n")

zq_build_library(js-asmjs TWIN web COMPILER ${emcc} ARCHIVER ${emar} ALSO mt pic mtpic)
