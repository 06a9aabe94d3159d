#pragma once

#include "framework/core/types/Value.h"
#include "framework/core/util/Random.h"

// Fills objects of any type through their descriptions.
class Filler {
public:
    enum class Content { Random, Null, Empty };

    // `types` are used for fields that name only a base or an interface.
    explicit Filler(std::vector<const Varnis::TypeInfo*> types) : types_(std::move(types)) {}

    Varnis::Ref<Varnis::Object> Make(const Varnis::TypeInfo& type, Content content);

private:
    void Fill(const Varnis::TypeInfo& type, const Varnis::Value& object, Content content, int depth);
    Varnis::Value MakeValue(const Varnis::TypeInfo& type, Content content, int depth, bool isRaw);
    Varnis::Value MakeRandom(const Varnis::TypeInfo& type, int depth, bool isRaw);
    Varnis::Value MakeContainer(const Varnis::TypeInfo& type, Content content, int depth, bool isRaw);
    Varnis::Value MakeObject(const Varnis::TypeInfo& place, int depth, bool isRaw);
    std::uint64_t Bits();

    std::vector<const Varnis::TypeInfo*> types_;
    Varnis::Random random_{1};
};
