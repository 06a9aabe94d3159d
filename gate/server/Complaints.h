#pragma once

#include <cstdint>
#include <exception>
#include <map>
#include <string>
#include <utility>

#include "framework/core/log/Logger.h"

namespace Gate::Server {

// Logs what clients make go wrong. They can do so as often as they like, and must neither fill the disk nor
// keep the server busy: the first complaint of a kind tells where it happened, the next ones take a line
// each, and later ones are only counted.
class Complaints {
public:
    explicit Complaints(Varnis::Ref<Varnis::Log::Logger> log) : log_(std::move(log)) {}

    // `what` is the kind. The text of the error may differ each time.
    void Add(const std::string& what, const std::exception* error = nullptr);

private:
    const Varnis::Ref<Varnis::Log::Logger> log_;
    std::map<std::string, std::int64_t> counts_;
};

}  // namespace Gate::Server
