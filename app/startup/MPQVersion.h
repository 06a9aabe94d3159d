#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/startup/StartupSettings.h"
#include "base/events/Event.h"
#include "framework/archive/MPQFileSystem.h"
#include "framework/archive/updater/MPQUpdater.h"
#include "framework/core/base/Ref.h"
#include "framework/core/collections/HashMap.h"
#include "framework/sdk/SDKEventData.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/Widgets.h"

namespace Quen {

// The screen of the first scene. It brings the archives of the game up to date, mounts them and loads the
// second scene. These follow each other:
//
//     configuration.json, which names the update server
//     the player's consent to the publisher's privacy terms
//     on Android, the first time: a copy of what the app's package carries
//     the update, with its progress
//
// A failure is shown as a text, with the button to try again. Main thread only.
class MPQVersion final : public Engine::Component, public Varnis::ListenerOwner {
public:
    using Component::Component;

    static constexpr std::string_view StatusString_Downloading = "下载中:";
    static constexpr std::string_view StatusString_Unzipping = "解压中:";
    static constexpr std::string_view StatusString_Done = "更新完成";
    struct StateTexts {
        std::string_view Downloading;
        std::string_view Unzipping;
        std::string_view Done;
        std::string_view Full;  // with the number of missing megabytes
    };
    static constexpr StateTexts Chinese{StatusString_Downloading, StatusString_Unzipping, StatusString_Done,
                                        "磁盘再腾出 {0} MB，就能继续更新。"};
    static constexpr StateTexts English{"Downloading:", "Unpacking:", "Up to date",
                                        "Free {0} MB on the disk, and it goes on."};

    // ---- What the scene sets before the first update. It may leave out any widget.

    Engine::Handle<Engine::RawImage> m_Bg;
    Engine::Handle<Engine::TextLine> m_Content;
    Engine::Handle<Engine::TextLine> m_State;
    Engine::Handle<Engine::TextLine> m_Mbps;
    Engine::Handle<Engine::Slider> m_Progress;
    Engine::Handle<Engine::Button> m_Btn;
    Engine::Handle<Engine::Button> m_BtnRetry;

    // Whether resources are read from the archives, see PathIndexer.
    bool UseMPQ = false;
    // Whether the app's package has the archive `mpqName`, and the list of its release.
    bool IsFullPackage = false;
    std::string mpqName;
    StateTexts States = Chinese;

    // ----

    // The contents of configuration.json; null when it is missing or broken.
    using JsonObject = Varnis::HashMap<Varnis::Text, Varnis::Value>;
    inline static Varnis::Ref<JsonObject> GlobalConfig;
    // A value in it as text. Empty when there is none.
    static std::string Setting(std::string_view name);

    // Begins the update anew, with a new updater.
    void StartDownload();

    // ---- The update, once it has begun

    // From 0 to 1; 0 while the total is not known.
    float DownloadPercent() const;
    float UnzipPercent() const;
    // Bytes per second, as "1.5M".
    std::string DownloadSpeed() const;
    std::string UnzipSpeed() const;
    Varnis::Text CurrentDownloadName() const { return updater_->CurrentDownloadFile(); }
    Varnis::Text CurrentUnzipName() const { return updater_->CurrentUnzipFile(); }

private:
    using MPQUpdater = Varnis::MPQ::Updater::MPQUpdater;
    using MPQUpdaterEvent = Varnis::MPQ::Updater::MPQUpdaterEvent;

    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    // These are called in this order.
    void InitComponents();
    Engine::StepRoutine LoadBackground();
    Engine::StepRoutine LoadConfig();
    void AskForConsent();
    void OnPrivacyApply(const Varnis::Ref<Global::Common::SDK::SDKEventArgs>& args);
    void StartCheckDownload();
    Engine::StepRoutine DoCopy(std::string folder);
    void StartDown();
    void CheckUpdate();
    void StartRun();
    void OnUpdateEvent(MPQUpdater& sender, const MPQUpdaterEvent& e);
    void Mount();

    void UpdateInfo();
    void ShowProgress(float progress, std::string_view state, const std::string& bytes);
    // Shows a text and the button to try again. The next click on it also calls `retry`.
    void ShowFailure(const std::string& text, std::function<void()> retry = nullptr);

    std::string cdn_ = StartupSettings::UpdateServer;
    std::string gmt_ = StartupSettings::ContentServer;
    std::string UpdateVersionURL_ = StartupSettings::UpdateServer;
    std::string router_;

    Varnis::Ref<MPQUpdater> updater_;  // null until the update begins
    Varnis::Ref<Varnis::MPQ::MPQFileSystem> filesystem_;

    Engine::StepRoutine copy_;
    std::vector<Varnis::Subscription> retryActions_;
    Varnis::Subscription retryOnce_;
    // The texts tell why the update does not go on, so no progress replaces them.
    bool isStopped_ = false;
    bool waitsForSpace_ = false;
    double lastStart_ = 0;
};

}  // namespace Quen
