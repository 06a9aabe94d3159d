#pragma once

#include <gtest/gtest.h>

#include "framework/uikit/MissingNames.h"

namespace Kui {

// Fails each test in which code looks for a node by a name that does not exist, unless the test takes that
// name from MissingNames. Including this in one file of a test program is enough.
class NamesCheck : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { MissingNames::Take(); }
    void OnTestEnd(const testing::TestInfo&) override {
        for (const MissingNames::Name& name : MissingNames::Take())
            ADD_FAILURE() << name.Window << ": " << name.Path << " (" << name.Kind << ")";
    }
};

inline const bool HasNamesCheck = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new NamesCheck());
    return true;
}();

}  // namespace Kui
