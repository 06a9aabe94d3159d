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

// The courses of the battles, and the shortest time that each can take, by which impossible results are
// refused. They are read from the folder of the tables on a thread of their own. That begins with the first
// race, so that they are there when it ends.
class Courses {
public:
    using Row = Kavra::Data::Rows::Map;

    // Begins to read the courses.
    explicit Courses(const Lobby& lobby);

    // How long the best runner takes at top speed, straight from the start to the finish. Nothing for a
    // course without a finish.
    std::optional<Varnis::TimeSpan> Shortest(const Row& map) const;
    bool CanTake(const Row& map, std::int64_t milliseconds) const;

    struct Known {
        // The assets of all battles, as clients have them.
        Lockstep::AssetDatabase Assets;
        // Milliseconds, by the name of the course.
        std::map<std::string, std::int64_t, std::less<>> Shortest;
    };
    // For other threads, which may wait until the courses are read.
    std::shared_future<Known> All() const { return known_; }

private:
    static Known Read(const Kavra::Data::GameDataManager& tables);

    const std::shared_future<Known> known_;
};

}  // namespace Gate::Server
