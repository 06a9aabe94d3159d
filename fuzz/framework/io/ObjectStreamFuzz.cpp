/*
 * Reads one object with GetObjAny and writes it again with PutObj, for CheckRewriting.
 */
#include "fuzz/framework/io/Port.h"

using namespace Varnis;

void Try(std::string_view input) {
    CheckRewriting(input, [](std::string_view bytes) {
        return Samples::Port::Rewritten(
            bytes, [](IO::IInputStream& from) { return from.GetObjAny(); },
            [](IO::IOutputStream& to, const Ref<Object>& object) { to.PutObj(object); });
    });
}
