# zqc tells the commit that it was built from, and a build behind another one takes that.
. "$ROOT/tests/driver/expect.bash"

written() { sed -n 's/.*VERSION_COMMIT = "\(.*\)";/\1/p' "$1/commit.cpp"; }

echo '#print __ZQ_BUILD_SHA1__' >a.bas
expect 0 "$(written "$BUILD")" -print sha-1
expect 0 "\"$output\"" -pp a.bas
command -v git >/dev/null || exit 0

mkdir -p 'a project/cmake' && cd 'a project' && cp "$ROOT/cmake/commit.cmake" cmake || exit 1
cat >CMakeLists.txt <<'EOF'
cmake_minimum_required(VERSION 3.20)
project(sources LANGUAGES NONE)
include(cmake/commit.cmake)
add_custom_target(commit ALL DEPENDS ${commit_source})
EOF
commit() { git -c user.name=me -c user.email=me@here commit -q --allow-empty -m "$1"; }
build() { cmake --build build >log || fail "no build: $(cat log)"; }
is_newest() {
    build
    [ "$(written build)" = "$(git rev-parse HEAD)" ] || fail "$1: the commit is '$(written build)'"
}

# The sources of an archive, in a folder of somebody's own git
git init -q .. && (cd .. && commit theirs) && cmake -G Ninja -B build >log || fail "no project: $(cat log)"
build
[ ! "$(written build)" ] || fail "without git: $(written build)"

rm -r build
git init -q && commit first && cmake -G Ninja -B build >log
is_newest first
build
grep -q 'no work to do' log || fail "asked without need: $(cat log)"
commit second
is_newest second
rm -r .git/logs
git config core.logAllRefUpdates false
commit third
is_newest 'without a log'
