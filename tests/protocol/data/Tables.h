/*
 * Stands in for the design tables with fixed rows, so that rooms and bots can be tested with known
 * numbers. The only match row has id 1 and the only random row id 2; other ids give null. Both
 * rows are public and handed out by reference, so a test can change them and the code under test
 * sees the change.
 */
#pragma once

#include "framework/core/collections/ArrayOf.h"
#include "protocol/data/IMatchTables.h"

// A few rows of the design tables.
class Tables : public Kavra::Data::IMatchTables {
public:
    // The rows are created by the initializers at the end of the class, which run before this
    // body.
    Tables() {
        using Varnis::ArrayOf;
        Info->Id = 1;
        Info->MatchCount = 4;
        Random->Id = 2;
        Random->Elo = ArrayOf({100, 200});
        Random->InsertAI = ArrayOf({0, 2, 3, 0});
        Random->WaitTime = ArrayOf({5, 5, 10, 20});
        Random->RankRange1 = ArrayOf({10, 20});
        Random->RankRange2 = ArrayOf({30, 40});
        Random->MatchMapId = ArrayOf({7, 8, 9});
    }

    Varnis::Ref<Kavra::Data::Table::Data::T_MatchInfo> GetMatchInfo(std::int32_t id) const override {
        return id == 1 ? Info : nullptr;
    }
    Varnis::Ref<Kavra::Data::Table::Data::MatchRandom> GetMatchRandom(std::int32_t id) const override {
        return id == 2 ? Random : nullptr;
    }
    // Id 8 has no maps, the others share one list.
    Varnis::Text GetRandomMaps(std::int32_t matchMapId) const override {
        return matchMapId == 8 ? Varnis::Text() : Varnis::Text("51|10;52|10");
    }
    // Only 52 is closed to AI, which leaves 51 from the list above.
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
