#include "zone/data/ZoneDataAssembly.h"

#include "zone/data/All.schema.h"
#include "zone/data/ZoneDataFactory.h"

namespace Orbel::Data {

const Varnis::Assembly& ZoneDataAssembly() {
    static const auto& assembly = *new Varnis::Assembly(
        "zone/data", {Varnis::ZoneDataTypes(), Varnis::Types<SimpleDataFactory, TarvoDataFactory>});
    return assembly;
}

}  // namespace Orbel::Data
