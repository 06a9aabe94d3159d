/*
 * Tests rows of requirements held as parallel arrays, where entry i of key, minval and maxval
 * forms one requirement. The first character of the key picks a registered handler, which gets the
 * rest of the key and both bounds. The CheckRequire variants share this path through Check and
 * differ in how they treat empty keys and in what they return.
 */
#include "protocol/service/Require.h"

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Utf16.h"

using namespace Varnis;

namespace Kavra::Core {

namespace {

// For the columns type and text, which may be missing or shorter than key. The bounds are read
// without this test, so minval and maxval need an entry for each key that is checked.
template <class T>
bool Has(const Ref<Array<T>>& values, std::int32_t index) {
    return values != nullptr && index < values->Count();
}

bool IsOfKind(const Require::RequireData& data, std::int32_t index, Require::RType rType) {
    const std::int32_t kind = Has(data.type, index) ? (*data.type)[index] : 0;
    return rType == Require::RType::All || kind == static_cast<std::int32_t>(rType);
}

bool IsEmpty(const Text& key) {
    return key.IsNullOrEmpty() || key == "0";
}

}  // namespace

void Require::RegistHandler(const Text& key, CheckHandler handler) {
    try {
        map_.Add(key, std::move(handler));
    } catch (const std::exception& error) {
        throw Exception(Format("RegistHandler Error Key = [{0}] {1}", key, error.what()),
                        std::current_exception());
    }
}

bool Require::HasRequirements(const Ref<RequireData>& data) {
    return data != nullptr && data->key != nullptr && data->minval != nullptr && data->maxval != nullptr;
}

const Require::CheckHandler* Require::HandlerOf(std::string_view key) const {
    // Cuts by character, not by byte. For "L10" this looks up "L", and Check passes "10" to the
    // handler.
    return map_.Find(key.substr(0, FirstCharacter(key).size));
}

Require::RequireResult Require::Check(const RequireData& data, std::int32_t index) const {
    RequireResult result;
    result.key = (*data.key)[index];
    const std::string_view key = result.key;
    const CheckHandler* const handler = HandlerOf(key);
    if (handler == nullptr) {
        result.reason = "can not find require handler";
        return result;
    }
    result.minVal = (*data.minval)[index];
    result.maxVal = (*data.maxval)[index];
    std::tie(result.result, result.curVal) =
        (*handler)(key.substr(FirstCharacter(key).size), result.minVal, result.maxVal);
    if (Has(data.text, index)) result.reason = (*data.text)[index];
    return result;
}

bool Require::CheckRequire(const Ref<RequireData>& data, RType rType, Text& reason) const {
    reason = nullptr;
    if (!HasRequirements(data)) return true;
    for (std::int32_t i = 0; i < data->key->Count(); ++i) {
        if (!IsOfKind(*data, i, rType)) continue;
        const Text& key = (*data->key)[i];
        // Ends the whole check, while the other variants pass over empty keys and go on. An empty
        // key of another kind was skipped above and does not end it.
        if (IsEmpty(key)) return true;
        // Leaves before Check, so `reason` stays null here instead of naming the missing handler.
        if (HandlerOf(key) == nullptr) return false;
        const RequireResult result = Check(*data, i);
        if (result.result) continue;
        reason = result.reason;
        return false;
    }
    return true;
}

void Require::CheckRequire(const Ref<RequireData>& data, std::vector<RequireResult>& resultlist) const {
    if (!HasRequirements(data)) {
        resultlist.emplace_back().result = true;
        return;
    }
    for (std::int32_t i = 0; i < data->key->Count(); ++i)
        if (!IsEmpty((*data->key)[i])) resultlist.push_back(Check(*data, i));
}

Require::RequireResult Require::CheckRequire(const Ref<RequireData>& data, RType rType) const {
    // The blank result has `result` false, whereas the bool variant returns true for a row without
    // requirements.
    if (!HasRequirements(data)) return {};
    for (std::int32_t i = 0; i < data->key->Count(); ++i)
        if (IsOfKind(*data, i, rType) && !IsEmpty((*data->key)[i])) return Check(*data, i);
    return {};
}

}  // namespace Kavra::Core
