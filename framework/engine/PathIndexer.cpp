/*
 * Works out where the game data lies and stores the paths in static fields. Init first chooses a
 * root and the folder of the asset bundles by platform and `useMPQ`, then derives the other paths
 * from them. It also sets ABSystemImpl::RootPath, so it has to run before bundles are looked up
 * there.
 */
#include "framework/engine/PathIndexer.h"

#include <chrono>
#include <thread>

#include "framework/core/base/Symbols.h"
#include "framework/core/util/Format.h"
#include "framework/engine/resource/bundles/ABSystemImpl.h"
#include "platform/engine/Application.h"
#include "platform/engine/WebRequest.h"

namespace Kavra::Client::Engine {

namespace {

using Code::System::AB::ABSystemImpl;
using ::Engine::Application;
using ::Engine::Platform;

// Lets developers point the game to another data folder. The file holds the way from the folder of the
// application's data to that folder, which is used exactly as it is written. Empty when there is no such
// file.
std::string GetPathConfig(const Application& application) {
    // The request runs in the background, and the loop below blocks the calling thread until it is
    // done. Init can therefore use the text at once.
    const auto request = ::Engine::WebRequest::Get(application.DataPath() + "/../path_root.txt");
    while (!request->IsDone()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return request->Text();
}

std::string DesktopRoot(const Application& application, bool useMPQ) {
    const std::string root = (useMPQ ? "mpq://" : "file://") + application.DataPath() + "/";
    const std::string configured = GetPathConfig(application);
    return root + (configured.empty() ? "../../../data/" : configured);
}

}  // namespace

void PathIndexer::Init(bool useMPQ) {
    // A later call with another `useMPQ` changes nothing, not even UseMPQ.
    if (IsInit) return;
    UseMPQ = useMPQ;
    IsInit = true;

    Application& application = Application::Current();
    const Platform platform = application.Platform();
    const bool isEditor = platform == Platform::WindowsEditor;
    // An editor with `useMPQ` takes the other branch, like a device. A Windows player stays here
    // either way, and `useMPQ` only changes the scheme of its root.
    if ((isEditor && !useMPQ) || platform == Platform::WindowsPlayer || platform == Platform::WebPlayer) {
        PlatformStr = "windows";
        DataRootDir = DesktopRoot(application, useMPQ);
        application.Log().Information("// -------------- data path: " + DataRootDir);
        GameEditorDir = DataRootDir + "/GameEditor";
        ABSystemImpl::RootPath = GameEditorDir;
    } else {
        DataRootDir = "mpq://";
        if (platform == Platform::Android) PlatformStr = "android";
        if (platform == Platform::IPhone || platform == Platform::MacPlayer) PlatformStr = "ios";
        GameEditorDir = DataRootDir + "/GameEditor";
        ABSystemImpl::RootPath = DataRootDir + "/StreamingAssets/" + PlatformStr;
    }
    Res = ABSystemImpl::RootPath + "/res/";

    // These names contain neither root nor platform, so they are the same everywhere.
    ModelDir = "/res/object";
    EffectDir = "/res/effect";
    AudioDir = "/res/audio";
    AnimDir = "/res/anim";
    SkeloModelDir = "/res/skelo";
    SceneDir = "/res/scene";
    MapDataDir = "/res/mapdata";
    AvatarDir = "/res/avatar";
    ServerURL = DataRootDir + "/serverlist.xml";
    TemplateDir = DataRootDir + "/templates/templates_lua";
    LanguageRootDir = TemplateDir + "/lang";
    UiDir = isEditor ? DataRootDir + "/templates/ui" : "res/ui";

    const std::string name = Varnis::FullNameOf(typeid(PathIndexer));
    application.Log().Information(Varnis::Format("[{0}] ---------- init finish", name));
    application.Log().Information(
        Varnis::Format("[{0}] UseMPQ={1} - DataRootDir={2}", name, useMPQ, DataRootDir));
}

}  // namespace Kavra::Client::Engine
