#include "tools/objects/MakeParty.h"

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/types/ContainerTypes.h"

using namespace Varnis;
using namespace Tools::Objects;

namespace {

template <class T>
Ref<ArrayList<T>> ListOf(std::initializer_list<T> elements) {
    return MakeRef<ArrayList<T>>(elements);
}

Ref<Racer> MakeRacer(Text name, DateTime arrived, std::initializer_list<Medal> medals, Place start) {
    const auto racer = MakeRef<Racer>();
    racer->name = std::move(name);
    racer->arrived = arrived;
    racer->medals = ListOf(medals);
    racer->start = start;
    return racer;
}

}  // namespace

Ref<Party> MakeParty() {
    const auto judge = MakeRef<Judge>();
    judge->name = "Ζωή";
    judge->arrived = DateTime(2024, 12, 31, 19, 30);
    judge->whistle = u'♫';

    const auto ana = MakeRacer("Ana \"the Fox\"", DateTime(2024, 12, 31, 20, 15, 0, 250, DateTimeKind::Utc),
                               {Medal::Gold, Medal::None, Medal::Silver}, {0.5F, -2});
    ana->rival = MakeRacer("Юрий", DateTime(2024, 12, 31, 20, 45), {}, {1.5F, -2});

    const auto song = MakeRef<Song>();
    song->Title = "晚安\n<good night> & bye";
    song->Seconds = 214;

    const auto board = MakeRef<Array2D<std::int32_t>>(2, 3);
    for (int square = 0; std::int32_t & cell : *board) cell = ++square;

    const auto party = MakeRef<Party>();
    party->title = "New Year's race";
    party->motto = nullptr;
    party->remark = "";
    party->host = judge;
    party->guests = ListOf<Ref<Guest>>({ana, nullptr});
    party->cheers = ArrayOf<Text>({"加油！", "¡Olé!\r\n\t¡Olé! 🎉", "", nullptr});
    party->points = MakeRef<HashMap<Text, std::int32_t>>();
    party->points->Add("Юрий", -7);
    party->points->Add("Ana", 12);
    party->lasts = TimeSpan::FromHours(5) + TimeSpan(1'234'567);
    party->weather = Weather::Sun | Weather::Wind;
    party->photo = ArrayOf<std::uint8_t>({0xFF, 0xD8, 0x00, 0x7F});
    party->poster = nullptr;
    party->extras = MakeRef<HashMap<Text, Value>>();
    party->extras->Add("board", board);
    party->extras->Add("song", song);
    party->extras->Add("stage", Place{3, 4});
    party->extras->Add("wishes", std::int64_t{8'000'000'000});
    return party;
}
