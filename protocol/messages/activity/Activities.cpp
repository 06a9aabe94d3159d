/*
 * Builds the sources of items and the container of activity data with their maps in place, so that
 * code can fill them without a check for null.
 */
#include <utility>

#include "framework/core/collections/HashMap.h"
#include "framework/core/util/NumberText.h"
#include "protocol/messages/activity/Activities.schema.h"

using namespace Varnis;

namespace Kavra::Data {

Source::Source(Text sourceType, Source_ESourceType type, Text sourceUuid)
    : SourceType(std::move(sourceType)),
      Type(type),
      SourceUuid(std::move(sourceUuid)),
      Params(MakeRef<HashMap<Text, Text>>()) {}

Source::Source(Text sourceType) : Source(std::move(sourceType), Source_ESourceType::None, "") {}

// A map of its own: what the caller puts in does not reach this source. Params must not be null.
Ref<HashMap<Text, Text>> Source::CloneParam() const {
    return MakeRef<HashMap<Text, Text>>(*Params);
}

CustomSource::CustomSource(Text sourceType, Text itemName, Text itemID, std::int32_t itemCount,
                           const Ref<HashMap<Text, Text>>& ext, Source_ESourceType type, Text sourceUUID)
    : Source(std::move(sourceType), type, std::move(sourceUUID)),
      itemName(itemName),
      itemID(itemID),
      itemCount(itemCount) {
    // The names here mean the parameters, not the fields. The fields got copies above, so the
    // texts can be moved now.
    Params->Put("itemName", std::move(itemName));
    Params->Put("itemID", std::move(itemID));
    Params->Put("itemCount", ToText(itemCount));
    // Later changes to the caller's map do not show here; null becomes an empty map.
    Ext = ext != nullptr ? MakeRef<HashMap<Text, Text>>(*ext) : MakeRef<HashMap<Text, Text>>();
}

namespace Proto {

Ref<ActivityData> ActivityData::Create() {
    auto data = MakeRef<ActivityData>();
    data->ActivityInfoMap = MakeRef<HashMap<std::int32_t, Ref<ActivityInfo>>>();
    return data;
}

}  // namespace Proto

}  // namespace Kavra::Data
