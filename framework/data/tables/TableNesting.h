#pragma once

#include "framework/core/base/DepthLimit.h"
#include "framework/core/base/Exceptions.h"

namespace Varnis {

// Ends the conversion of a Lua table that contains itself, or that contains so many tables that the
// conversion would take for ever.
class TableNesting {
public:
    // Exists while one table is converted. Raises an Exception for a table that is nested too deeply, or is
    // one too many.
    class Level {
    public:
        explicit Level(TableNesting& nesting) : nesting_(nesting) {
            if (nesting.depth_ == DepthLimit) throw Exception(NestingOverflow("tables"));
            if (++nesting.count_ > MostTables) throw Exception("Too many tables in one value");
            ++nesting.depth_;
        }
        ~Level() { --nesting_.depth_; }
        Level(const Level&) = delete;
        Level& operator=(const Level&) = delete;

    private:
        TableNesting& nesting_;
    };

private:
    static constexpr int MostTables = 100'000;

    int depth_ = 0;
    int count_ = 0;
};

}  // namespace Varnis
