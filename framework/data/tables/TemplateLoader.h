#pragma once

#include <algorithm>
#include <exception>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "framework/core/base/Disposable.h"
#include "framework/core/base/Ref.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// Reads design tables. Each row becomes a template: an object whose public fields are filled from the cells,
// known by the value of its key field.
//
// Every call reads the file anew; the caller owns what it gets. T is the class of the templates and K the
// type of the key field, exactly: an int does not serve as a std::uint32_t. Text keys are Text. An empty
// sheet name stands for all sheets of the file, an empty key field for none. The first bad row ends a load
// with an error.
class TemplateLoader : public Disposable {
public:
    // The key is null where the row or the class has none.
    using OnLoadTempaletData =
        std::function<void(std::string_view sheetName, const Value& keyFieldValue, const Value& data)>;
    template <class K, class T>
    using OnLoadTypedData =
        std::function<void(std::string_view sheetName, const K& keyFieldValue, const Ref<T>& data)>;

    // One data file, to be read by the program's loader.
    class XLSLoader {
    public:
        explicit XLSLoader(std::string xlsFile) : xlsFile_(std::move(xlsFile)) {}

        const std::string& File() const noexcept { return xlsFile_; }

        template <class K, class T>
        HashMap<K, Ref<T>> LoadTemplates(std::string_view keyField, std::string_view sheetName = {}) const {
            return Installed().LoadTemplates<K, T>(xlsFile_, sheetName, keyField);
        }
        template <class K, class T>
        ArrayList<Ref<T>> LoadTemplatesAsList(std::string_view keyField,
                                              std::string_view sheetName = {}) const {
            return Installed().LoadTemplatesAsList<K, T>(xlsFile_, sheetName, keyField);
        }

    private:
        std::string xlsFile_;
    };

    // The program's loader; null as long as it sets none. It stays in its place, and at work, when it is
    // disposed.
    static const Ref<TemplateLoader>& Instance();
    static void SetInstance(Ref<TemplateLoader> loader);

    // Calls `onLoad` for each row in the order of the file and gives their number. What `onLoad` raises
    // passes through; for a row without a key, its place in the file may come in front.
    virtual int LoadTemplates(std::string_view xlsFile, std::string_view sheetName, const TypeInfo& dataType,
                              std::string_view keyField, const OnLoadTempaletData& onLoad) = 0;

    // Lets the engine that reads the files tidy up, between loads.
    virtual void CheckLuaGC() {}

    // The same for rows of one class. An error of `onLoad`, or a key of another type, is raised again with
    // the file, the sheet and the key in front of its text.
    template <class K, class T>
    int LoadTemplates(std::string_view xlsFile, std::string_view sheetName, std::string_view keyField,
                      const OnLoadTypedData<K, T>& onLoad) {
        return LoadTemplates(xlsFile, sheetName, TypeOf<T>(), keyField,
                             [&](std::string_view sheet, const Value& key, const Value& data) {
                                 try {
                                     onLoad(sheet, key.As<K>(), data.As<Ref<T>>());
                                 } catch (const std::exception& error) {
                                     ThrowConvertError(TypeOf<T>(), xlsFile, sheet, key, error);
                                 }
                             });
    }

    // By key, in the order of the file. A key that comes twice is an error, also in two sheets.
    template <class K, class T>
    HashMap<K, Ref<T>> LoadTemplates(std::string_view xlsFile, std::string_view sheetName,
                                     std::string_view keyField) {
        HashMap<K, Ref<T>> templates;
        LoadTemplates<K, T>(xlsFile, sheetName, keyField,
                            [&](std::string_view sheet, const K& key, const Ref<T>& data) {
                                if (!templates.TryAdd(key, data)) ThrowDuplicateKey(xlsFile, sheet, key);
                            });
        return templates;
    }

    // Sorted by the key field, see SortTemplateList.
    template <class K, class T>
    ArrayList<Ref<T>> LoadTemplatesAsList(std::string_view xlsFile, std::string_view sheetName,
                                          std::string_view keyField) {
        ArrayList<Ref<T>> templates;
        LoadTemplates<K, T>(xlsFile, sheetName, keyField,
                            [&](std::string_view, const K&, const Ref<T>& data) { templates.Add(data); });
        SortTemplateList(templates, keyField);
        return templates;
    }

    // Ascending by an int, or by a text in the order in which people read lists, where missing ones come
    // last. Equal keys keep their order, and so does the whole list when the field is of another type or
    // missing.
    template <class T>
    static void SortTemplateList(ArrayList<Ref<T>>& templates, std::string_view keyField) {
        if (const KeyOrder comesFirst = OrderOf(TypeOf<T>(), keyField))
            templates.Sort([&](const Ref<T>& a, const Ref<T>& b) { return comesFirst(*a, *b); });
    }

protected:
    void Disposing() override {}

private:
    using KeyOrder = std::function<bool(const Object& a, const Object& b)>;

    // Null when there is no field to sort by.
    static KeyOrder OrderOf(const TypeInfo& type, std::string_view keyField);
    // Raises InvalidOperationException when there is none.
    static TemplateLoader& Installed();
    [[noreturn]] static void ThrowConvertError(const TypeInfo& type, std::string_view xlsFile,
                                               std::string_view sheetName, const Value& key,
                                               const std::exception& error);
    [[noreturn]] static void ThrowDuplicateKey(std::string_view xlsFile, std::string_view sheetName,
                                               const Value& key);
};

}  // namespace Varnis
