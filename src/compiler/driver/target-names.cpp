// The names of targets: our own, and the triplets of other tools.

#include "driver/target-names.h"

#include "core/env.h"
#include "core/text.h"
#include "driver/drv.h"

namespace {
// The part is searched for anywhere in the text, so "mingw" also matches "mingw32" at the end of a
// triplet.
struct SYSTEMPART {
    std::string_view part;
    TARGETSYSTEM     system;
};

struct CPUNAME {
    std::string_view name;
    CPUTYPE          cpu;
};

struct TARGETNAME {
    std::string_view name;
    TARGETSYSTEM     system;
    CPUTYPE          cpu;
};
}

// Parts of triplets such as "x86_64-w64-mingw32"; the first that occurs decides.
static constexpr SYSTEMPART systemparts[] = {
    { "linux",      TARGETSYS_LINUX },
    { "mingw",      TARGETSYS_WIN32 },
    { "djgpp",      TARGETSYS_DOS },
    { "cygwin",     TARGETSYS_CYGWIN },
    { "darwin",     TARGETSYS_DARWIN },
    { "freebsd",    TARGETSYS_FREEBSD },
    { "dragonfly",  TARGETSYS_DRAGONFLY },
    { "solaris",    TARGETSYS_SOLARIS },
    { "netbsd",     TARGETSYS_NETBSD },
    { "openbsd",    TARGETSYS_OPENBSD },
    { "xbox",       TARGETSYS_XBOX },
};

// These names are compared whole, so "x86" does not catch "x86_64" and the order of the rows does
// not matter.
static constexpr CPUNAME cpunames[] = {
    { "i386",        CPU_386 },
    { "i486",        CPU_486 },
    { "i586",        CPU_586 },
    { "i686",        CPU_686 },
    { "x86",         CPU_686 },
    { "x86_64",      CPU_X86_64 },
    { "amd64",       CPU_X86_64 },
    { "armv6",       CPU_ARMV6 },
    { "armv7a",      CPU_ARMV7_A },
    { "arm",         CPU_ARMV7_A },
    { "aarch64",     CPU_AARCH64 },
    { "ppc",         CPU_POWERPC },
    { "powerpc",     CPU_POWERPC },
    { "ppc64",       CPU_POWERPC64 },
    { "powerpc64",   CPU_POWERPC64 },
    { "ppc64le",     CPU_POWERPC64LE },
    { "powerpc64le", CPU_POWERPC64LE },
};

// Each name settles both system and CPU; "win32" and "win64" differ only in the CPU.
static constexpr TARGETNAME targetnames[] = {
    { "win32",     TARGETSYS_WIN32,     CPU_686 },
    { "win64",     TARGETSYS_WIN32,     CPU_X86_64 },
    { "dragonfly", TARGETSYS_DRAGONFLY, CPU_X86_64 },
    { "solaris",   TARGETSYS_SOLARIS,   CPU_X86_64 },
    { "dos",       TARGETSYS_DOS,       CPU_686 },
    { "xbox",      TARGETSYS_XBOX,      CPU_686 },
    { "cygwin",    TARGETSYS_CYGWIN,    CPU_X86_64 },
    { "darwin",    TARGETSYS_DARWIN,    CPU_X86_64 },
    { "freebsd",   TARGETSYS_FREEBSD,   CPU_X86_64 },
    { "linux",     TARGETSYS_LINUX,     CPU_X86_64 },
    { "netbsd",    TARGETSYS_NETBSD,    CPU_X86_64 },
    { "openbsd",   TARGETSYS_OPENBSD,   CPU_X86_64 },
};

// Tries whole names first, then a system and CPU pair around the first dash, then triplets. What
// stays unrecognised is left at CHOICE_NONE, so the caller has to check both results.
void DRVPARSETARGET(std::string_view value, int &system, int &cpu) {
    system = cpu = CHOICE_NONE;
    const std::string lower = TXTLOWERCOPY(value);
    for( const TARGETNAME &row : targetnames ) {
        if( row.name != lower ) continue;
        system = row.system;
        cpu    = row.cpu;
        return;
    }
    // For "linux-x86_64" the halves are "linux" and "x86_64"; further dashes stay in the second
    // half.
    const size_t dash = lower.find('-');
    if( dash != lower.npos ) {
        system = COREOSFROMNAME(lower.substr(0, dash));
        cpu    = COREFAMILYDEFAULTCPU(lower.substr(dash + 1));
    }
    // One recognised half is enough to end here, with the other possibly still CHOICE_NONE.
    // Triplets are tried only if both failed.
    if( system != CHOICE_NONE || cpu != CHOICE_NONE ) return;

    // In "x86_64-w64-mingw32" this finds "mingw" and gives TARGETSYS_WIN32; the text before the
    // first dash, "x86_64", then gives CPU_X86_64 below.
    for( const SYSTEMPART &row : systemparts ) {
        if( value.find(row.part) == value.npos ) continue;
        system = row.system;
        break;
    }
    // Without a dash there is no CPU part: "mingw32" sets the system alone, and a bare "i686" sets
    // neither.
    if( dash == lower.npos ) return;
    for( const CPUNAME &row : cpunames )
        if( row.name == value.substr(0, dash) ) cpu = row.cpu;
}
