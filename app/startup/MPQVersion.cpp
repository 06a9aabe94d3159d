#include "app/startup/MPQVersion.h"

#include <filesystem>

#include "app/startup/GlobalConfig.h"
#include "app/startup/GlobalInit.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/MeasureText.h"
#include "framework/core/util/OneLine.h"
#include "framework/engine/PathIndexer.h"
#include "framework/engine/driver/EngineDriver.h"
#include "framework/reflect/json/PlainJson.h"
#include "framework/sdk/SimpleSDK.h"
#include "platform/engine/Application.h"
#include "platform/engine/WebRequest.h"

namespace Quen {

namespace fs = std::filesystem;

using Engine::Application;
using Engine::WebRequest;
using Global::Common::SDK::SDKEventType;
using Global::Common::SDK::SimpleSDK;
using Kavra::Client::Engine::PathIndexer;
using Varnis::Format;
using Varnis::MPQ::MPQFileSystem;
using Varnis::MPQ::Updater::MPQUpdaterEventType;
using Varnis::MPQ::Updater::VERSION_FILE;

namespace {

constexpr int kSecondScene = 1;
// Between two attempts while the disk is full.
constexpr double kSecondsToNextTry = 5;
constexpr std::int64_t kMegabyte = 1024 * 1024;
constexpr std::size_t kLongestError = 200;

Engine::Log& Log() {
    return Application::Current().Log();
}

bool IsAndroid() {
    return Application::Current().Platform() == Engine::Platform::Android;
}

std::string TextOf(const Varnis::Value& json) {
    return json.IsNull() ? "" : Varnis::JsonUtil::TextOfJson(json);
}

std::string Bytes(std::int64_t count) {
    return Varnis::CUtils::ToBytesString(count, "#.##", true);
}

std::string Bytes(std::int64_t current, std::int64_t total) {
    return Bytes(current) + "/" + Bytes(total);
}

float Part(std::int64_t current, std::int64_t total) {
    return total > 0 ? static_cast<float>(current) / static_cast<float>(total) : 0;
}

void SetText(const Engine::Handle<Engine::TextLine>& widget, std::string text) {
    if (widget) widget->SetText(std::move(text));
}

// Shows the first line alone: a Wi-Fi may have answered with its login page, and the error has all of it.
void SetError(const Engine::Handle<Engine::TextLine>& widget, std::string_view error) {
    SetText(widget, Varnis::OneLine(error.substr(0, error.find('\n')), kLongestError));
}

void SetVisible(const Engine::Handle<Engine::Button>& widget, bool visible) {
    if (widget) widget->SetVisible(visible);
}

}  // namespace

// ---- The way to the update

void MPQVersion::OnStart() {
    GlobalInit::Init();
    PathIndexer::Init(UseMPQ);
    router_ = "/mpq/" + (PathIndexer::PlatformStr.empty() ? "windows" : PathIndexer::PlatformStr) + "/";
    filesystem_ = Varnis::MakeRef<MPQFileSystem>();
    InitComponents();
    Routines().Start(LoadConfig());
}

void MPQVersion::InitComponents() {
    Routines().Start(LoadBackground());
}

Engine::StepRoutine MPQVersion::LoadBackground() {
    const std::string address = (IsAndroid() ? "jar:file://" : "file://") +
                                Application::Current().PackagedDataPath() + "/Update/dl_bg.jpg";
    const auto request = WebRequest::GetPicture(address);
    co_yield request;
    if (const auto picture = request->Texture()) {
        if (m_Bg) m_Bg->SetPicture(picture);
    } else {
        Log().Warning(Format("加载包内更新界面失败，URL：{0}，code：{1}", address, request->ResponseCode()));
    }
}

Engine::StepRoutine MPQVersion::LoadConfig() {
    const auto request = WebRequest::Get(Application::Current().PackagedDataPath() + "/configuration.json");
    co_yield request;
    const std::string& text = request->Text();
    Log().Information("------------- load config -------------\n" +
                      Global::Common::GlobalConfig::WithoutKeys(text));
    GlobalConfig = nullptr;
    try {
        if (!text.empty()) {
            GlobalConfig =
                Varnis::JsonUtil::ContainerOfJson<JsonObject>(Varnis::JsonUtil::FromPlainJson(text));
        }
    } catch (const std::exception& error) {
        Log().Error(error.what());
    }
    AskForConsent();
}

std::string MPQVersion::Setting(std::string_view name) {
    const Varnis::Value* const value = GlobalConfig ? GlobalConfig->Find(name) : nullptr;
    return value && !value->IsNull() ? Varnis::JsonUtil::TextOfJson(*value) : "";
}

void MPQVersion::AskForConsent() {
    try {
        SimpleSDK& sdk = SimpleSDK::Instance();
        if (!sdk.PrivacyApplied()) {
            sdk.Subscribe(SDKEventType::PrivacyApply,
                          Global::Common::SDK::EventCallback::Of<&MPQVersion::OnPrivacyApply>(this));
            return;
        }
    } catch (const std::exception& error) {
        ShowFailure(error.what(), [this] { AskForConsent(); });
        return;
    }
    StartCheckDownload();
}

void MPQVersion::OnPrivacyApply(const Varnis::Ref<Global::Common::SDK::SDKEventArgs>&) {
    StartCheckDownload();
}

void MPQVersion::StartCheckDownload() {
    // The publisher may tell of the consent twice.
    if (!copy_.HasEnded()) return;
    const fs::path folder = fs::path(Application::Current().PersistentDataPath()) / "mpq" / "android";
    std::error_code ignored;
    if (IsAndroid() && IsFullPackage && !fs::exists(folder, ignored)) {
        copy_ = Routines().Start(DoCopy(folder));
    } else {
        StartDown();
    }
}

Engine::StepRoutine MPQVersion::DoCopy(std::string folder) {
    struct Part {
        std::string name;
        std::string_view begin;
        std::string_view end;
    };
    const Part parts[] = {{std::string(VERSION_FILE), "开始写入update_version", "开始写入update_version完成"},
                          {mpqName, "开始写入mpq", "写入mpq"}};
    try {
        fs::create_directories(folder);
        for (const Part& part : parts) {
            Log().Information(std::string(part.begin));
            const fs::path file = fs::path(folder) / part.name;
            const auto request = WebRequest::Download(
                Application::Current().PackagedDataPath() + "/mpq/android/" + part.name, file);
            co_yield request;
            // What the package lacks is downloaded later.
            if (request->ResponseCode() == 404) continue;
            if (!request->Error().empty()) throw Varnis::IOException(request->Error());
            Log().Information(std::string(part.end));
        }
    } catch (const std::exception& error) {
        ShowFailure(error.what(), [this] { StartDown(); });
        co_return;
    }
    StartDown();
}

void MPQVersion::StartDown() {
    try {
        CheckUpdate();
    } catch (const std::exception& error) {
        Log().Error(error.what());
    }
    Log().Information("cdn: " + cdn_ + "\n\tupdate_url: " + UpdateVersionURL_ + "\n\tgmt: " + gmt_);
    if (m_BtnRetry) retryActions_.push_back(m_BtnRetry->OnClick([this] { StartDownload(); }));
    StartDownload();
}

void MPQVersion::CheckUpdate() {
    gmt_ = Varnis::JsonUtil::TextOfJson((*GlobalConfig)["gmt_url"]);
    cdn_ = TextOf((*GlobalConfig)["update_url"]) + "/" + TextOf((*GlobalConfig)["version"]);
    UpdateVersionURL_ = cdn_;
}

// ---- The update

void MPQVersion::StartDownload() {
    const Application& application = Application::Current();
    const std::string list = UpdateVersionURL_ + router_ + std::string(VERSION_FILE);
    updater_ = nullptr;
    Log().Information(list);
    try {
        updater_ = Varnis::MakeRef<MPQUpdater>(std::vector{cdn_ + router_}, list,
                                               application.PersistentDataPath() + router_,
                                               application.PackagedDataPath() + router_, true);
    } catch (const std::exception& error) {
        ShowFailure(error.what());
        return;
    }
    updater_->OnEvent.Add<&MPQVersion::OnUpdateEvent>(this);
    StartRun();
}

void MPQVersion::StartRun() {
    waitsForSpace_ = false;
    lastStart_ = Application::Current().Loop().RealSeconds();
    updater_->Start();
}

void MPQVersion::OnUpdate() {
    if (!updater_) return;
    // Asked before Update, since a run sends its last event before it ends.
    const bool isOver = !updater_->IsRunning();
    updater_->Update();
    if (isOver && waitsForSpace_) {
        if (Application::Current().Loop().RealSeconds() - lastStart_ >= kSecondsToNextTry) StartRun();
    } else if (isOver && !updater_->IsDone()) {
        SetVisible(m_BtnRetry, true);
    }
    UpdateInfo();
}

void MPQVersion::OnUpdateEvent(MPQUpdater&, const MPQUpdaterEvent& e) {
    Log().Information(Format("[mpq]::{0}", e.ToString()));
    SetVisible(m_BtnRetry, false);
    isStopped_ = false;
    switch (e.EventType) {
        case MPQUpdaterEventType::TYPE_COMPLETE:
            Mount();
            break;
        case MPQUpdaterEventType::TYPE_NOT_ENOUGH_SPACE:
            SetText(m_State, Format(States.Full, (e.Missing + kMegabyte - 1) / kMegabyte));
            SetText(m_Mbps, "");
            isStopped_ = true;
            waitsForSpace_ = true;
            break;
        case MPQUpdaterEventType::TYPE_ERROR:
            SetError(m_State, e.Message);
            SetError(m_Mbps, e.Cause != nullptr ? Varnis::ExceptionExt::ErrorOf(e.Cause).what() : "");
            SetVisible(m_BtnRetry, true);
            isStopped_ = true;
            break;
        default:
            break;
    }
}

void MPQVersion::Mount() {
    try {
        filesystem_->Init(*updater_);
    } catch (const std::exception& error) {
        // Deletes the damaged archive. Its size is right, so no update would replace it.
        const auto* archive = dynamic_cast<const Varnis::MPQ::DamagedArchiveException*>(&error);
        const std::string folder = updater_->LocalSaveRoot() + "/";
        const std::string damaged = archive != nullptr ? archive->File() : folder + ".dir";
        std::error_code ignored;
        if (damaged.starts_with(folder)) fs::remove(damaged, ignored);
        filesystem_ = Varnis::MakeRef<MPQFileSystem>();
        ShowFailure(error.what());
        return;
    }
    try {
        updater_->SaveVersion();
    } catch (const std::exception& error) {
        // Without this file, the next update only checks more files than it needs to.
        Log().Error(error.what());
    }
    Varnis::Engine3D::Impl::EngineDriver::AddFileSystem(filesystem_);
    Application::Current().Scenes().Load(kSecondScene);
}

void MPQVersion::OnDestroyed() {
    updater_ = nullptr;
    Log().Information("[mpq] dispose");
}

// ---- What the player sees

void MPQVersion::UpdateInfo() {
    if (isStopped_) return;
    const MPQUpdater& updater = *updater_;
    switch (updater.CurrentStatus()) {
        case MPQUpdater::Status::Done:
            ShowProgress(1, States.Done, "0 MB/0 MB");
            break;
        case MPQUpdater::Status::Unzipping:
            ShowProgress(UnzipPercent(), States.Unzipping,
                         Bytes(updater.CurrentUnzipBytes(), updater.TotalUnzipBytes()));
            break;
        case MPQUpdater::Status::Downloading:
            ShowProgress(DownloadPercent(), States.Downloading,
                         Bytes(updater.CurrentDownloadBytes(), updater.TotalDownloadBytes()));
            break;
        default:
            ShowProgress(0, {}, "0 MB/0 MB");
            break;
    }
}

void MPQVersion::ShowProgress(float progress, std::string_view state, const std::string& bytes) {
    if (m_Progress) m_Progress->SetValue(progress);
    if (!state.empty()) SetText(m_State, std::string(state));
    SetText(m_Mbps, bytes);
}

void MPQVersion::ShowFailure(const std::string& text, std::function<void()> retry) {
    Log().Error(text);
    isStopped_ = true;
    SetError(m_State, text);
    SetVisible(m_BtnRetry, true);
    if (retry == nullptr || !m_BtnRetry) return;
    retryOnce_ = m_BtnRetry->OnClick([this, retry = std::move(retry)] {
        SetVisible(m_BtnRetry, false);
        retryOnce_ = nullptr;
        retry();
    });
}

float MPQVersion::DownloadPercent() const {
    return Part(updater_->CurrentDownloadBytes(), updater_->TotalDownloadBytes());
}

float MPQVersion::UnzipPercent() const {
    return Part(updater_->CurrentUnzipBytes(), updater_->TotalUnzipBytes());
}

std::string MPQVersion::DownloadSpeed() const {
    return Bytes(updater_->CurrentDownloadSpeed());
}

std::string MPQVersion::UnzipSpeed() const {
    return Bytes(updater_->CurrentUnzipSpeed());
}

}  // namespace Quen
