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

// Reads design tables. Each row becomes a template: an object whose public fields are filled from the cells.
// The value of one field, the key field, identifies it.
//
// Every call reads the file again, and the result belongs to the caller. T is the class of the templates. K
// is exactly the type of the key field: an int does not serve as a std::uint32_t. For texts it is Text. An
// empty sheet name stands for all sheets of the file, an empty key field for no key. The first bad row ends a
// load with an error.
class TemplateLoader : public Disposable {
public:
    // The key is null when the row has none, or the class has no such field.
    using OnLoadTempaletData =
        std::function<void(std::string_view sheetName, const Value& keyFieldValue, const Value& data)>;
    template <class K, class T>
    using OnLoadTypedData =
        std::function<void(std::string_view sheetName, const K& keyFieldValue, const Ref<T>& data)>;

    // One data file, which the installed loader reads.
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

    // The loader of the program; null until one is set. It stays installed when it is disposed.
    static const Ref<TemplateLoader>& Instance();
    static void SetInstance(Ref<TemplateLoader> loader);

    // Calls `onLoad` for each row in the order of the file and gives the number of rows. An error from
    // `onLoad` reaches the caller. If the row has no key, the text of the error may begin with the row's
    // place in the file.
    virtual int LoadTemplates(std::string_view xlsFile, std::string_view sheetName, const TypeInfo& dataType,
                              std::string_view keyField, const OnLoadTempaletData& onLoad) = 0;

    // Frees memory that is no longer needed. Called between loads.
    virtual void CheckLuaGC() {}

    // The same for rows of class T. An error from `onLoad`, or a key that is no K, is raised again with the
    // file, the sheet and the key in front of its text.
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

    // Templates by key, in the order of the file. A key that comes twice is an error, even in two different
    // sheets.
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

    // Sorted by the key field, as SortTemplateList does.
    template <class K, class T>
    ArrayList<Ref<T>> LoadTemplatesAsList(std::string_view xlsFile, std::string_view sheetName,
                                          std::string_view keyField) {
        ArrayList<Ref<T>> templates;
        LoadTemplates<K, T>(xlsFile, sheetName, keyField,
                            [&](std::string_view, const K&, const Ref<T>& data) { templates.Add(data); });
        SortTemplateList(templates, keyField);
        return templates;
    }

    // Sorts by a field that is an int, ascending, or a text, in the order of the language with nulls at the
    // end. Equal keys keep their order. If the field is missing or of another type, the list stays as it is.
    template <class T>
    static void SortTemplateList(ArrayList<Ref<T>>& templates, std::string_view keyField) {
        if (const KeyOrder comesFirst = OrderOf(TypeOf<T>(), keyField))
            templates.Sort([&](const Ref<T>& a, const Ref<T>& b) { return comesFirst(*a, *b); });
    }

protected:
    void Disposing() override {}

private:
    using KeyOrder = std::function<bool(const Object& a, const Object& b)>;

    // Null when the type has no field that a list can be sorted by.
    static KeyOrder OrderOf(const TypeInfo& type, std::string_view keyField);
    // The loader of the program. Raises InvalidOperationException when there is none.
    static TemplateLoader& Installed();
    [[noreturn]] static void ThrowConvertError(const TypeInfo& type, std::string_view xlsFile,
                                               std::string_view sheetName, const Value& key,
                                               const std::exception& error);
    [[noreturn]] static void ThrowDuplicateKey(std::string_view xlsFile, std::string_view sheetName,
                                               const Value& key);
};

}  // namespace Varnis
