#include "app/game/ClientHome.h"

#include "app/game/Languages.h"
#include "framework/core/stream/ReplaceFile.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/core/util/Utf16.h"
#include "framework/engine/PathIndexer.h"
#include "framework/engine/resource/bundles/ABSystemImpl.h"

namespace Quen {

using Kavra::Client::Engine::PathIndexer;

void ClientHome::WriteServerList(const std::filesystem::path& file, const std::string& server) {
    const std::string text = Varnis::Format(
        R"(<servers><serverList><server id="1" name="Home" address="{0}"/></serverList></servers>)", server);
    if (std::filesystem::exists(file) && Varnis::CUtils::ReadAllText(file.string()) == text) return;
    Varnis::IO::ReplaceFile(file, Varnis::BytesOf(text));
}

ClientHome::ClientHome(const std::filesystem::path& folder, const std::string& server) {
    YiDunManager::Instance().Service = moderation_.Service();

    std::filesystem::create_directories(folder);
    const std::filesystem::path list = folder / "serverlist.xml";
    WriteServerList(list, server);

    PathIndexer::Init(false);
    PathIndexer::DataRootDir = "data";
    PathIndexer::TemplateDir = "data/templates/templates_lua";
    PathIndexer::LanguageRootDir = Languages::Folder;
    PathIndexer::ServerURL = list.string();
    PathIndexer::UiDir = "res/ui";
    PathIndexer::Res = "build/art/res/";
    Code::System::AB::ABSystemImpl::RootPath = "build/art";
}

ClientHome::~ClientHome() {
    PathIndexer::IsInit = false;
}

}  // namespace Quen
