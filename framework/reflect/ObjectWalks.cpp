#include "framework/reflect/ObjectWalks.h"

#include <string>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/base/Exceptions.h"

namespace Varnis::PropertyUtil {

namespace {

using Visit = std::function<WalkStep(const Value& owner, const MemberKey& key, const Value& value)>;

void Walk(const Value& data, const Visit& visit, int depth) {
    ForEachPart(data, [&](const MemberKey& key, const Value& part) {
        if (depth == DepthLimit) throw Exception(NestingOverflow());
        const WalkStep step = visit(data, key, part);
        if (step == WalkStep::Into) Walk(part, visit, depth + 1);
        return step == WalkStep::Out;
    });
}

}  // namespace

void WalkObjects(const Value& data, const Visit& visit) {
    Walk(data, visit, 1);
}

void CollectFieldValues(const Value& data, const CollectFieldValue& action) {
    WalkObjects(data, [&](const Value& owner, const MemberKey& key, const Value& value) {
        const bool isEnd = action(owner, key, value);
        return isEnd && key.Member != nullptr ? WalkStep::Out : WalkStep::Into;
    });
}

}  // namespace Varnis::PropertyUtil
