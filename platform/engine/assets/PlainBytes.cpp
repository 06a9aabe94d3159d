#include "platform/engine/assets/PlainBytes.h"

#include "platform/engine/scene/Fields.h"

namespace Engine {

void PlainBytes::Describe(Fields& fields) {
    fields("bytes", Bytes);
}

}  // namespace Engine
