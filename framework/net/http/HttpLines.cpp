/*
 * Reads lines byte by byte, so nothing behind the line break is taken from the stream and a body
 * can be read from there.
 */
#include "framework/net/http/HttpLines.h"

#include <algorithm>

#include "framework/core/base/Exceptions.h"

namespace Varnis::Http {

std::string TakeLine(IO::Stream& input) {
    std::string line;
    while (!line.ends_with("\r\n")) {
        const int byte = input.ReadByte();
        if (byte < 0) break;
        // The 2 is for the line break: 65536 + 2 = 65538 bytes may be collected, and one more
        // raises.
        if (line.size() == MaxLine + 2) throw InvalidDataException("A line of an HTTP response is too long.");
        // Bytes outside ASCII become '?'.
        line += byte < 0x80 ? static_cast<char>(byte) : '?';
    }
    return line;
}

std::string ReadWholeLine(IO::Stream& input) {
    std::string line = TakeLine(input);
    if (!line.ends_with("\r\n")) throw EOFException("EOF of stream");
    line.resize(line.size() - 2);
    return line;
}

}  // namespace Varnis::Http
