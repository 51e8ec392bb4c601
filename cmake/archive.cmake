# cpack's last step before it packs what is installed. Where scripts/unpack-cross-compilers had to unpack a compiler,
# the link to it leads to this machine's folder: another machine has the compiler where packages install it.

file(GLOB links ${CPACK_TEMPORARY_DIRECTORY}/lib/zqc/bin/*/gcc)
foreach(link ${links})
  file(READ_SYMLINK ${link} compiler)
  if(compiler MATCHES "/build-cross(/usr/bin/.+)$")
    file(CREATE_LINK ${CMAKE_MATCH_1} ${link} SYMBOLIC)
  endif()
endforeach()
