/*
 * Reads a value with UnionValueSerializer and writes it again through the streams of the port
 * codec, for CheckRewriting.
 */
#include "framework/data/value/UnionValueSerializer.h"
#include "fuzz/framework/io/Port.h"

using namespace Varnis;

void Try(std::string_view input) {
    CheckRewriting(input, [](std::string_view bytes) {
        return Samples::Port::Rewritten(bytes, UnionValueSerializer::ReadFromStream,
                                        UnionValueSerializer::WriteToStream);
    });
}
