#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>

#include "base/events/Event.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/data/tables/TemplateLoader.h"

namespace Varnis {

// What code has registered for a data file or for one of its sheets. The listeners are called when the file
// has been read again.
class CacheData {
public:
    CacheData(std::string key, std::string filePath, std::string fileName, std::string sheetName)
        : key_(std::move(key)),
          filePath_(std::move(filePath)),
          fileName_(std::move(fileName)),
          sheetName_(std::move(sheetName)) {}
    virtual ~CacheData() = default;

    // Only for people who read the log.
    const std::string& Key() const noexcept { return key_; }
    const std::string& FilePath() const noexcept { return filePath_; }
    const std::string& FileName() const noexcept { return fileName_; }
    // Empty when the entry is for the whole file.
    const std::string& SheetName() const noexcept { return sheetName_; }
    std::string ToString() const;

    void Listen(std::function<void(CacheData&)> onLoaded) { OnLoaded.Add(std::move(onLoaded)); }

private:
    friend class TemplateDataCenter;

    virtual void Reload() {}
    // The first error of a listener ends the call, so later listeners hear nothing. The error is raised again
    // with a text that names this entry.
    void FireEvents();

    const std::string key_;
    const std::string filePath_;
    const std::string fileName_;
    const std::string sheetName_;
    Event<CacheData&> OnLoaded;
};

// An entry that keeps the templates of its file: objects of class T by their keys K. Copies of its
// collections share the templates.
template <class K, class T>
class CacheDataOf : public CacheData {
public:
    using Templates = HashMap<K, Ref<T>>;
    using TemplateList = ArrayList<Ref<T>>;

    CacheDataOf(std::string filePath, std::string fileName, std::string sheetName, std::string keyField)
        : CacheData(KeyOf(keyField), std::move(filePath), std::move(fileName), std::move(sheetName)),
          keyField_(std::move(keyField)) {}

    // If several templates have one key, the last one counts. A template that is no longer in the file stays
    // here after a reload, but not in the lists.
    const Templates& GetTemplates() const noexcept { return loadedDatas_; }
    // Empty when there is no such sheet.
    Templates GetSheetTemplates(std::string_view sheetName) const { return In(loadedSheets_, sheetName); }
    // Sorted by the key field, if one was given.
    const TemplateList& GetTemplatesAsList() const noexcept { return loadedDatasList_; }
    TemplateList GetSheetTemplatesAsList(std::string_view sheetName) const {
        return In(loadedSheetsList_, sheetName);
    }

private:
    static std::string KeyOf(std::string_view keyField) {
        std::string key = TypeOf<K>().Kind() < TypeKind::Enum ? TypeOf<K>().FullName() : "";
        return key.append(":").append(TypeOf<T>().FullName()).append(":").append(keyField);
    }

    template <class Collection>
    static Collection In(const HashMap<Text, Collection>& sheets, std::string_view sheetName) {
        const Collection* const sheet = sheets.Find(sheetName);
        return sheet != nullptr ? *sheet : Collection();
    }
    template <class Collection>
    static Collection& Ensure(HashMap<Text, Collection>& sheets, std::string_view sheetName) {
        if (Collection* const sheet = sheets.Find(sheetName)) return *sheet;
        sheets.Add(sheetName, Collection());
        return *sheets.Find(sheetName);
    }

    void Reload() override {
        loadedDatasList_.Clear();
        loadedSheetsList_.Clear();
        TemplateLoader& loader = *TemplateLoader::Instance();
        loader.LoadTemplates(FilePath(), SheetName(), TypeOf<T>(), keyField_,
                             [&](std::string_view sheetName, const Value& key, const Value& data) {
                                 const Ref<T> item = data.As<Ref<T>>();
                                 loadedDatasList_.Add(item);
                                 Ensure(loadedSheetsList_, sheetName).Add(item);
                                 if (key.IsNull() || keyField_.empty()) return;
                                 loadedDatas_.Put(key.As<K>(), item);
                                 Ensure(loadedSheets_, sheetName).Put(key.As<K>(), item);
                             });
        loader.CheckLuaGC();
        if (keyField_.empty()) return;
        TemplateLoader::SortTemplateList(loadedDatasList_, keyField_);
        for (auto&& [name, list] : loadedSheetsList_) TemplateLoader::SortTemplateList(list, keyField_);
    }

    const std::string keyField_;
    Templates loadedDatas_;
    HashMap<Text, Templates> loadedSheets_;
    TemplateList loadedDatasList_;
    HashMap<Text, TemplateList> loadedSheetsList_;
};

// Connects design tables with the code that uses them. Code registers for the files that it needs, and is
// called after each reload, in the order of registration. Only one thread may use a centre. The installed
// TemplateLoader reads the files.
class TemplateDataCenter {
public:
    explicit TemplateDataCenter(std::string dataRoot)
        : log_(std::string("TemplateDataCenter")), dataRoot_(std::move(dataRoot)) {}

    const std::string& DataRoot() const noexcept { return dataRoot_; }
    // The thread that is reloading at this moment; the id of no thread at all other times.
    std::thread::id LoadingThreadID() const noexcept { return loadingThreadID_; }

    // `onLoaded` is called after a reload and reads what it needs itself.
    void ListenLoader(std::string_view xlsFile,
                      std::function<void(const TemplateLoader::XLSLoader&)> onLoaded);
    void Listen(std::string_view xlsFile, std::string_view sheetName,
                std::function<void(CacheData&)> onLoaded);
    void Listen(std::string_view xlsFile, std::function<void(CacheData&)> onLoaded) {
        Listen(xlsFile, {}, std::move(onLoaded));
    }
    // `onLoaded` gets all templates of the sheet, or of the whole file if there is no sheet name.
    template <class K, class T>
    void Listen(std::string_view xlsFile, std::string_view sheetName, std::string_view keyField,
                std::function<void(CacheDataOf<K, T>&)> onLoaded) {
        Register(std::make_unique<CacheDataOf<K, T>>(PathOf(xlsFile), std::string(xlsFile),
                                                     std::string(sheetName), std::string(keyField)),
                 [onLoaded = std::move(onLoaded)](CacheData& data) {
                     onLoaded(static_cast<CacheDataOf<K, T>&>(data));
                 });
    }
    template <class K, class T>
    void Listen(std::string_view xlsFile, std::string_view keyField,
                std::function<void(CacheDataOf<K, T>&)> onLoaded) {
        Listen<K, T>(xlsFile, {}, keyField, std::move(onLoaded));
    }

    // Reads all registered files again, then calls every listener. The first error ends this. Listeners must
    // not register others meanwhile.
    void ReloadAll();
    // The same for one file. With a sheet name, only those are called that have registered for this sheet or
    // for the whole file. Upper and lower case make no difference in the names. Here listeners may register
    // others, which are first called after the next reload.
    void Reload(std::string_view xlsFile, std::string_view sheetName = {});

private:
    class Loading;

    std::string PathOf(std::string_view xlsFile) const { return dataRoot_ + "/" + std::string(xlsFile); }
    void Register(std::unique_ptr<CacheData> data, std::function<void(CacheData&)> onLoaded);

    Log::LazyLogger log_;
    const std::string dataRoot_;
    std::vector<std::unique_ptr<CacheData>> templatesList_;
    std::thread::id loadingThreadID_;
};

}  // namespace Varnis
