/*
 * Runs the four areas through one Bits object, which prints a hash for each function and, if a
 * name is given, the single calls too.
 */
#include "framework/core/util/Help.h"
#include "tools/bits/Bits.h"

constexpr std::string_view Usage =
    R"(bits           a hash for each function; every build has to give the same
bits NAME      all calls of those whose names begin so
)";

int main(int argc, char** argv) {
    if (Varnis::ShowsHelp(argc, argv, Usage)) return 0;
    Varnis::Bits bits(argc > 1 ? argv[1] : "");
    Varnis::GemoBits(bits);
    Varnis::ShapesBits(bits);
    Varnis::ValuesBits(bits);
    Varnis::VolumesBits(bits);
}
