#include "client/modules/LogModule.h"

#include <algorithm>
#include <future>
#include <map>

#include "framework/core/stream/FileStream.h"

using namespace Varnis;

namespace Kavra::Client::Modules {

namespace {

// Some names come from servers: none may lead out of the folder.
bool IsFileName(std::string_view name) {
    const auto isBad = [](unsigned char letter) {
        return letter < ' ' || letter == 0x7F || letter == '/' || letter == '\\' || letter == ':';
    };
    return !name.empty() && name.find("..") == std::string_view::npos && std::ranges::none_of(name, isBad);
}

}  // namespace

class LogModule::Files {
public:
    explicit Files(Ref<Log::Logger> log) : log_(std::move(log)) {}

    std::filesystem::path Folder;

    void Write(const std::string& name, std::string_view text) {
        try {
            Ref<IO::FileStream>& file = open_[name];
            if (file == nullptr) {
                std::filesystem::create_directories(Folder);
                file = MakeRef<IO::FileStream>(Folder / (name + ".log"), IO::FileMode::Create);
            }
            file->Write({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
            file->Flush();
        } catch (const std::exception& error) {
            log_->Error("The log " + name + " cannot be written.", error);
        }
    }
    void Close() { open_.clear(); }

private:
    const Ref<Log::Logger> log_;
    std::map<std::string, Ref<IO::FileStream>> open_;
};

LogModule::LogModule(Gate::Client::GateClient& client)
    : GateClientModule(client), files_(std::make_shared<Files>(log)) {}

void LogModule::Init(const std::filesystem::path& persistPath) {
    files_->Folder = persistPath;
}

void LogModule::Write(std::string_view fileName, std::string text) {
    if (!IsFileName(fileName)) {
        log->Error("This is no name for a log; its entry is lost.");
        return;
    }
    writer_.Execute(
        [files = files_, name = std::string(fileName), text = std::move(text)] { files->Write(name, text); });
}

void LogModule::Disposing() {
    const auto written = std::make_shared<std::promise<void>>();
    writer_.Execute([files = files_, written] {
        files->Close();
        written->set_value();
    });
    written->get_future().wait();
    writer_.Shutdown();
}

}  // namespace Kavra::Client::Modules
