/*
 * Reads the little-endian fields before the trunks. The M3ZHeaderMeta constructor calls it first,
 * because `version` and `trunkCount` decide how the trunks are read.
 */
#include "framework/gui/m3z/M3ZHeaderMeta.h"

#include "framework/core/base/Exceptions.h"
#include "framework/io/stream/FixedEdian.h"

namespace Varnis::GUI::M3Z {

using IO::LittleEdian;

void M3ZFields::Read(IO::Stream& data) {
    header = LittleEdian::GetU32(data);
    if (header != M3Z_HEADER) throw InvalidDataException("Invalid M3Z data");
    version = LittleEdian::GetU32(data);
    srcWidth = LittleEdian::GetS32(data);
    srcHeight = LittleEdian::GetS32(data);
    srcHasAlpha = LittleEdian::GetBool(data);
    if (version == M3Z_EXTENDED) extUTFData = LittleEdian::GetUTF(data);
    trunkCount = LittleEdian::GetS32(data);
    // A negative count would skip the constructor's loop and pass for a container without trunks.
    if (trunkCount < 0) throw EOFException("EOF of stream");
}

}  // namespace Varnis::GUI::M3Z
