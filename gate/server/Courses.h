#pragma once

#include <cstdint>
#include <future>
#include <map>
#include <optional>
#include <string>

#include "gate/server/Lobby.h"
#include "platform/lockstep/assets/AssetDatabase.h"
#include "tables/sheets/RaceRows.schema.h"

namespace Gate::Server {

// The courses of the battles, and what they say about time, so that nobody gets one that he cannot have run.
// They are read from the folder of the tables, on a thread of its own, from the first race on: whoever asks
// for them at its end waits for nothing.
class Courses {
public:
    using Row = Kavra::Data::Rows::Map;

    // Begins to read.
    explicit Courses(const Lobby& lobby);

    // The best runner at top speed, on the straight way from the start to the finish. A course without a
    // finish has no time at all.
    std::optional<Varnis::TimeSpan> Shortest(const Row& map) const;
    bool CanTake(const Row& map, std::int64_t milliseconds) const;

    struct Known {
        // All that battles consist of, as their clients have it.
        Lockstep::AssetDatabase Assets;
        // In milliseconds, by the name of the course.
        std::map<std::string, std::int64_t, std::less<>> Shortest;
    };
    // For other threads, which may wait for it.
    std::shared_future<Known> All() const { return known_; }

private:
    static Known Read(const Kavra::Data::GameDataManager& tables);

    const std::shared_future<Known> known_;
};

}  // namespace Gate::Server
