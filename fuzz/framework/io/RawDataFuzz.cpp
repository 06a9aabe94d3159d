/*
 * Reads one value with GetRawData and writes it again with PutRawData, for CheckRewriting.
 */
#include "fuzz/framework/io/Port.h"

using namespace Varnis;

void Try(std::string_view input) {
    CheckRewriting(input, [](std::string_view bytes) {
        return Samples::Port::Rewritten(
            bytes, [](IO::IInputStream& from) { return from.GetRawData(); },
            [](IO::IOutputStream& to, const Value& value) { to.PutRawData(value); });
    });
}
