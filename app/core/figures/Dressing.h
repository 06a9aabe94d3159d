#pragma once

#include <array>
#include <cstdint>

#include "app/core/figures/Outfit.h"
#include "framework/core/collections/ArrayND.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Quen {

// An outfit that can be changed, and the one that the player wears when he changes his sex. It is a value:
// windows that try something on change a copy.
//
//     Dressing tried = OwnOutfit::Instance().Get();
//     tried.PutOn(103002);
//     ShowFigure(graph, tried.Worn());
//
// Both outfits are always complete: what is missing in a record, or belongs to the other sex, is replaced by
// what new players of that sex wear. Ids that are in no table come from newer clients, and are kept.
class Dressing {
public:
    using AvatarInfo = Kavra::Data::Info::AvatarInfo;

    explicit Dressing(const AvatarInfo& stored);

    // 0 for a girl, 1 for a boy.
    std::uint32_t Sex() const noexcept { return sex_; }
    // New maps, without empty slots.
    Varnis::Ref<PartMap> Worn() const { return MapOf(outfits_.at(sex_)); }
    Varnis::Ref<PartMap> WornByOther() const { return MapOf(outfits_.at(1 - sex_)); }
    // The id in a slot; 0 when the slot is empty.
    std::uint32_t Worn(AvatarPart slot) const { return outfits_.at(sex_).at(static_cast<std::size_t>(slot)); }
    bool Wears(std::uint32_t id) const;
    // Whether a piece with this id exists for the present sex.
    bool Fits(std::uint32_t id) const;

    // Puts a piece on. A whole outfit replaces all clothes, and each piece but a face takes off a whole
    // outfit. False, without a change, for a piece that does not fit.
    bool PutOn(std::uint32_t id);
    // Like PutOn, but takes off glasses and ears that are worn already.
    bool PutOnOrOff(std::uint32_t id);
    // Replaces all clothes of a sex by `outfit`, and makes that sex the present one.
    void Wear(const PartMap& outfit, std::uint32_t sex);
    void SwitchSex() noexcept { sex_ = 1 - sex_; }

    friend bool operator==(const Dressing&, const Dressing&) = default;

    // An outfit as ClientChangeAvatarRequest sends it. It has all slots, also empty ones, since the server
    // adds it to the stored outfit.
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
