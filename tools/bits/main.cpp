#include "tools/bits/Bits.h"

// bits [NAME]: with a name, or the beginning of one, every call of these functions is printed too.
int main(int argc, char** argv) {
    Varnis::Bits bits(argc > 1 ? argv[1] : "");
    Varnis::ShapesBits(bits);
}
