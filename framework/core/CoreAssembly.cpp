#include "framework/core/CoreAssembly.h"

#include "framework/core/components/IDataSyncComponent.h"
#include "framework/core/diag/Statistics.schema.h"
#include "framework/core/log/LoggerLevel.schema.h"
#include "framework/core/util/SerialData.h"

namespace Varnis {

const Assembly& CoreAssembly() {
    static const auto& assembly = *new Assembly(
        "framework/core",
        {LoggerLevelTypes(), StatisticsTypes(), Types<SerialData, Components::IDataSyncComponent>});
    return assembly;
}

}  // namespace Varnis
