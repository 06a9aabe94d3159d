#include "framework/reflect/ReflectAssembly.h"

#include "framework/reflect/xml/Xml.schema.h"

namespace Varnis {

const Assembly& ReflectAssembly() {
    static const auto& assembly = *new Assembly("framework/reflect", {XmlTypes()});
    return assembly;
}

}  // namespace Varnis
