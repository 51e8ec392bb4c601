/*
 * Writes a million numbered lines to a file, reads them back to add up their lengths without
 * newlines, and removes the file.
 */
#include <cstdio>
#include <fstream>
#include <string>

int main() {
    const char *name = "lines.txt";
    std::string text;
    long long letters = 0;
    std::ofstream output(name);
    for( long long i = 1; i <= 1000000; i++ ) output << "This is line " << i << '\n';
    // Buffered lines must be in the file before it is read.
    output.close();
    std::ifstream input(name);
    while( std::getline(input, text) ) letters += text.size();
    input.close();
    std::remove(name);
    std::printf(" %lld\n", letters);
}
