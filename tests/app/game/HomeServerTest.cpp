#include <gtest/gtest.h>

#include "app/game/HomeServer.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Quen {
namespace {

// Both would write into one file, and neither would know what is there.
TEST(HomeServer, HasItsPlayersAlone) {
    const TempFolder folder;
    const HomeServer::Settings settings{.Folder = folder.Path(), .HasClientHome = false};
    {
        const HomeServer first(settings);
        EXPECT_THROW(const HomeServer second(settings), Varnis::IO::FileInUseException);
    }
    const HomeServer next(settings);
}

}  // namespace
}  // namespace Quen
