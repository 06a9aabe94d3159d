#include "framework/uikit/nodes/Slider.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

using enum Kavra::Data::SettingTypeEnum;

// How loud the music is now.
struct Ears final : Sound::ISpeakers {
    void Play(std::span<const Sound::Voice> voices, double) override {
        Music = 0;
        for (const Sound::Voice& voice : voices)
            if (voice.isLooping) Music = std::max(Music, voice.gain);
    }
    float Music = 0;
};

// The game on a phone, with what was on its disk.
class Phone : public Evening {
public:
    using Evening::player;
    using Evening::Tap;
    using Evening::Until;

    Phone(std::filesystem::path disk, std::shared_ptr<Ears> ears)
        : Evening({.persistentData = std::move(disk), .speakers = ears}, false), ears_(std::move(ears)) {
        LogIn("Ann");
    }

    void OpenSettings(int tab) {
        TapTo("btn_setting", UITag::Setting);
        Tap("Toggle/sortList/" + std::to_string(tab));
    }
    // Moves the focus to a setting's slider, and the slider to the left.
    void TurnDownByKeys(const std::string& slider) {
        const auto node = player->Find(slider);
        Until([&] {
            player->Strike(Window::Key::Tab);
            return Kui::Root::Current().Focus() == node;
        });
        for (int i = 0; i < 3; ++i) player->Strike(Window::Key::Left);
        Frame();
    }
    float Music() const { return ears_->Music; }
    // The volume of all effects, clicks among them.
    float Effects() { return application.Sounds().Mixer().Gain(Sound::Group::Effects); }
    bool Owns(std::int32_t phrase) const {
        return std::ranges::count(GameGlobal::LocalDataModule()->LoadQuickChat(), phrase) > 0;
    }
    // Expects all settings to be as the player has chosen them.
    void ExpectChoices() {
        EXPECT_EQ(application.Quality().Level, 1);
        EXPECT_EQ(application.Loop().FrameRate(), 60);
        EXPECT_EQ(GameGlobal::SettingOf(CameraAssist), 0);
        EXPECT_TRUE(Owns(7));
        EXPECT_FALSE(Owns(1));
        EXPECT_EQ(Effects(), 0);
        Until([&] { return Music() > 0 && Music() < 0.5F; });
    }

private:
    void TestBody() override {}

    const std::shared_ptr<Ears> ears_;
};

TEST(SettingTest, WorksAtOnceAndStaysWhenTheGameIsKilled) {
    const TempFolder disk;
    const auto ears = std::make_shared<Ears>();
    float music = 0;
    {
        Phone phone(disk / "alive", ears);
        phone.Until([&] { return phone.Music() == 1; });
        phone.OpenSettings(0);
        phone.Tap("st1/smooth");
        phone.Tap("st2/sixty");
        phone.Tap("st5/turn");
        phone.Tap("Toggle/sortList/1");
        phone.player->Drag("st7/slider2", {-40, 0});
        const float dragged = GameGlobal::SettingOf(BackgroundMusic);
        phone.TurnDownByKeys("st7/slider2");
        music = GameGlobal::SettingOf(BackgroundMusic);
        EXPECT_LT(music, dragged - 0.01F);
        phone.Tap("st8/turn");
        phone.Tap("no_chat_list/0");
        phone.Tap("owner_chat_list/0");
        phone.ExpectChoices();
        // The window is open, and nothing more is written.
        std::filesystem::copy(disk / "alive", disk / "killed", std::filesystem::copy_options::recursive);
    }
    Phone phone(disk / "killed", ears);
    phone.ExpectChoices();
    EXPECT_EQ(GameGlobal::SettingOf(BackgroundMusic), music);
    phone.OpenSettings(1);
    // Effects that were off come back with the volume that everybody has at first.
    phone.Tap("st8/turn");
    EXPECT_EQ(phone.Effects(), 1);
}

}  // namespace
}  // namespace Quen
