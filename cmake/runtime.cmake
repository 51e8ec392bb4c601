# Fills bin/<target> and lib/<target> of the compiler's folder, for every target whose tools are
# installed: links to the tools, start-up objects, the linker script and our own runtime library.
#
# The folder outlives another version of gcc, and can be taken to another machine. So gcc's files and the C library's
# are copies, and only tools are links, by names without a version.
#
# The library is built position-independent and thread-safe, and stands there under all the names by
# which the driver asks for its variants.
#
# The folder of zqc.exe has no tools, and what Windows programs need of mingw-w64's libraries.

set(runtime_folder ${CMAKE_SOURCE_DIR}/src/runtime)
file(GLOB_RECURSE runtime_sources CONFIGURE_DEPENDS
  ${runtime_folder}/*.c ${runtime_folder}/*.S)

set(runtime_flags -O2 -fno-math-errno -Wall -Wextra -fvisibility=hidden -fno-exceptions -I ${runtime_folder})
set(runtime_c_flags -std=gnu17)

set(linux_flags -fPIC -pthread)
if(NOT WIN32)
  # Cross compilers do not look into /usr/include, and must not see what else is there.
  find_path(x11_headers X11/extensions/Xrandr.h)
  if(NOT x11_headers)
    message(FATAL_ERROR "The headers of libXrandr, libXext and libX11 are missing (Debian: libxrandr-dev)")
  endif()
  file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/headers)
  file(CREATE_LINK ${x11_headers}/X11 ${CMAKE_BINARY_DIR}/headers/X11 SYMBOLIC)
  list(APPEND linux_flags -I ${CMAKE_BINARY_DIR}/headers)
endif()
set(windows_flags -D__USE_MINGW_ANSI_STDIO=1)

set(linux_startup crt1.o gcrt1.o crti.o crtn.o crtbegin.o crtbeginS.o crtend.o crtendS.o
  libgcc.a libgcc_eh.a)
set(windows_startup crt2.o dllcrt2.o gcrt2.o crtbegin.o crtend.o libgcc.a libgcc_eh.a)
if(WIN32)
  # The system's, as the driver names them: only a linker at its own place would find them.
  foreach(name mingw32 mingwex moldname msvcrt gmon kernel32 user32 gdi32 winmm)
    list(APPEND windows_startup lib${name}.a)
  endforeach()
endif()

# Libraries that the driver names and our runtime does not need: empty ones stand in for them.
set(linux_empty tinfo X11 Xext Xpm Xrandr Xrender)

# With a compiler that has sanitizers comes a library for linux-x86_64 that has them too.
string(REGEX MATCHALL "-f[a-z-]*sanitize[^ ]*" sanitizer_flags "${CMAKE_CXX_FLAGS}")
if(sanitizer_flags)
  # What belongs to a program may stand at odd addresses (ZQ_ANYWHERE in zq.h).
  list(APPEND sanitizer_flags -g -fno-omit-frame-pointer -fno-sanitize=alignment)
  set(sanitizer_libraries libasan.so libubsan.so)
endif()

set(executable FILE_PERMISSIONS OWNER_READ OWNER_WRITE OWNER_EXECUTE GROUP_READ GROUP_EXECUTE
  WORLD_READ WORLD_EXECUTE)

# One llc serves all targets, and opt comes with it. Its script asks for sed.
include(cmake/llvm.cmake)
find_program(sed sed)

function(link_to file link)
  if(NOT EXISTS ${link})
    file(CREATE_LINK ${file} ${link} SYMBOLIC)
  endif()
endfunction()

# A build looks whether the file is still there and the same; otherwise cmake runs again.
function(copy_to file copy)
  if(IS_SYMLINK ${copy})
    file(REMOVE ${copy})  # a folder that was built earlier has it, and the file behind it is not ours
  endif()
  configure_file(${file} ${copy} COPYONLY)
endfunction()

# name_also(<result> <file> <name> ...): commands that give a file more names; they run in its folder
if(WIN32)
  set(give_name copy)
else()
  set(give_name create_symlink)
endif()
function(name_also result file)
  set(commands)
  foreach(name ${ARGN})
    list(APPEND commands COMMAND ${CMAKE_COMMAND} -E ${give_name} ${file} ${name})
  endforeach()
  set(${result} ${commands} PARENT_SCOPE)
endfunction()

# zq_is_for(<result> <name> <twin>): does a target of this kind take the source? A web page is a POSIX system
# but for what has a twin of its own, and without X11.
function(zq_is_for result name twin)
  set(taken TRUE)
  if(name MATCHES "^(.+)-(posix|win32|web)\\.")
    set(module ${CMAKE_MATCH_1})
    set(kind ${CMAKE_MATCH_2})
    file(GLOB web_twin ${runtime_folder}/${module}-web.*)
    if(twin STREQUAL web AND NOT web_twin AND NOT module MATCHES "/x11")
      set(twin posix)
    endif()
    if(NOT kind STREQUAL twin)
      set(taken FALSE)
    endif()
  endif()
  set(${result} ${taken} PARENT_SCOPE)
endfunction()

# zq_add_target(<target> TWIN posix|win32 TOOLS <prefix> FLAGS ... STARTUP ... EMPTY ...)
function(zq_add_target target)
  cmake_parse_arguments(ARG "" "TWIN;TOOLS" "FLAGS;STARTUP;EMPTY" ${ARGN})
  set(bin ${prefix}/bin/${target})
  set(lib ${prefix}/lib/${target})

  # gcc answers with a path, or with the bare name when it has no such file, so without the 32-bit libraries too.
  find_program(gcc-${target} ${ARG_TOOLS}gcc PATHS ${cross_tools}/bin)
  set(gcc ${gcc-${target}})
  if(NOT gcc)
    return()
  endif()
  list(GET ARG_STARTUP 0 first)
  execute_process(COMMAND ${gcc} ${ARG_FLAGS} -print-file-name=${first}
    OUTPUT_VARIABLE path OUTPUT_STRIP_TRAILING_WHITESPACE)
  if(NOT IS_ABSOLUTE "${path}")
    return()
  endif()
  message(STATUS "Target ${target}: ${gcc}")

  file(MAKE_DIRECTORY ${lib})
  foreach(file ${ARG_STARTUP})
    execute_process(COMMAND ${gcc} ${ARG_FLAGS} -print-file-name=${file}
      OUTPUT_VARIABLE path OUTPUT_STRIP_TRAILING_WHITESPACE)
    if(IS_ABSOLUTE "${path}")  # some C libraries have no gcrt1.o
      get_filename_component(path ${path} REALPATH)
      copy_to(${path} ${lib}/${file})
    endif()
  endforeach()
  # Without INSERT the script would replace ld's own, and with it the library folders.
  file(WRITE ${lib}/zqextra.x "SECTIONS { /DISCARD/ : { *(.zqctinf) } } INSERT AFTER .data;\n")
  foreach(name ${ARG_EMPTY})
    file(WRITE ${lib}/unneeded/lib${name}.a "!<arch>\n")
    file(REMOVE ${lib}/lib${name}.a)  # where a folder that was built earlier has it, it would be found first
  endforeach()

  file(MAKE_DIRECTORY ${bin})
  if(NOT WIN32)
    foreach(tool gcc as ld ar dlltool)
      find_program(${tool}-${target} ${ARG_TOOLS}${tool})
      if(${tool}-${target})
        link_to(${${tool}-${target}} ${bin}/${tool})
      endif()
    endforeach()
    file(REMOVE ${bin}/llc)  # it may be a link, and what stands behind it is not ours
    if(llc)
      configure_file(${CMAKE_SOURCE_DIR}/cmake/llc.in ${bin}/llc @ONLY ${executable})
    endif()
    if(ARG_TWIN STREQUAL win32)
      find_program(windres-${target} ${ARG_TOOLS}windres)
      set(windres ${windres-${target}})
      configure_file(${CMAKE_SOURCE_DIR}/cmake/gorc.in ${bin}/GoRC @ONLY ${executable})
    endif()
  endif()

  set(build ${target} TWIN ${ARG_TWIN} COMPILER ${gcc} ARCHIVER ${ARG_TOOLS}ar)
  if(ARG_TWIN STREQUAL win32)
    zq_build_library(${build} FLAGS ${ARG_FLAGS} ALSO mt pic mtpic)
  else()
    # A program reaches the variables of its threads without a call. Where they lie is no room for those of many
    # libraries that it loads while it runs, so the runtime in these makes the call: texts take a tenth longer.
    zq_build_library(${build} FLAGS ${ARG_FLAGS} -ftls-model=initial-exec ALSO mt)
    zq_build_library(${build} FLAGS ${ARG_FLAGS} ENDING pic ALSO mtpic)
  endif()
endfunction()

# zq_build_library(<target> TWIN posix|win32|web COMPILER <path> ARCHIVER <path> FLAGS ... ENDING <of its name>
#                  ALSO <ending> ...)
function(zq_build_library target)
  cmake_parse_arguments(ARG "" "TWIN;COMPILER;ARCHIVER;ENDING" "FLAGS;ALSO" ${ARGN})
  set(lib ${prefix}/lib/${target})
  set(objects_folder ${CMAKE_BINARY_DIR}/runtime/${target}${ARG_ENDING})
  file(MAKE_DIRECTORY ${objects_folder})
  set(zq_objects)
  set(zqgfx_objects)
  set(start_object)
  foreach(source ${runtime_sources})
    file(RELATIVE_PATH name ${runtime_folder} ${source})
    zq_is_for(is_taken ${name} ${ARG_TWIN})
    if(NOT is_taken)
      continue()
    endif()
    set(language_flags)
    if(name MATCHES "\\.c$")
      set(language_flags ${runtime_c_flags})
    endif()
    # An archive knows its members by name alone, so the folder becomes a part of it: files-open.c.o
    string(REPLACE / - object ${name})
    set(object ${objects_folder}/${object}.o)
    add_custom_command(OUTPUT ${object}
      COMMAND ${ARG_COMPILER} ${ARG_FLAGS} ${runtime_flags} ${language_flags} -MD -MF ${object}.d
        -c ${source} -o ${object}
      DEPENDS ${source} DEPFILE ${object}.d VERBATIM
      COMMENT "Compiling ${name} for ${target}")
    if(name STREQUAL program/zqrt0.c)
      set(start_object ${object})
    elseif(name MATCHES "^graphics/")
      list(APPEND zqgfx_objects ${object})
    else()
      list(APPEND zq_objects ${object})
    endif()
  endforeach()

  set(outputs)
  foreach(library zq zqgfx)
    set(name lib${library}${ARG_ENDING}.a)
    set(archive ${lib}/${name})
    # The list of members is a dependency too: a removed source must leave the archive.
    set(members ${objects_folder}/${library}.members)
    string(REPLACE ";" "\n" lines "${${library}_objects}")
    file(CONFIGURE OUTPUT ${members} CONTENT "${lines}\n")
    list(TRANSFORM ARG_ALSO REPLACE "(.+)" "lib${library}\\1.a" OUTPUT_VARIABLE variants)
    if(library STREQUAL zq)
      list(TRANSFORM ARG_ALSO REPLACE "(.+)" "libzqrt\\1.a" OUTPUT_VARIABLE others)
      list(APPEND variants libzqrt${ARG_ENDING}.a ${others})
    endif()
    name_also(naming ${name} ${variants})
    add_custom_command(OUTPUT ${archive}
      COMMAND ${CMAKE_COMMAND} -E rm -f ${archive}
      COMMAND ${ARG_ARCHIVER} rcs ${archive} ${${library}_objects}
      ${naming}
      DEPENDS ${${library}_objects} ${members} WORKING_DIRECTORY ${lib} VERBATIM
      COMMENT "Archiving ${name} for ${target}")
    list(APPEND outputs ${archive})
  endforeach()

  if(start_object AND NOT ARG_ENDING)
    name_also(naming zqrt0.o zqrt0pic.o)
    add_custom_command(OUTPUT ${lib}/zqrt0.o
      COMMAND ${CMAKE_COMMAND} -E copy ${start_object} zqrt0.o
      ${naming}
      DEPENDS ${start_object} WORKING_DIRECTORY ${lib} VERBATIM)
    list(APPEND outputs ${lib}/zqrt0.o)
  endif()
  add_custom_target(runtime-${target}${ARG_ENDING} ALL DEPENDS ${outputs})
  add_dependencies(runtime runtime-${target}${ARG_ENDING})
endfunction()

# Where scripts/unpack-cross-compilers puts what cannot be installed
set(cross_tools ${CMAKE_SOURCE_DIR}/build-cross/usr)

# The machine's own tools have no prefix.
function(tools_for result processor prefix)
  execute_process(COMMAND gcc -dumpmachine OUTPUT_VARIABLE own)
  if(own MATCHES "^${processor}")
    set(prefix "")
  endif()
  set(${result} "${prefix}" PARENT_SCOPE)
endfunction()

# zq_add_cross_target(<target> <processor> <machine> <flag> ...)
function(zq_add_cross_target target processor machine)
  tools_for(tools ${processor} ${machine}-)
  set(ffi ${cross_tools}/lib/${machine}/libffi.a)
  zq_add_target(${target} TWIN posix TOOLS "${tools}"
    FLAGS ${ARGN} ${linux_flags} -idirafter ${cross_tools}/include/${machine}
    STARTUP ${linux_startup} EMPTY ${linux_empty})
  if(EXISTS ${ffi} AND EXISTS ${prefix}/lib/${target})
    copy_to(${ffi} ${prefix}/lib/${target}/libffi.a)
  endif()
endfunction()

add_custom_target(runtime)
if(NOT WIN32)
  tools_for(x86_tools x86_64 x86_64-linux-gnu-)
  zq_add_target(linux-x86_64 TWIN posix TOOLS "${x86_tools}"
    FLAGS -m64 ${linux_flags} ${sanitizer_flags}
    STARTUP ${linux_startup} ${sanitizer_libraries} EMPTY ${linux_empty})
  if(sanitizer_flags)
    # Every program asks for tinfo: as a linker script it brings the sanitizers' libraries.
    file(WRITE ${prefix}/lib/linux-x86_64/unneeded/libtinfo.a "INPUT( -lasan -lubsan )\n")
  endif()
  zq_add_target(linux-x86 TWIN posix TOOLS "${x86_tools}"
    FLAGS -m32 ${linux_flags} STARTUP ${linux_startup} EMPTY ${linux_empty} ffi)
  zq_add_cross_target(linux-aarch64 aarch64 aarch64-linux-gnu)
  zq_add_cross_target(linux-arm arm arm-linux-gnueabihf -marm)
  zq_add_cross_target(linux-powerpc64le powerpc64le powerpc64le-linux-gnu)
  file(REMOVE ${prefix}/bin/linux-powerpc64le/llc)  # our code for LLVM does not follow this processor's conventions
endif()
zq_add_target(win64 TWIN win32 TOOLS x86_64-w64-mingw32-
  FLAGS ${windows_flags} STARTUP ${windows_startup} EMPTY ffi)
zq_add_target(win32 TWIN win32 TOOLS i686-w64-mingw32-
  FLAGS ${windows_flags} STARTUP ${windows_startup} EMPTY ffi)
if(NOT WIN32)
  include(cmake/web.cmake)
endif()
