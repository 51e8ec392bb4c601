# Sets commit_source: a file of its own for the commit that zqc is built from, so that a new commit compiles no other.
# Its text is empty without git, as in an archive of the sources.
#
# git writes a line into logs/HEAD for every commit that it makes or goes to: the next build then asks for the commit.
# Where there is no such log, each build does.

set(commit_source ${CMAKE_CURRENT_BINARY_DIR}/commit.cpp)
if(NOT CMAKE_SCRIPT_MODE_FILE)
  add_custom_command(OUTPUT ${commit_source}
    COMMAND ${CMAKE_COMMAND} -P ${CMAKE_CURRENT_LIST_FILE}
    DEPENDS ${CMAKE_CURRENT_LIST_FILE} DEPFILE ${commit_source}.d VERBATIM
    COMMENT "Asking git for the commit")
  return()
endif()

# A folder above may have a git of its own, which knows nothing of these sources.
get_filename_component(project ${CMAKE_CURRENT_LIST_DIR} DIRECTORY)
set(commit "")
set(log "")
if(EXISTS ${project}/.git)
  execute_process(COMMAND git rev-parse HEAD --absolute-git-dir WORKING_DIRECTORY ${project}
    OUTPUT_VARIABLE answer RESULT_VARIABLE failed ERROR_QUIET)
  if(NOT failed AND answer MATCHES "^([0-9a-f]+)\n(.+)\n$")
    set(commit ${CMAKE_MATCH_1})
    set(log ${CMAKE_MATCH_2}/logs/HEAD)
  endif()
endif()
string(REPLACE " " "\\ " escaped_source "${commit_source}")
string(REPLACE " " "\\ " escaped_log "${log}")
file(WRITE ${commit_source}.d "${escaped_source}: ${escaped_log}\n")
file(CONFIGURE OUTPUT ${commit_source} CONTENT [[
#include "core/version.h"

const std::string_view VERSION_COMMIT = "@commit@";
]] @ONLY)
