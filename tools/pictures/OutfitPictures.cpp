#include <array>
#include <deque>

#include "tools/pictures/CastSheet.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

namespace {

// All figures make the same moves, one row for each move. `height` is the middle of each row, in metres.
void DrawRows(const std::filesystem::path& file, float height, const std::vector<Actor>& moves) {
    Studio studio({.size = {1920, 1080}});
    CastSheet sheet(studio);
    const float part = 1 / static_cast<float>(moves.size());
    for (std::size_t i = 0; i < moves.size(); ++i) {
        Row row{.Part = {0, 1 - part * static_cast<float>(i + 1), 1, part},
                .Ground = "Ice",
                .Width = 13.4f,
                .Height = height};
        for (const Art::Wardrobe::Outfit& outfit : sheet.Outfits()) {
            Actor& actor = row.Actors.emplace_back(moves[i]);
            actor.Outfit = &outfit;
            actor.X = -5.75f + 1.64f * static_cast<float>(row.Actors.size() - 1);
        }
        sheet.Add(row);
    }
    studio.Save(file);
}

// The outfit of a figure after it has put on this part.
Art::Wardrobe::Outfit ChangedFor(const Art::Wardrobe::Part& part, const Art::Wardrobe::Outfit& before) {
    Art::Wardrobe::Outfit outfit{part.Name, {&part}};
    for (const Art::Wardrobe::Part* const other : before.Parts) {
        const bool isCovered = part.Slot == "Skeleton" &&
                               (other->Slot == "Hair" || other->Slot == "Body" || other->Slot == "Lower");
        if (other->Slot != part.Slot && !isCovered) outfit.Parts.push_back(other);
    }
    return outfit;
}

}  // namespace

void DrawClothes(const std::filesystem::path& file, std::string_view slot) {
    constexpr int rowHeight = 360;
    const Art::Wardrobe wardrobe("art/figures", Art::Palette("art/palette.txt"));
    const auto count =
        static_cast<int>(std::ranges::count(wardrobe.Parts(), slot, &Art::Wardrobe::Part::Slot));
    const int rows = (count + 1) / 2;
    Studio studio({.size = {1920, rows * rowHeight}});
    CastSheet sheet(studio);
    std::deque<Art::Wardrobe::Outfit> outfits;
    Row row{.Ground = "Ice", .Width = 15, .Height = 1.28f};
    const auto add = [&] {
        const float part = 1 / static_cast<float>(rows);
        row.Part = {0, 1 - part * static_cast<float>((outfits.size() + 1) / 2), 1, part};
        sheet.Add(row);
        row.Actors.clear();
    };
    for (const Art::Wardrobe::Part& part : sheet.Wardrobe().Parts()) {
        if (part.Slot != slot) continue;
        // The figures take turns, since all parts have to fit each other.
        outfits.push_back(ChangedFor(part, sheet.Outfits()[outfits.size() % sheet.Outfits().size()]));
        for (Actor actor : {Actor{.Degrees = 165},
                            {.Degrees = 90},
                            {.Degrees = 0},
                            {.Degrees = 25, .State = "Walk", .Time = 0.2f, .Speed = 6},
                            {.Degrees = 145, .State = "Jump"}}) {
            actor.Outfit = &outfits.back();
            actor.X = -6.75f + 1.5f * static_cast<float>(row.Actors.size());
            row.Actors.push_back(actor);
        }
        if (outfits.size() % 2 == 0) add();
    }
    if (!row.Actors.empty()) add();
    studio.Save(file);
}

void DrawOutfits(const std::filesystem::path& file) {
    Studio studio({.size = {1920, 1080}});
    CastSheet sheet(studio);
    // Front, back, and the view in a race on all kinds of ground.
    Row front{.Part = {0, 0.57f, 1, 0.43f}, .Ground = "LightWood", .Width = 10.4f, .Height = 1.05f};
    Row back = front;
    back.Part = {0, 0.14f, 1, 0.43f};
    std::array<Row, 4> race;
    constexpr std::array<std::string_view, 4> grounds{"Path", "Lawn", "Water", "Stone"};
    for (std::size_t i = 0; i < sheet.Outfits().size(); ++i) {
        const auto at = static_cast<float>(i);
        const Actor actor{.Outfit = &sheet.Outfits()[i], .X = -4.45f + 1.27f * at};
        front.Actors.push_back(actor);
        if (i % 4 == 1) front.Actors.back().State = "ShowShowFemale";
        back.Actors.push_back(actor);
        back.Actors.back().Degrees = 0;
        for (const std::size_t ground : {i / 4, 2 + (i + 6) % 8 / 4}) {
            std::vector<Actor>& actors = race[ground].Actors;
            actors.push_back({.Outfit = actor.Outfit,
                              .X = -5.5f + 3.6f * static_cast<float>(actors.size()),
                              .Degrees = 0,
                              .State = "Walk",
                              .Time = 0.29f * at,
                              .Speed = 6});
        }
    }
    sheet.Add(front);
    sheet.Add(back);
    for (std::size_t i = 0; i < race.size(); ++i) {
        race[i].Part = {0.25f * static_cast<float>(i), 0, 0.25f, 0.14f};
        race[i].Ground = grounds[i];
        race[i].Width = 15.2f;
        race[i].Slope = 0.3f;
        race[i].Detail = Art::Detail::Low;
        sheet.Add(race[i]);
    }
    studio.Save(file);
}

void DrawMoves(const std::filesystem::path& file) {
    DrawRows(file, 1.15f,
             {{.Degrees = 145, .State = "Walk", .Time = 0.2f, .Speed = 1.8f},
              {.Degrees = 145, .State = "Jump"},
              {.Degrees = 145, .State = "HitMove"}});
}

void DrawShows(const std::filesystem::path& file) {
    DrawRows(file, 1.35f,
             {{.Degrees = 145, .State = "ShowWinMale", .Time = 0.25f},
              {.Degrees = 20, .State = "ShowWinFemale", .Time = 0.4f},
              {.Degrees = 145, .State = "ShowLoseMale"}});
}

}  // namespace Pictures
