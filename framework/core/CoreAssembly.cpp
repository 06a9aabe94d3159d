#include "framework/core/CoreAssembly.h"

#include "framework/core/collections/Clone.h"
#include "framework/core/components/IDataSyncComponent.h"
#include "framework/core/diag/Statistics.schema.h"
#include "framework/core/log/LoggerLevel.schema.h"
#include "framework/core/types/ITextual.h"
#include "framework/core/util/SerialData.h"

namespace Varnis {

const Assembly& CoreAssembly() {
    static const auto& assembly = *new Assembly(
        "framework/core", {LoggerLevelTypes(), StatisticsTypes(),
                           Types<ITextual, ICloneable, SerialData, Components::IDataSyncComponent>});
    return assembly;
}

}  // namespace Varnis
