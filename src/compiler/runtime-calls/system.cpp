// Calls for maths, start-up and end, threads, and type tests.

#include "runtime-calls/system.h"

#include "ast/bop.h"
#include "ast/branch.h"
#include "ast/const.h"
#include "ast/proc.h"
#include "core/core.h"
#include "runtime-calls/error.h"
#include "runtime-calls/print.h"
#include "symbols/label.h"

// ---- operators that not every backend writes inline

ASTNODEREC *RTLCALLPOW(ASTNODEREC *base, ASTNODEREC *exponent) { return RTLCALL("zq_Pow", { base, exponent }); }

ASTNODEREC *RTLCALLDIVDI3(DTYPE type, ASTNODEREC *dividend, DTYPE dividendtype,
                          ASTNODEREC *divisor, DTYPE divisortype) {
    const RTLNAME routine = DTYPEPLAIN(type) == DT_LONGINT ? RTLNAME("zq___divdi3") : RTLNAME("zq___udivdi3");
    return RTLCALL(routine, { { dividend, dividendtype }, { divisor, divisortype } });
}

ASTNODEREC *RTLCALLMODDI3(DTYPE type, ASTNODEREC *dividend, DTYPE dividendtype,
                          ASTNODEREC *divisor, DTYPE divisortype) {
    const RTLNAME routine = DTYPEPLAIN(type) == DT_LONGINT ? RTLNAME("zq___moddi3") : RTLNAME("zq___umoddi3");
    return RTLCALL(routine, { { dividend, dividendtype }, { divisor, divisortype } });
}

ASTNODEREC *RTLCALLMATHUNARY(OPCODE op, ASTNODEREC *operand) {
    switch( op ) {
    case OP_ABS:  return RTLCALLOVERLOADED(RTLPROC("{abs}"), operand);
    case OP_SGN:  return RTLCALLOVERLOADED(RTLPROC("{sgn}"), operand);
    case OP_ASIN: return RTLCALLOVERLOADED(RTLPROC("{asin}"), operand);
    case OP_ACOS: return RTLCALLOVERLOADED(RTLPROC("{acos}"), operand);
    case OP_TAN:  return RTLCALLOVERLOADED(RTLPROC("{tan}"), operand);
    case OP_ATAN: return RTLCALLOVERLOADED(RTLPROC("{atan}"), operand);
    case OP_FIX:  return RTLCALLOVERLOADED(RTLPROC("{fix}"), operand);
    case OP_FRAC: return RTLCALLOVERLOADED(RTLPROC("{frac}"), operand);
    default:      return nullptr;
    }
}

ASTNODEREC *RTLCALLMATHBINARY(OPCODE op, ASTNODEREC *left, ASTNODEREC *right) {
    return op == OP_ATAN2 ? RTLCALLOVERLOADED(RTLPROC("{atan2}"), left, right) : nullptr;
}

ASTNODEREC *RTLCALLISTYPEOF(ASTNODEREC *object, ASTNODEREC *typerecord) {
    return RTLCALL("zq_IsTypeOf", { object, typerecord });
}

// ---- start-up and end

ASTNODEREC *RTLCALLINIT(ASTNODEREC *argc, ASTNODEREC *argv) {
    if( env.backendbits & BACKEND_NOSTARTUP ) {
        if( (env.targetbits & TARGET_WINDOWSAPI) && COREOPTIONGET(OPT_PROFILE) ) RTLCALLMONSTARTUP();
        if( env.targetbits & TARGET_WINDOWSCRT ) RTLAPPEND(RTLCALL("zq___main", {}));
    }
    ASTNODEREC *init = RTLCALL("zq_Init", { argc, argv, COREOPTIONGET(OPT_LANG) });
    if( !init ) return nullptr;
    init = ASTAPPENDSTMT(init);

    if( !COREOPTIONGET(OPT_ERROR_CHECK) ) return init;
    if( COREOPTIONGET(OPT_OUTPUT_TYPE) == OUTPUT_DYNAMIC_LIB ) {
        RTLCALLINITMODULE(init);
    } else {
        RTLAPPEND(RTLCALL("zq_InitSignals", {}));
        if( CORECPUFAMILY() == FAMILY_X86 ) RTLCPUCHECK();
    }
    return init;
}

void RTLCALLINITMODULE(ASTNODEREC *after) {
    ASTNODEREC *init = RTLCALL("zq_InitModule", { COREOPTIONGET(OPT_LANG), bool(COREOPTIONGET(OPT_ERROR_CHECK)) });
    ASTINSERTSTMTAFTER(init, after);
}

bool RTLCALLEND(ASTNODEREC *code) { return RTLAPPEND(RTLCALL("zq_End", { code ? code : ASTCREATECONSTINT(0) })); }

ASTNODEREC *RTLCALLATEXIT(ASTNODEREC *address) { return RTLCALL("zq_atexit", { address }); }

// if <the processor will do> goto ok : print message : end 1 : ok:
static bool endunless(OPCODE relation, ASTNODEREC *feature, int64_t wanted, std::string_view message) {
    SYMBOLREC *ok = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    ASTAPPENDSTMT(ASTCREATEBOP(relation, feature, ASTCREATECONSTINT(wanted, DT_UINTEGER), ok, BOP_NONE));
    RTLCALLPRINT(ASTCREATECONSTINT(0), ASTCREATESTRLIT(message), PRINT_NEWLINE);
    const bool ends = RTLCALLEND(ASTCREATECONSTINT(1));
    ASTAPPENDSTMT(ASTCREATELABEL(ok));
    return ends;
}

// zq_CpuDetect tells the processor's family in the top four bits and its features below them.
bool RTLCPUCHECK() {
    constexpr int          FAMILYSHIFT = 28;
    constexpr int64_t      SSEANDSSE2 = 0x6000000;
    static constexpr char  families[] = { '3', '4', '5', '6' };  // by CPUTYPE; all later ones are of the last family

    const char  family = families[std::min<int64_t>(COREOPTIONGET(OPT_CPU_TYPE), CPU_686)];
    ASTNODEREC *shifted = ASTCREATEBOP(OP_SHR, RTLCALL("zq_CpuDetect", {}),
                                       ASTCREATECONSTINT(FAMILYSHIFT, DT_UINTEGER));
    bool        done = endunless(OP_GE, shifted, family - '0',
                                 std::string("This program requires at least a ") + family + "86 to run.");

    if( COREOPTIONGET(OPT_FPU) == FPU_SSE ) {
        ASTNODEREC *masked = ASTCREATEBOP(OP_AND, RTLCALL("zq_CpuDetect", {}),
                                          ASTCREATECONSTINT(SSEANDSSE2, DT_UINTEGER));
        done = endunless(OP_EQ, masked, SSEANDSSE2, "This program requires SSE and SSE2 instructions to run.");
    }
    return done;
}

// ---- run when certain routines are called

bool RTLADDADVAPI32(SYMBOLREC *) {
    if( (env.targetbits & TARGET_WINDOWSAPI) ) CORELIBRARYADD("advapi32");
    return true;
}

// Whether a program has threads must be known before its first statement: the module is compiled again.
bool RTLTHREADSUSED(SYMBOLREC *) {
    if( !COREOPTIONGET(OPT_MULTITHREADED) && !(env.restartdone & RESTART_THREADS) ) CORERESTARTREQUEST(RESTART_THREADS);
    COREOPTIONSET(OPT_MULTITHREADED, true);
    return true;
}

bool RTLTHREADCALLUSED(SYMBOLREC *proc) {
    CORELIBRARYADD("ffi");
    return RTLTHREADSUSED(proc);
}
