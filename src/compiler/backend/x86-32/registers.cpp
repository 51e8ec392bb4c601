// Who is in which register: one class for integers, one for floating point, which is the x87 stack or SSE.
//
// The queue's flush asks for registers by the value that goes in. When none is free, the value that is needed
// last leaves for the frame, but never one of the operation at hand: six registers hold all that any needs. Of the
// x87 stack it is the top.

#include "backend/x86-32/gas.h"

#include <algorithm>
#include <iterator>

#include "core/env.h"
#include "core/error.h"

// ---- interchangeable registers

namespace {
struct GENERALCLASS final : REGCLASS {
    enum : int { MAX_REGISTERS = 8 };

    const X86REG *names;
    int           count;
    struct { GASVREG *vreg, *pair; } owners[MAX_REGISTERS];

    GENERALCLASS(const X86REG *names, int count) : names(names), count(count) { reset(); }

    void reset() override {
        for( auto &owner : owners ) owner = {};
    }

    bool fits(int reg, int size) const { return size != 1 || names[reg] >= XMM0 || GASHASBYTENAME(names[reg]); }

    // Of a pair the low half
    GASVREG *owner(int reg) const { return owners[reg].pair ? owners[reg].pair : owners[reg].vreg; }

    // The one that is needed last
    int victim(int size) const {
        int best = -1;
        for( int reg = 0; reg < count; reg++ ) {
            if( !fits(reg, size) || GASISOPERAND(owners[reg].vreg) ) continue;
            if( best < 0 || owner(reg)->lastuse > owner(best)->lastuse ) best = reg;
        }
        return best;
    }

    int grab(GASVREG *vreg, GASVREG *pair, int size) override {
        int reg = 0;
        while( reg < count && !(isfree(reg) && fits(reg, size)) ) reg++;
        if( reg == count ) {
            reg = victim(size);
            if( reg < 0 ) {
                ERRPOSTINTERNAL("REGGENVICTIM");
                reg = 0;
            } else {
                GASSPILL(owner(reg));
            }
        }
        owners[reg] = { vreg, pair };
        return reg;
    }

    int fetch(GASVREG *vreg, GASVREG *pair, int size) override {
        if( vreg->reg >= 0 ) return vreg->reg;
        const int reg = grab(vreg, pair, size);
        GASLOADINTO(reg, vreg, pair);
        return reg;
    }

    int claim(int reg, GASVREG *vreg, GASVREG *pair) override {
        if( !isfree(reg) ) ERRPOSTINTERNAL("REGGENCLAIM");
        owners[reg] = { vreg, pair };
        return reg;
    }

    void assign(int reg, GASVREG *vreg, GASVREG *pair) override { owners[reg] = { vreg, pair }; }
    void release(int reg) override { owners[reg] = {}; }

    X86REG   hardware(int reg) const override { return names[reg]; }
    bool     isfree(int reg) const override { return !owners[reg].vreg; }

    unsigned free() const override {
        unsigned mask = 0;
        for( int reg = 0; reg < count; reg++ )
            if( isfree(reg) ) mask |= 1u << (names[reg] >= XMM0 ? names[reg] - XMM0 : names[reg]);
        return mask;
    }

    void vacate(bool (*stays)(const GASVREG *vreg)) override {
        for( int reg = 0; reg < count; reg++ )
            if( !isfree(reg) && !stays(owner(reg)) ) GASSPILL(owner(reg));
    }
};

// ---- the x87 stack

// Depth 0 is st(0). Loads push, so a value's depth changes while it waits; handlers pop what they use up.
struct STACKCLASS final : REGCLASS {
    enum : int { PLACES = 6, FREE = -1 };  // the other two of the eight are for the handlers

    struct { GASVREG *vreg; int depth; } places[PLACES];

    STACKCLASS() { reset(); }

    void reset() override {
        for( auto &place : places ) place = { nullptr, FREE };
    }

    int atdepth(int depth) const {
        for( int i = 0; i < PLACES; i++ )
            if( places[i].depth == depth ) return i;
        return -1;
    }

    int grab(GASVREG *vreg, GASVREG *, int) override {
        int reg = atdepth(FREE);
        if( reg < 0 ) {
            reg = atdepth(0);
            GASSPILL(places[reg].vreg);
        }
        for( auto &place : places )
            if( place.depth != FREE ) place.depth++;
        places[reg] = { vreg, 0 };
        return reg;
    }

    int claim(int, GASVREG *vreg, GASVREG *pair) override { return grab(vreg, pair, 0); }

    // Leaves the value at the top.
    int fetch(GASVREG *vreg, GASVREG *pair, int size) override {
        if( vreg->reg < 0 ) {
            const int reg = grab(vreg, pair, size);
            GASLOADINTO(reg, vreg, pair);
            return reg;
        }
        const int reg = vreg->reg;
        if( places[reg].depth != 0 ) {
            GASSWAPSTACKTOP(reg);
            std::swap(places[reg].depth, places[atdepth(0)].depth);
        }
        return reg;
    }

    void assign(int reg, GASVREG *vreg, GASVREG *) override { places[reg].vreg = vreg; }

    void release(int reg) override {
        const int depth = places[reg].depth;
        places[reg] = { nullptr, FREE };
        for( auto &place : places )
            if( place.depth > depth ) place.depth--;
    }

    X86REG   hardware(int reg) const override { return X86REG(ST0 + places[reg].depth); }
    unsigned free() const override { return 0; }
    bool     isfree(int reg) const override { return places[reg].depth == FREE; }

    // Only the top can leave: all go when one has to.
    void vacate(bool (*stays)(const GASVREG *vreg)) override {
        const auto leaves = [stays](const auto &place) { return place.depth != FREE && !stays(place.vreg); };
        if( std::none_of(std::begin(places), std::end(places), leaves) ) return;
        for( int top = atdepth(0); top >= 0; top = atdepth(0) ) GASSPILL(places[top].vreg);
    }
};
}

// ---- the two that are in use

static constexpr X86REG sseregisters[] = {  // xmm7 is for the handlers
    XMM0, X86REG(XMM0 + 1), X86REG(XMM0 + 2), X86REG(XMM0 + 3), X86REG(XMM0 + 4), X86REG(XMM0 + 5), X86REG(XMM0 + 6)
};

static GENERALCLASS integers(handedout, std::size(handedout));
static GENERALCLASS sse(sseregisters, std::size(sseregisters));
static STACKCLASS   x87;

REGCLASS &GASREGCLASS(bool isfloat) {
    if( !isfloat ) return integers;
    if( env.backendbits & BACKEND_X87 ) return x87;
    return sse;
}
