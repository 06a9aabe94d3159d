#pragma once

#include <initializer_list>

#include "framework/core/collections/ArrayND.h"
#include "protocol/data/IMatchTables.h"

// A few rows of the design tables.
class Tables : public Kavra::Data::IMatchTables {
public:
    static Varnis::Ref<Varnis::Array<std::int32_t>> Numbers(std::initializer_list<std::int32_t> numbers) {
        const auto array = Varnis::MakeRef<Varnis::Array<std::int32_t>>(static_cast<int>(numbers.size()));
        std::ranges::copy(numbers, array->AsSpan().begin());
        return array;
    }

    Tables() {
        Info->Id = 1;
        Info->MatchCount = 4;
        Random->Id = 2;
        Random->Elo = Numbers({100, 200});
        Random->InsertAI = Numbers({0, 2, 3, 0});
        Random->WaitTime = Numbers({5, 5, 10, 20});
        Random->RankRange1 = Numbers({10, 20});
        Random->RankRange2 = Numbers({30, 40});
        Random->MatchMapId = Numbers({7, 8, 9});
    }

    Varnis::Ref<Kavra::Data::Table::Data::T_MatchInfo> GetMatchInfo(std::int32_t id) const override {
        return id == 1 ? Info : nullptr;
    }
    Varnis::Ref<Kavra::Data::Table::Data::MatchRandom> GetMatchRandom(std::int32_t id) const override {
        return id == 2 ? Random : nullptr;
    }
    Varnis::Text GetRandomMaps(std::int32_t matchMapId) const override {
        return matchMapId == 8 ? Varnis::Text() : Varnis::Text("51|10;52|10");
    }
    bool IsForAI(std::int32_t mapId) const override { return mapId != 52; }
    Varnis::Ref<AvatarMap> GetRandomAvatar() const override {
        return Varnis::MakeRef<AvatarMap>(
            AvatarMap{{Kavra::Data::Table::Data::AvatarPart::Skeleton, 100'000u}});
    }
    Varnis::Text ServerRandomNameBySex(std::int32_t sex) const override { return sex == 0 ? "Ann" : "Bob"; }

    Varnis::Ref<Kavra::Data::Table::Data::T_MatchInfo> Info =
        Varnis::MakeRef<Kavra::Data::Table::Data::T_MatchInfo>();
    Varnis::Ref<Kavra::Data::Table::Data::MatchRandom> Random =
        Varnis::MakeRef<Kavra::Data::Table::Data::MatchRandom>();
};
