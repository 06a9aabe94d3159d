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

// Keeps the function design data: for each function and level, values for fields of objects. Objects name
// their functions in their FuncTable, and get the values from here. Only one thread may use a manager.
// Objects must not contain themselves.
class FuncDataManager {
public:
    using FuncFields = FuncTable::FuncFields;
    using OwnerFuncs = HashMap<Text, std::int32_t>;  // levels by FuncID
    using FuncTemplates = std::vector<Ref<IFuncTemplateData>>;
    template <class Index>
    using Cartridges = HashMap<const TypeInfo*, HashMap<Index, Ref<IFuncTemplateData>>>;

    // The manager of the program: the one that was constructed last, as long as it exists, otherwise one
    // without functions.
    static FuncDataManager& Instance();
    static void SetInstance(FuncDataManager& manager) { instance_ = &manager; }

    // `codec` copies templates. If it is null, FillTemplates gives no copies.
    explicit FuncDataManager(Ref<const IO::IExternalizableFactory> codec);
    virtual ~FuncDataManager();
    FuncDataManager(const FuncDataManager&) = delete;
    FuncDataManager& operator=(const FuncDataManager&) = delete;

    const Ref<const IO::IExternalizableFactory>& Codec() const { return codec_; }

    // ---- Loading. A function that comes twice at one level ends a load with an error.

    // Loads all workbooks in the folders below `root`, a path of resources. A workbook is a folder itself:
    // one that the filters accept. False when `root` has no folders.
    bool LoadAllTemplates(std::string_view root,
                          const IO::FileFilters& filters = IO::FileFilters("+.xls$/;+.xlsx$/;+.xlsm$/"));
    // The last `root` of LoadAllTemplates that had folders.
    const std::string& LoadTemplatesRoot() const { return loadTemplatesRoot_; }
    void SetLoadTemplatesRoot(std::string root) { loadTemplatesRoot_ = std::move(root); }

    void LoadTemplates(const std::vector<std::string>& files);

    // The rows of a workbook, or of one of its sheets, each as a new object. They do not become functions of
    // this manager.
    template <class T>
    ArrayList<Ref<T>> LoadTemplatesDataAsList(std::string_view fileName, const Text& sheetName = nullptr) {
        ArrayList<Ref<T>> list;
        LoadRows(fileName, sheetName, [&](const FuncDataTemplate& row) { list.Add(CreateData<T>(row)); });
        return list;
    }
    // By FuncID. If several rows have the same FuncID, the last one counts.
    template <class T>
    HashMap<Text, Ref<T>> LoadTemplatesDataAsMap(std::string_view fileName, const Text& sheetName = nullptr) {
        HashMap<Text, Ref<T>> map;
        LoadRows(fileName, sheetName,
                 [&](const FuncDataTemplate& row) { map.Put(row.FuncID, CreateData<T>(row)); });
        return map;
    }

    // ---- The functions

    // Null when the function does not exist at exactly this level.
    Ref<const FuncDataTemplate> GetTemplate(std::string_view funcID, std::int32_t funcLevel) const;
    // The level of the function that was loaded first; null when there is no such function.
    Ref<const FuncDataTemplate> GetTemplate(std::string_view funcID) const;
    // All functions at all their levels, function by function, in the order of loading.
    std::vector<Ref<const FuncDataTemplate>> GetAllTemplates() const;
    void ClearTemplates() { templates_.Clear(); }

    // ---- Objects and their functions. Objects inside an object are filled before it.

    // Fills the object at the levels that the owner has. Functions that the owner does not have change
    // nothing.
    void FillData(const Value& data, const OwnerFuncs& ownerFuncs);
    // Fills the object at the levels that its own FuncTable names. Functions that add to a value or subtract
    // from it are left out.
    void FillFromFuncID(const Value& src);

    // Copies of the templates that the owner's functions change, filled at the owner's levels, by type and
    // TemplateID. Two templates with the same type and TemplateID are an error, and so is an id that is no
    // int where ints are asked for.
    Cartridges<Text> FillTemplates(const OwnerFuncs& ownerFuncs, const FuncTemplates& templates) {
        return FillTemplates<Text>(ownerFuncs, templates, [](const Text& id) { return id; });
    }
    Cartridges<std::int32_t> FillTemplatesInt32(const OwnerFuncs& ownerFuncs, const FuncTemplates& templates);
    template <class Index, class ToTemplateID>
    Cartridges<Index> FillTemplates(const OwnerFuncs& ownerFuncs, const FuncTemplates& templates,
                                    ToTemplateID toTemplateID);

    // A new object of `type` with the values of one row.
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

    // Calls `action` for each element of a cell that holds a list; `index` counts from 0. False when the cell
    // holds no list.
    using OnFuncCellData = std::function<void(std::int32_t index, const Value& value)>;
    virtual bool ForEachFuncCellData(const FuncFieldCellData& cell, const OnFuncCellData& action) = 0;

    // ---- Which functions are in use

    // The functions that the object and all objects inside it name, each with the level that was loaded
    // first.
    OwnerFuncs GetFuncUsage(const Value& data) const;
    // All references to functions in `data`, which may also be a FuncTable. Null for null.
    static Ref<ArrayList<Ref<FuncFields>>> GetFuncUsageList(const Value& data);
    // A line for each template with the functions that it names, to compare versions of the data.
    static std::string GetFuncUsageVersionText(const FuncTemplates& templates);

    using TypeIDTemplateMap = ListDictionary<const TypeInfo*, Ref<HashMap<Text, Ref<IFuncTemplateData>>>>;
    static TypeIDTemplateMap ToTypeIDTemplateMap(const FuncTemplates& templates);

    // ---- Affect bindings: which templates each function changes. LoadAffects and RefreshFromEditor first
    // remove all functions.

    // Null for a function that changes no template.
    Ref<AffectBindingTemplateBuilder> GetAffectBinding(std::string_view funcID) const {
        return affects_.FuncIDAffects.Get(funcID);
    }
    AffectBindingsBuilder GenAffectBindings(const FuncTemplates& templates) const;
    // Reads the bindings from a resource. If it is missing, there are none.
    void LoadAffects(std::string_view func_affect_xml);
    // Finds the bindings anew and writes them to a file on the disk.
    void SavingFromEditor(const FuncTemplates& templates, std::string_view func_affect_xml);
    // Loads all workbooks again, and finds the bindings anew.
    void RefreshFromEditor(const FuncTemplates& templates);

protected:
    // Calls `onLoad` with each row of the workbook.
    using OnLoadTemplate = std::function<void(const Ref<const FuncDataTemplate>& temp)>;
    virtual void LoadTemplatesInternal(std::string_view file, const OnLoadTemplate& onLoad) = 0;

    // Sets the field as the reference `ffields` says. If `ffields` is null or does not mention the field, the
    // field gets the value of the cell.
    virtual void FillDataFieldInternal(const Value& data, const IDynamicFieldInfo& field,
                                       const FuncFieldCellData& cell, const FuncFields* ffields) = 0;
    // The same, but a reference that adds to the value or subtracts from it changes nothing.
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

    // The copies for FillTemplates, by the ids that `toTemplateID` gives.
    Cartridges<Value> MakeCartridges(const OwnerFuncs& ownerFuncs, const FuncTemplates& templates,
                                     const std::function<Value(const Text& id)>& toTemplateID);

    static inline constinit FuncDataManager* instance_ = nullptr;

    const Ref<const IO::IExternalizableFactory> codec_;
    std::string loadTemplatesRoot_;
    // By FuncID, then by level.
    HashMap<Text, HashMap<std::int32_t, Ref<const FuncDataTemplate>>> templates_;
    // The workbooks that were loaded, each named once.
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
