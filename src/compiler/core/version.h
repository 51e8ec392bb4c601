// The version of the compiler: in its banner, and in the defines by which programs ask for it.
#pragma once

#include <cstdio>
#include <string>
#include <string_view>

inline constexpr int              VERSION_MAJOR = 0;
inline constexpr int              VERSION_MINOR = 1;
inline constexpr int              VERSION_PATCH = 0;
inline constexpr std::string_view VERSION_TEXT  = "0.1.0";

// git's name for the sources, or empty; cmake/commit.cmake writes the file that has it.
extern const std::string_view VERSION_COMMIT;

// "2026-01-31"
inline std::string VERSION_BUILDDATE() {
    constexpr std::string_view MONTHS = "JanFebMarAprMayJunJulAugSepOctNovDec";
    constexpr std::string_view DATE   = __DATE__;  // "Jan 31 2026", with a blank before a single digit
    const size_t month = MONTHS.find(DATE.substr(0, 3)) / 3 + 1;
    char         text[16];
    std::snprintf(text, sizeof text, "%.4s-%02zu-%c%c", &DATE[7], month, DATE[4] == ' ' ? '0' : DATE[4], DATE[5]);
    return text;
}
