# Sets llc and opt: the newest ones in the folders of PATH, named like llc or llc-19, both of one version.
# They stay empty when there are none that know what -gen llvm writes; "cmake -P cmake/llvm.cmake" then fails.

set(OLDEST_LLVM 15)  # pointers without types

function(get_llvm_version tool result)
  execute_process(COMMAND ${tool} --version OUTPUT_VARIABLE text ERROR_QUIET)
  string(REGEX MATCH "LLVM version ([0-9]+)" match "${text}")
  set(${result} "${CMAKE_MATCH_1}" PARENT_SCOPE)
endfunction()

set(llc "")
set(opt "")
set(newest 0)
file(TO_CMAKE_PATH "$ENV{PATH}" folders)
list(TRANSFORM folders APPEND "/llc*")
file(GLOB candidates ${folders})
foreach(candidate ${candidates})
  if(NOT candidate MATCHES "/llc(-[0-9.]+)?$")
    continue()
  endif()
  string(REGEX REPLACE "/llc([^/]*)$" "/opt\\1" partner ${candidate})
  get_llvm_version(${candidate} version)
  get_llvm_version(${partner} partner_version)
  if(version STREQUAL partner_version AND version GREATER_EQUAL OLDEST_LLVM AND version GREATER newest)
    set(newest ${version})
    set(llc ${candidate})
    set(opt ${partner})
  endif()
endforeach()

if(NOT llc)
  set(severity STATUS)
  if(CMAKE_SCRIPT_MODE_FILE)
    set(severity FATAL_ERROR)
  endif()
  message(${severity} "Not there for -gen llvm: llc and opt of LLVM ${OLDEST_LLVM} or newer")
endif()

# Where opt knows these words, it fails without them whenever one run of the pass leaves something to do.
set(instcombine "instcombine<no-verify-fixpoint>")
if(llc)
  execute_process(COMMAND ${opt} -passes=${instcombine} -disable-output /dev/null
    RESULT_VARIABLE is_unknown ERROR_QUIET)
  if(is_unknown)
    set(instcombine instcombine)
  endif()
endif()
