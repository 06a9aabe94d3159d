/*
 * Checks how packages are found by address, created from and removed, and that a damaged
 * descriptor leaves nothing behind. SetUp loads a small package called Test, and the last test
 * adds its descriptor again by hand, whole and damaged.
 */
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

class PackagesTest : public UiTest {
protected:
    void SetUp() override {
        Load(
            {{"card.txt",
              "Kind: label\nSize: 40 30\nAddress: 5ufu3m\nNotes: 20,65\nControllers:\n  state: on off\n"},
             {"face.svg",
              R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8" viewBox="0 0 8 8" data-address="9xkq"/>)"},
             {"row.txt", "Size: 90 30\nChildren:\n  card: label\n    Item: card\n    Shows: state off\n"}});
    }
};

TEST_F(PackagesTest, ItemsHaveASecondAddress) {
    Packages& packages = root->Packages();
    EXPECT_EQ(packages.Create("ui://5ufu3m")->Address(), "ui://Test/card");
    EXPECT_EQ(packages.Create("ui://5ufu3m")->Notes(), "20,65");
    EXPECT_EQ(packages.FindPicture("ui://9xkq"), packages.FindPicture("ui://Test/face"));
    // Removing the package must also drop the second addresses of its items.
    packages.Remove("Test");
    EXPECT_FALSE(packages.Create("ui://5ufu3m"));
}

TEST_F(PackagesTest, ASourceChoosesThePagesOfWhatIsInIt) {
    const auto row = Show("row");
    // The first page is "on", so "off" can only come from the Shows line in the row.
    EXPECT_EQ(row->Child<Component>("card")->Controller("state")->SelectedPage(), "off");
}

// Descriptors come over the network, so they may be damaged.
TEST_F(PackagesTest, ABrokenDescriptorAddsNothing) {
    root->Packages().Remove("Test");
    const auto load = [](const std::string&, const std::string&) {
        return Varnis::Task<std::shared_ptr<Engine::Asset>>::FromResult(nullptr);
    };
    // Every shorter beginning of the descriptor, the empty one included, must be refused.
    for (std::size_t size = 0; size < descriptor.size(); ++size) {
        EXPECT_THROW(root->Packages().Add(std::span(descriptor).first(size), "Test", load),
                     Varnis::FormatException);
        EXPECT_EQ(root->Packages().AddressOf("Test", "card"), "");
        std::vector<std::uint8_t> broken = descriptor;
        // Turns all bits of one byte. The result may still be readable, so both outcomes are
        // allowed, but a failure must not leave items.
        broken[size] ^= 0xFF;
        try {
            root->Packages().Add(broken, "Test", load);
            // The damage may have hit the name, so the package is removed by the name that the
            // broken bytes give.
            root->Packages().Remove(ReadPackage(broken).Name);
        } catch (const Varnis::FormatException&) {
            EXPECT_EQ(root->Packages().AddressOf("Test", "card"), "");
        }
    }
    root->Packages().Add(descriptor, "Test", load);
    EXPECT_EQ(root->Packages().AddressOf("Test", "card"), "ui://Test/card");
}

}  // namespace
}  // namespace Kui
