#pragma once

#include "framework/core/base/DepthLimit.h"
#include "framework/core/base/Exceptions.h"

namespace Varnis {

// Ends the conversion of a table that contains itself, or one that contains the same tables again and again,
// which would take for ever.
class TableNesting {
public:
    // Stands around the conversion of each table. The table that is too much raises an Exception.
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
