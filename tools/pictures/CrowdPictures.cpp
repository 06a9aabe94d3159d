/*
 * Draws sheets of many figures: strangers in clothes chosen at random, and a range of animation
 * states shown by boys and girls in turn. Both functions build rows of actors, hand them to a
 * CastSheet and save the studio at the end. Actors point to their outfits and moves without owning
 * them, so these must stay where they are while the sheet is in use.
 */
#include <algorithm>
#include <array>

#include "framework/core/util/Random.h"
#include "tables/sheets/GameDataManager.h"
#include "tools/pictures/CastSheet.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

namespace {

using namespace Varnis;
using Art::Wardrobe;
using Kavra::Data::GameDataManager;
using Kavra::Data::Rows::AvatarPart;

// Chooses clothes at random.
class Lots {
public:
    // The number is the seed, so the same number and the same tables dress the same people again.
    explicit Lots(int number) : random_(static_cast<std::uint64_t>(number)) {}

    // Everybody has hair, a head and clothes. Every other one has glasses, and every third one something at
    // the ears.
    Wardrobe::Outfit Draw(const Wardrobe& wardrobe) {
        const auto worn = tables_.GetRandomAvatar(random_);
        // count_ is still this person's own number, beginning with 0. Person 0 gets both extras,
        // person 1 neither, person 2 glasses and person 3 something at the ears.
        if (count_ % 2 == 0) Add(*worn, AvatarPart::Glass);
        if (count_ % 3 == 0) Add(*worn, AvatarPart::Ear);
        Wardrobe::Outfit outfit{std::to_string(count_++), {}};
        for (const auto& [part, id] : *worn) {
            const std::string name(tables_.GetAvatarTemplate(id)->Resource);
            // A part that the wardrobe does not have is left out. The outfit keeps the address of
            // the part, so the wardrobe must outlive it.
            const auto found = std::ranges::find(wardrobe.Parts(), name, &Wardrobe::Part::Name);
            if (found != wardrobe.Parts().end()) outfit.Parts.push_back(&*found);
        }
        return outfit;
    }

private:
    void Add(GameDataManager::AvatarMap& worn, AvatarPart part) {
        const auto all = tables_.GetAvatarByPart(part, -1);
        // Counts down to the chosen row: if left is 2, the third row is added. Afterwards left is
        // negative, so no other row matches.
        std::int32_t left = random_.Next(all.Count());
        for (const auto& [id, row] : all)
            if (left-- == 0) worn.Add(part, id);
    }

    const GameDataManager tables_{nullptr, "data", true};
    Random random_;
    int count_ = 0;
};

}  // namespace

void DrawStrangers(const std::filesystem::path& file, int number) {
    constexpr int count = 24, inRow = 3, rows = count / inRow;
    constexpr float part = 1.0f / rows;
    Studio studio({.size = {1920, 2134}});
    CastSheet sheet(studio);
    Lots lots(number);
    std::vector<Wardrobe::Outfit> outfits;
    // The vector is filled before the actors take addresses from it, because growing could move
    // the outfits.
    for (int i = 0; i < count; ++i) outfits.push_back(lots.Draw(sheet.Wardrobe()));
    for (int i = 0; i < rows; ++i) {
        // A row takes an eighth of the height, with Y going from 0.875 for the first row down to 0
        // for the last.
        Row row{.Part = {0, 1 - part * static_cast<float>(i + 1), 1, part},
                .Ground = i % 2 == 0 ? "Ice" : "LightWood",
                .Width = 18,
                .Height = 1.12f};
        for (int n = 0; n < inRow; ++n)
            for (Actor actor : {Actor{.Degrees = 170},
                                {.Degrees = 10},
                                {.Degrees = 150, .State = "Walk", .Time = 0.1f, .Speed = 6},
                                {.Degrees = 25, .State = "Walk", .Time = 0.6f, .Speed = 6}}) {
                actor.Outfit = &outfits[static_cast<std::size_t>(i * inRow + n)];
                // The size before the actor is added is its place in the row. Twelve places run
                // from -8.25 to 8.25, so the row is centred on 0.
                actor.X = -8.25f + 1.5f * static_cast<float>(row.Actors.size());
                row.Actors.push_back(actor);
            }
        sheet.Add(row);
    }
    studio.Save(file);
}

void DrawHomeMoves(const std::filesystem::path& file) {
    constexpr std::array states = {"f_idle",     "f_idle1",    "f_idle2",    "f_idle3",    "f_Show",
                                   "Match_Walk", "Matching01", "Matching02", "Matching03", "MatchSuccessful"};
    constexpr float part = 2.0f / states.size();
    Studio studio({.size = {1920, 1334}});
    CastSheet sheet(studio);
    // Two states share a row, and its second half reads states[i + 1], so the number of states
    // must be even.
    for (std::size_t i = 0; i < states.size(); i += 2) {
        Row row{.Part = {0, 1 - part * static_cast<float>(i / 2 + 1), 1, part},
                .Ground = "Ice",
                .Width = 18,
                .Height = 1.2f};
        for (int n = 0; n < 12; ++n) {
            const bool isGirl = n % 2 == 1;
            // The first six figures show one state and the other six the next, at times from 0.1
            // to 0.9 in steps of 0.16.
            row.Actors.push_back({.Outfit = &sheet.Outfits()[isGirl ? 1 : 0],
                                  .X = -8.25f + 1.5f * static_cast<float>(n),
                                  .State = states[i + static_cast<std::size_t>(n / 6)],
                                  .Time = 0.1f + 0.16f * static_cast<float>(n % 6),
                                  .Moves = &(isGirl ? sheet.Moves().Girls() : sheet.Moves().Boys())});
        }
        sheet.Add(row);
    }
    studio.Save(file);
}

}  // namespace Pictures
