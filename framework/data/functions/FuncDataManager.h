#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ListDictionary.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/data/functions/AffectBindingsBuilder.h"
#include "framework/data/functions/FuncDataTemplate.h"
#include "framework/data/functions/Functions.schema.h"
#include "framework/io/files/FileFilters.h"
#include "framework/io/stream/IExternalizableFactory.h"
#include "framework/reflect/dynamic/IDynamicTypeInfo.h"

namespace Varnis {

// Keeps the function design data, and lays the values of functions over the objects that name them in their
// FuncTable. One thread uses it. Objects must not contain themselves.
class FuncDataManager {
public:
    using FuncFields = FuncTable::FuncFields;
    using OwnerFuncs = HashMap<Text, std::int32_t>;  // levels by FuncID
    using FuncTemplates = std::vector<Ref<IFuncTemplateData>>;
    template <class Index>
    using Cartridges = HashMap<const TypeInfo*, HashMap<Index, Ref<IFuncTemplateData>>>;

    // The manager of the program: the one that was made last, as long as it lives. Otherwise one that has no
    // functions.
    static FuncDataManager& Instance();
    static void SetInstance(FuncDataManager& manager) { instance_ = &manager; }

    // The codec copies templates; without one FillTemplates makes none.
    explicit FuncDataManager(Ref<const IO::IExternalizableFactory> codec);
    virtual ~FuncDataManager();
    FuncDataManager(const FuncDataManager&) = delete;
    FuncDataManager& operator=(const FuncDataManager&) = delete;

    const Ref<const IO::IExternalizableFactory>& Codec() const { return codec_; }

    // ---- Loading. A function that comes twice at one level ends it with an error.

    // Every workbook below a folder of resources. A workbook is itself a folder, one that the filters accept.
    // False when there are no folders.
    bool LoadAllTemplates(std::string_view root,
                          const IO::FileFilters& filters = IO::FileFilters("+.xls$/;+.xlsx$/;+.xlsm$/"));
    // The last root that had folders.
    const std::string& LoadTemplatesRoot() const { return loadTemplatesRoot_; }
    void SetLoadTemplatesRoot(std::string root) { loadTemplatesRoot_ = std::move(root); }

    void LoadTemplates(const std::vector<std::string>& files);

    // The rows of a workbook, or of one of its sheets, as objects of their own. They do not become functions.
    template <class T>
    ArrayList<Ref<T>> LoadTemplatesDataAsList(std::string_view fileName, const Text& sheetName = nullptr) {
        ArrayList<Ref<T>> list;
        LoadRows(fileName, sheetName, [&](const FuncDataTemplate& row) { list.Add(CreateData<T>(row)); });
        return list;
    }
    // By FuncID; of several rows for one function the last.
    template <class T>
    HashMap<Text, Ref<T>> LoadTemplatesDataAsMap(std::string_view fileName, const Text& sheetName = nullptr) {
        HashMap<Text, Ref<T>> map;
        LoadRows(fileName, sheetName,
                 [&](const FuncDataTemplate& row) { map.Put(row.FuncID, CreateData<T>(row)); });
        return map;
    }

    // ---- The functions

    // Null when there is none at exactly this level; without a level the one that was loaded first.
    Ref<const FuncDataTemplate> GetTemplate(std::string_view funcID, std::int32_t funcLevel) const;
    Ref<const FuncDataTemplate> GetTemplate(std::string_view funcID) const;
    // Function by function, in the order of loading.
    std::vector<Ref<const FuncDataTemplate>> GetAllTemplates() const;
    void ClearTemplates() { templates_.Clear(); }

    // ---- Objects and their functions. What an object holds gets its values before the object itself.

    // At the levels of an owner. Functions that the owner does not have change nothing.
    void FillData(const Value& data, const OwnerFuncs& ownerFuncs);
    // At the levels that the objects name themselves. Only replaces values.
    void FillFromFuncID(const Value& src);

    // Copies of the templates that the owner's functions reach, filled for this owner, by type and
    // TemplateID. An id that is no int raises an error where it should be one. Two templates with one type
    // and TemplateID do so, too.
    Cartridges<Text> FillTemplates(const OwnerFuncs& ownerFuncs, const FuncTemplates& templates) {
        return FillTemplates<Text>(ownerFuncs, templates, [](const Text& id) { return id; });
    }
    Cartridges<std::int32_t> FillTemplatesInt32(const OwnerFuncs& ownerFuncs, const FuncTemplates& templates);
    template <class Index, class ToTemplateID>
    Cartridges<Index> FillTemplates(const OwnerFuncs& ownerFuncs, const FuncTemplates& templates,
                                    ToTemplateID toTemplateID);

    // A new object with the values of one row.
    Value CreateData(const TypeInfo& type, const FuncDataTemplate& temp);
    template <class T>
    Ref<T> CreateData(const FuncDataTemplate& temp) {
        return CreateData(TypeOf<T>(), temp).template As<Ref<T>>();
    }

    // Calls `action` for each field of the type that the row has a value for.
    using OnFuncDataField =
        std::function<void(const IDynamicFieldInfo& field, const FuncFieldCellData& cell)>;
    static void ForEachFuncDataFields(const IDynamicTypeInfo& dtype, const FuncDataTemplate& temp,
                                      const OnFuncDataField& action);

    // Each element of a cell with a list, from 0. False when it has none.
    using OnFuncCellData = std::function<void(std::int32_t index, const Value& value)>;
    virtual bool ForEachFuncCellData(const FuncFieldCellData& cell, const OnFuncCellData& action) = 0;

    // ---- Which functions are in use

    // The functions that the object and all that it holds name, each with the level that was loaded first.
    OwnerFuncs GetFuncUsage(const Value& data) const;
    // Every reference to one, also of a FuncTable. Null for null.
    static Ref<ArrayList<Ref<FuncFields>>> GetFuncUsageList(const Value& data);
    // A line for each template, to compare versions.
    static std::string GetFuncUsageVersionText(const FuncTemplates& templates);

    using TypeIDTemplateMap = ListDictionary<const TypeInfo*, Ref<HashMap<Text, Ref<IFuncTemplateData>>>>;
    static TypeIDTemplateMap ToTypeIDTemplateMap(const FuncTemplates& templates);

    // ---- Affect bindings: which templates each function reaches. LoadAffects and RefreshFromEditor first
    // forget all functions.

    // Null for a function that reaches none.
    Ref<AffectBindingTemplateBuilder> GetAffectBinding(std::string_view funcID) const {
        return affects_.FuncIDAffects.Get(funcID);
    }
    AffectBindingsBuilder GenAffectBindings(const FuncTemplates& templates) const;
    // From a resource; none when it is missing.
    void LoadAffects(std::string_view func_affect_xml);
    // Makes them anew and writes them to a file of this machine.
    void SavingFromEditor(const FuncTemplates& templates, std::string_view func_affect_xml);
    // Loads every workbook again, and makes them anew.
    void RefreshFromEditor(const FuncTemplates& templates);

protected:
    // Calls `onLoad` with each row of the workbook, complete.
    using OnLoadTemplate = std::function<void(const Ref<const FuncDataTemplate>& temp)>;
    virtual void LoadTemplatesInternal(std::string_view file, const OnLoadTemplate& onLoad) = 0;

    // Sets the field as the reference says; without a reference, or when it says nothing of the field, to the
    // value of the cell.
    virtual void FillDataFieldInternal(const Value& data, const IDynamicFieldInfo& field,
                                       const FuncFieldCellData& cell, const FuncFields* ffields) = 0;
    // The same for references that replace the value; others change nothing.
    virtual void FillFromFuncInternal(const Value& data, const IDynamicFieldInfo& field,
                                      const FuncFieldCellData& cell, const FuncFields* ffields) = 0;

    Log::LazyLogger log_{std::string("FuncDataManager")};

private:
    using RowOf = std::function<Ref<const FuncDataTemplate>(const FuncFields& ffields)>;
    using FillField = decltype(&FuncDataManager::FillDataFieldInternal);
    void Fill(const Value& data, const RowOf& rowOf, FillField fill, int depth = 0);

    void LoadRows(std::string_view fileName, const Text& sheetName,
                  const std::function<void(const FuncDataTemplate& row)>& onRow);
    void LoadFolder(const std::string& folder, const IO::FileFilters& filters);

    // The copies by the ids that `toTemplateID` gives.
    Cartridges<Value> MakeCartridges(const OwnerFuncs& ownerFuncs, const FuncTemplates& templates,
                                     const std::function<Value(const Text& id)>& toTemplateID);

    static inline constinit FuncDataManager* instance_ = nullptr;

    const Ref<const IO::IExternalizableFactory> codec_;
    std::string loadTemplatesRoot_;
    // By FuncID and level.
    HashMap<Text, HashMap<std::int32_t, Ref<const FuncDataTemplate>>> templates_;
    // Each workbook once.
    std::vector<std::string> loadFiles_;
    AffectBindingsBuilder affects_;
};

template <class Index, class ToTemplateID>
FuncDataManager::Cartridges<Index> FuncDataManager::FillTemplates(const OwnerFuncs& ownerFuncs,
                                                                  const FuncTemplates& templates,
                                                                  ToTemplateID toTemplateID) {
    Cartridges<Index> cartridges;
    for (const auto& [type, copies] : MakeCartridges(ownerFuncs, templates, toTemplateID)) {
        HashMap<Index, Ref<IFuncTemplateData>> byIndex;
        for (const auto& [id, copy] : copies) byIndex.Add(id.template As<Index>(), copy);
        cartridges.Add(type, std::move(byIndex));
    }
    return cartridges;
}

}  // namespace Varnis
