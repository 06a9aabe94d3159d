#include "framework/data/tables/TemplateDataCenter.h"

#include "framework/core/util/TextUtils.h"

namespace Varnis {

std::string CacheData::ToString() const {
    return "CacheData : Key=" + key_ + " File=" + fileName_ + " " +
           (sheetName_.empty() ? "" : "SheetName=" + sheetName_);
}

void CacheData::FireEvents() {
    try {
        OnLoaded(*this);
    } catch (const std::exception& error) {
        throw Exception(std::string(error.what()) + "\n" + ToString(), std::current_exception());
    }
}

class TemplateDataCenter::Loading {
public:
    explicit Loading(TemplateDataCenter& center) : thread_(center.loadingThreadID_) {
        thread_ = std::this_thread::get_id();
    }
    ~Loading() { thread_ = {}; }

private:
    std::thread::id& thread_;
};

void TemplateDataCenter::Register(std::unique_ptr<CacheData> data, std::function<void(CacheData&)> onLoaded) {
    data->Listen(std::move(onLoaded));
    templatesList_.push_back(std::move(data));
}

void TemplateDataCenter::ListenLoader(std::string_view xlsFile,
                                      std::function<void(const TemplateLoader::XLSLoader&)> onLoaded) {
    Listen(xlsFile, [onLoaded = std::move(onLoaded)](CacheData& data) {
        onLoaded(TemplateLoader::XLSLoader(data.FilePath()));
    });
}

void TemplateDataCenter::Listen(std::string_view xlsFile, std::string_view sheetName,
                                std::function<void(CacheData&)> onLoaded) {
    Register(std::make_unique<CacheData>("::", PathOf(xlsFile), std::string(xlsFile), std::string(sheetName)),
             std::move(onLoaded));
}

void TemplateDataCenter::ReloadAll() {
    const Loading loading(*this);
    const std::size_t count = templatesList_.size();
    for (const auto& data : templatesList_) {
        log_.WarnFormat("Reload : {0}", data->ToString());
        data->Reload();
    }
    for (std::size_t i = 0; i < count; ++i) {
        templatesList_[i]->FireEvents();
        if (templatesList_.size() != count)
            throw InvalidOperationException("A listener was registered while all listeners are called.");
    }
}

void TemplateDataCenter::Reload(std::string_view xlsFile, std::string_view sheetName) {
    const Loading loading(*this);
    std::vector<CacheData*> matching;
    for (const auto& data : templatesList_) {
        if (CUtils::StringEqualsIgnoreCase(data->FileName(), xlsFile) &&
            (sheetName.empty() || data->SheetName().empty() ||
             CUtils::StringEqualsIgnoreCase(data->SheetName(), sheetName)))
            matching.push_back(data.get());
    }
    for (CacheData* const data : matching) {
        log_.Warn("Reload : " + data->Key() + " : " + data->FilePath() +
                  (data->SheetName().empty() ? "" : " : " + data->SheetName()));
        try {
            data->Reload();
        } catch (const std::exception&) {
            throw Exception("Load Tempatles Error : " + data->ToString(), std::current_exception());
        }
    }
    for (CacheData* const data : matching) data->FireEvents();
}

}  // namespace Varnis
