/*
 * Builds three million six-letter words, compares each with the one before, and collects them in a
 * text that is searched and cut back whenever it passes 600 characters.
 */
#include <cstdio>
#include <string>

int main() {
    std::string text, word, previous;
    long long found = 0, larger = 0, letters = 0;
    for( long long i = 1; i <= 3000000; i++ ) {
        word = std::string("item") + char('a' + i % 26) + char('a' + i % 7);
        if( word > previous ) larger++;
        previous = word;
        text += word;
        if( text.size() > 600 ) {
            if( text.find("itemzg") != std::string::npos ) found++;
            letters += text.size();
            // Twenty characters remain, and the text grows again from there.
            text = text.substr(299, 20);
        }
    }
    std::printf(" %lld %lld %lld\n", larger, found, letters);
}
