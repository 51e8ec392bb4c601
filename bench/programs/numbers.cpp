/*
 * Turns two million integers and as many fractions into text and back, and prints sums of what was
 * parsed.
 */
#include <charconv>
#include <cstdio>
#include <string>

template<class T>
static std::string str(T number) {
    char text[40];
    // to_chars writes no terminator, so the returned end pointer delimits the string.
    return { text, std::to_chars(text, text + sizeof text, number).ptr };
}

template<class T>
static T val(const std::string &text) {
    // This zero is the result when the text does not start with a number, as from_chars then
    // leaves it alone.
    T number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

int main() {
    long long sum = 0;
    double total = 0;
    for( long long i = 1; i <= 2000000; i++ ) {
        std::string text = str(i * 7919);
        sum += val<long long>(text) % 10 + (long long)text.size();
        text = str(i / 8.0);
        total += val<double>(text);
    }
    std::printf(" %lld %.0f\n", sum, total);
}
