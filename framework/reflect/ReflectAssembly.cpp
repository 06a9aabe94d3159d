#include "framework/reflect/ReflectAssembly.h"

#include "framework/reflect/geometry/GeometryTypes.h"
#include "framework/reflect/xml/Xml.schema.h"

namespace Varnis {

const Assembly& ReflectAssembly() {
    static const auto& assembly = *new Assembly("framework/reflect", {GeometryStructs(), XmlTypes()});
    return assembly;
}

}  // namespace Varnis
