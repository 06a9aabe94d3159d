#pragma once

#include <array>
#include <cstdint>

#include "app/core/figures/Outfit.h"
#include "framework/core/collections/ArrayND.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Quen {

// An outfit that somebody changes, and what the other sex has on meanwhile. It is a value: a copy changes
// nothing but itself, so whoever tries something on has his own.
//
//     Dressing tried = OwnOutfit::Instance().Get();
//     tried.PutOn(103002);
//     ShowFigure(graph, tried.Worn());
//
// Both outfits are complete at any time: what is missing in a record, or belongs to the other sex there, is
// what new players of that sex wear. Ids that no table knows come from newer clients, and stay.
class Dressing {
public:
    using AvatarInfo = Kavra::Data::Info::AvatarInfo;

    explicit Dressing(const AvatarInfo& stored);

    // 0 for a girl, 1 for a boy.
    std::uint32_t Sex() const noexcept { return sex_; }
    // New maps, without the slots that are empty.
    Varnis::Ref<PartMap> Worn() const { return MapOf(outfits_.at(sex_)); }
    Varnis::Ref<PartMap> WornByOther() const { return MapOf(outfits_.at(1 - sex_)); }
    // 0 for nothing.
    std::uint32_t Worn(AvatarPart slot) const { return outfits_.at(sex_).at(static_cast<std::size_t>(slot)); }
    bool Wears(std::uint32_t id) const;
    // Whether there is such a piece for this sex.
    bool Fits(std::uint32_t id) const;

    // A whole outfit takes the place of all clothes; each piece but a face takes off a whole outfit. False
    // for one that does not fit, which changes nothing.
    bool PutOn(std::uint32_t id);
    // The same, but glasses and ears that are worn already come off.
    bool PutOnOrOff(std::uint32_t id);
    // All of an outfit, in the place of what that sex has on. It is dressed from now on.
    void Wear(const PartMap& outfit, std::uint32_t sex);
    void SwitchSex() noexcept { sex_ = 1 - sex_; }

    friend bool operator==(const Dressing&, const Dressing&) = default;

    // One outfit as ClientChangeAvatarRequest has it: all slots, also the empty ones, since the server adds
    // it to what it has stored.
    struct Parts {
        Varnis::Ref<Varnis::Array<AvatarPart>> Slots;
        Varnis::Ref<Varnis::Array<std::uint32_t>> Ids;
    };
    Parts ToSend() const { return PartsOf(outfits_.at(sex_)); }
    Parts OtherToSend() const { return PartsOf(outfits_.at(1 - sex_)); }

private:
    // By slot; 0 for nothing.
    using Outfit = std::array<std::uint32_t, static_cast<std::size_t>(AvatarPart::Max)>;

    static Outfit Complete(const Varnis::Ref<PartMap>& outfit, std::uint32_t sex);
    static Varnis::Ref<PartMap> MapOf(const Outfit& outfit);
    static Parts PartsOf(const Outfit& outfit);

    std::array<Outfit, 2> outfits_{};  // by sex
    std::uint32_t sex_ = 0;
};

}  // namespace Quen
