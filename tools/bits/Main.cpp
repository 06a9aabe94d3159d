#include "tools/bits/Bits.h"

// bits [NAME]: a hash for each function, or all calls of those whose names begin with NAME.
int main(int argc, char** argv) {
    Varnis::Bits bits(argc > 1 ? argv[1] : "");
    Varnis::GemoBits(bits);
    Varnis::ShapesBits(bits);
    Varnis::ValuesBits(bits);
    Varnis::VolumesBits(bits);
}
